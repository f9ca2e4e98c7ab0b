using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Arena mode in which every player who is still alive gets a point when a ball dies.</summary>
public sealed class SurvivorArenaMode : IArenaMode
{
    public OrderedDictionary<GameEntity, int> PlayerScores { get; } = [];

    public event Action<GameEntity>? OnScoreChanged;

    public void Score(GameEntity instance, GameEntity? attacker)
    {
        foreach (var survivor in PlayerScores.Keys.Where(ball => ball.Alive).ToList())
        {
            PlayerScores[survivor]++;
            OnScoreChanged?.Invoke(survivor);
        }
    }
}
