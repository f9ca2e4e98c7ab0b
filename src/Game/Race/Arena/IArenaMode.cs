using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Who earns a point when a ball dies in an arena.</summary>
public interface IArenaMode
{
    /// <summary>In the order of the players.</summary>
    OrderedDictionary<GameEntity, int> PlayerScores { get; }

    event Action<GameEntity>? OnScoreChanged;

    /// <param name="instance">The ball that died.</param>
    /// <param name="attacker">Who touched it last, if anybody did.</param>
    void Score(GameEntity instance, GameEntity? attacker);
}

/// <summary>The point goes to the player who did it.</summary>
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

/// <summary>Everybody who still lives gets a point.</summary>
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
