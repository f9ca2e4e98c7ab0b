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

    /// <summary>A place that is only left on a machine's beat. On a ferry or a lift it rides along.</summary>
    /// <param name="Every">The seconds of one round; rounds count from the level's start.</param>
    /// <param name="From">When in the round one may go. "To" may lie in the next round.</param>
    public sealed record Wait(float X, float Z, float Every, float From, float To)
    {
        public bool IsOver(float time) => ((time - From) % Every + Every) % Every <= To - From;
    }

    /// <summary>A stretch that everybody takes at one speed, however brave: a run-up, or a careful place.</summary>
    public sealed record Pace(float X, float Z, float Length, float Speed);
}
