using Rollendra.Engine.Maths;

namespace Rollendra.Game.Tests.Play;

/// <summary>One way through a level, with what a player has learnt about it by watching: where to wait, and where to hurry.</summary>
public sealed class Line
{
    /// <summary>As x and z.</summary>
    public float[][] Points { get; init; } = [];

    public Wait[] Waits { get; init; } = [];
    public Pace[] Paces { get; init; } = [];

    public IEnumerable<Vector2> Way => Points.Select(point => new Vector2(point[0], point[1]));

    /// <summary>A place at which to wait until a machine has the right position. On a ferry or a lift, the place moves along.</summary>
    /// <param name="Every">The machine's period in seconds. Periods count from the level's start.</param>
    /// <param name="From">The second of the period from which the player may go on. "To" may lie in the next period.</param>
    public sealed record Wait(float X, float Z, float Every, float From, float To)
    {
        public bool IsOver(float time) => ((time - From) % Every + Every) % Every <= To - From;
    }

    /// <summary>A stretch on which all players keep the same speed, however brave they are: a run-up, or a place that needs care.</summary>
    public sealed record Pace(float X, float Z, float Length, float Speed);
}
