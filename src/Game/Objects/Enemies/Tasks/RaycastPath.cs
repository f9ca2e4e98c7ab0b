using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Finds a path along the ground that stops short of drops, steep steps and walls. Without room, the path is empty.</summary>
public sealed class RaycastPath : ActionTask
{
    private const int MostRays = 1000;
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

    private void SampleGround()
    {
        var way = To.Value - From.Value;
        var rays = MathF.Min(way.Length * RaysPerMeter.Value, MostRays);
        var height = From.Value.y;
        for (var i = 0; i < rays; i++)
        {
            var above = From.Value + way.Normalized * (i / (float)RaysPerMeter.Value) + Vector3.Up * MaxSlope.Value;
            if (!Casts.Ray(above, Vector3.Down, out var hit, layers: Mask.Value)) return;
            if (MathF.Abs(hit.Point.y - height) >= MaxSlope.Value) return;
            path.Add(hit.Point);
            height = hit.Point.y;
        }
    }

    private void StopAtWall()
    {
        var lift = Vector3.Up * WallHeight;
        for (var i = 0; i + 1 < path.Count; i++)
            if (Casts.Line(path[i] + lift, path[i + 1] + lift, out _, Mask.Value)) path.RemoveRange(i, path.Count - i);
    }

    private void Shorten(float length)
    {
        while (path.Count > 1)
        {
            var back = path[^2] - path[^1];
            if (length < back.Length)
            {
                path[^1] += back.Normalized * length;
                return;
            }

            length -= back.Length;
            path.RemoveAt(path.Count - 1);
        }

        path.Clear();
    }
}
