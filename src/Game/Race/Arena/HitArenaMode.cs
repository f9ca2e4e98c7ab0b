using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Arena mode in which a point goes to the player who last touched the ball that died.</summary>
public sealed class HitArenaMode : IArenaMode
{
    public OrderedDictionary<GameEntity, int> PlayerScores { get; } = [];

    public event Action<GameEntity>? OnScoreChanged;

    public void Score(GameEntity instance, GameEntity? attacker)
    {
        if (attacker is null || !PlayerScores.ContainsKey(attacker)) return;
        PlayerScores[attacker]++;
        OnScoreChanged?.Invoke(attacker);
    }
}
