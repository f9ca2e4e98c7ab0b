using Rollendra.Engine.Graphs;

namespace Rollendra.Game.Objects;

/// <summary>Selects the path point that is nearest to the agent.</summary>
public sealed class PickClosestEntryPath : ActionTask
{
    public required Variable<List<Vector3>> path;
    public required Variable<int> pathIndex;

    protected override void OnExecute()
    {
        var points = path.Value ?? [];
        var here = Transform.Position;
        var best = 0;
        for (var i = 1; i < points.Count; i++)
            if (here.Distance(points[i]) < here.Distance(points[best])) best = i;
        pathIndex.Value = best;
        EndAction();
    }
}

/// <summary>Keeps a marker object at the path point that the agent is heading for.</summary>
public sealed class PathToTarget : ActionTask
{
    public required Variable<SceneObject?> target;
    public required Variable<List<Vector3>> path;
    public required Variable<int> pathIndex;

    protected override void OnUpdate()
    {
        if (target.Value is not { IsAlive: true } marker || path.Value is not { } points) return;
        if (pathIndex.Value < points.Count) marker.Transform.Position = points[pathIndex.Value];
    }
}
