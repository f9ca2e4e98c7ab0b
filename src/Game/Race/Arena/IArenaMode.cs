using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Decides who scores when a ball dies in an arena.</summary>
public interface IArenaMode
{
    /// <summary>The score of each player, in the order of the players.</summary>
    OrderedDictionary<GameEntity, int> PlayerScores { get; }

    event Action<GameEntity>? OnScoreChanged;

    /// <param name="instance">The ball that died.</param>
    /// <param name="attacker">The player who touched the ball last, if anybody did.</param>
    void Score(GameEntity instance, GameEntity? attacker);
}
