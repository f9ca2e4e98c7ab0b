using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Finds a path along the ground that stops short of drops, steep steps and walls. Without room, the path is empty.</summary>
public sealed class RaycastPath : ActionTask
{
    private const int MaxRays = 1000;
    private const float WallHeight = 0.5f;

    public required Parameter<Vector3> From;
    public required Parameter<Vector3> To;
    public Parameter<float> MaxSlope = 1;
    public Parameter<int> RaysPerMeter = 4;
    public Parameter<uint> Mask = Layers.Raycast;

    /// <summary>How much is cut off the end of the path, to keep a distance from drops and walls.</summary>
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

    /// <summary>Follows the ground in the direction of the goal, until it ends or becomes too steep.</summary>
    private void SampleGround()
    {
        var offset = To.Value - From.Value;
        var rays = MathF.Min(offset.Length * RaysPerMeter.Value, MaxRays);
        var lastHeight = From.Value.y;
        for (var i = 0; i < rays; i++)
        {
            var distance = i / (float)RaysPerMeter.Value;
            var above = From.Value + offset.Normalized * distance + Vector3.Up * MaxSlope.Value;
            if (!Casts.Ray(above, Vector3.Down, out var ground, layers: Mask.Value)) return;

            var isTooSteep = MathF.Abs(ground.Point.y - lastHeight) >= MaxSlope.Value;
            if (isTooSteep) return;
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
            path.RemoveRange(i, path.Count - i);
            return;
        }
    }

    /// <summary>Cuts off the given length at the end of the path.</summary>
    private void Shorten(float length)
    {
        while (path.Count > 1)
        {
            var lastPiece = path[^2] - path[^1];
            if (length < lastPiece.Length)
            {
                path[^1] += lastPiece.Normalized * length;
                return;
            }

            length -= lastPiece.Length;
            path.RemoveAt(path.Count - 1);
        }

        path.Clear();
    }
}
