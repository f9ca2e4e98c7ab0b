using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>The point goes to the player who touched the dead ball last.</summary>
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
