using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Finds a straight path along the ground that ends before drops, high steps and walls. It is empty if there is no room.</summary>
public sealed class RaycastPath : ActionTask
{
    private const int MaxRays = 1000;
    private const float WallHeight = 0.5f;

    public required Parameter<Vector3> From;
    public required Parameter<Vector3> To;

    /// <summary>Largest height difference between two neighbouring points of the path.</summary>
    public Parameter<float> MaxSlope = 1;
    public Parameter<int> RaysPerMeter = 4;
    public Parameter<uint> Mask = Layers.Raycast;

    /// <summary>Length that is cut off at the end of the path, to keep a distance from drops and walls.</summary>
    public Parameter<float> EdgeOffset = 0.5f;
    public required Variable<List<Vector3>> Path;

    private readonly List<Vector3> path = [];

    protected override void OnExecute()
    {
        path.Clear();
        SampleGround();
        StopAtWall();
        Shorten(MathF.Max(EdgeOffset.Value, 0));
        Path.Value = path;
        EndAction();
    }

    /// <summary>Adds points on the ground towards the goal, until the ground ends or a step is too high.</summary>
    private void SampleGround()
    {
        var offset = To.Value - From.Value;
        var rays = MathF.Min(offset.Length * RaysPerMeter.Value, MaxRays);
        var maxStepHeight = MaxSlope.Value;
        var lastHeight = From.Value.y;
        for (var i = 0; i < rays; i++)
        {
            var distance = i / (float)RaysPerMeter.Value;

            // Start the ray one step above the straight line to the goal. The path never climbs higher than that.
            var above = From.Value + offset.Normalized * distance + Vector3.Up * maxStepHeight;
            if (!Casts.Ray(above, Vector3.Down, out var ground, layers: Mask.Value)) return;

            var isStepTooHigh = MathF.Abs(ground.Point.y - lastHeight) >= maxStepHeight;
            if (isStepTooHigh) return;
            path.Add(ground.Point);
            lastHeight = ground.Point.y;
        }
    }

    /// <summary>Ends the path before the first wall.</summary>
    private void StopAtWall()
    {
        var lift = Vector3.Up * WallHeight;
        for (var i = 0; i + 1 < path.Count; i++)
        {
            var hitsWall = Casts.Line(path[i] + lift, path[i + 1] + lift, out _, Mask.Value);
            if (!hitsWall) continue;

            // Also remove the point before the wall: it is too close to it.
            path.RemoveRange(i, path.Count - i);
            return;
        }
    }

    /// <summary>Cuts off the given length at the end of the path.</summary>
    private void Shorten(float length)
    {
        while (path.Count > 1)
        {
            var backwards = path[^2] - path[^1];
            if (length < backwards.Length)
            {
                path[^1] += backwards.Normalized * length;
                return;
            }

            length -= backwards.Length;
            path.RemoveAt(path.Count - 1);
        }

        path.Clear();
    }
}
