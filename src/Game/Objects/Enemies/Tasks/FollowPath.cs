using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Moves the agent from point to point of a path. Without points, the agent stands still.</summary>
public sealed class FollowPath : ActionTask
{
    public required Parameter<List<Vector3>> path;
    public Parameter<int> pathIndex = 0;
    public required Parameter<float> speed;
    public Parameter<bool> loop = false;

    /// <summary>Whether a loop goes back and forth instead of in circles.</summary>
    public Parameter<bool> patrol = false;

    /// <summary>Output of the task: the path point for which the agent is heading.</summary>
    public Parameter<Vector3> pathTarget = Vector3.Zero;

    /// <summary>Keeps the agent on the ground instead of at the height of the path.</summary>
    public Parameter<bool> clamp = false;

    /// <summary>Cached reverse of the last path, so that turning back doesn't create a new list each time.</summary>
    private (List<Vector3>? Path, List<Vector3>? Reverse) lastReversal;

    private bool StaysOnGround => clamp.Value;

    /// <summary>Moves the agent towards the current point, and selects the next one on arrival.</summary>
    protected override void OnUpdate()
    {
        if (path.Value is not { Count: > 0 } points)
        {
            pathTarget.Value = Transform.Position;
            return;
        }

        pathIndex.Value = Math.Clamp(pathIndex.Value, 0, points.Count - 1);
        var here = Transform.Position;
        var target = points[pathIndex.Value];
        var step = MathF.Max(speed.Value * Clock.Delta, 0);

        // An agent on the ground may never reach the height of the point, so ignore the vertical distance.
        var distance = StaysOnGround ? (target - here).SetY(0).Length : (target - here).Length;
        var arrives = step >= distance;
        MoveTo(arrives ? target : Vector3.Lerp(here, target, step / distance), maxPathHeight: MathF.Max(here.y, target.y));
        if (arrives) TakeNext(points);
        pathTarget.Value = path.Value[pathIndex.Value];
    }

    /// <param name="maxPathHeight">Ground more than one unit above this is ignored, such as a roof over the path.</param>
    private void MoveTo(Vector3 position, float maxPathHeight)
    {
        if (StaysOnGround && Casts.Ray(position.SetY(maxPathHeight + 1), Vector3.Down, out var ground, layers: StayOnGround.Ground))
            position = ground.Point;
        Transform.Position = position;
    }

    /// <summary>Selects the next point. At the end of the path, starts again, turns back or ends the task.</summary>
    private void TakeNext(List<Vector3> points)
    {
        if (pathIndex.Value + 1 < points.Count)
        {
            pathIndex.Value++;
        }
        else if (loop.Value)
        {
            pathIndex.Value = 0;
            if (patrol.Value) TurnRound(points);
        }
        else
        {
            EndAction();
        }
    }

    private void TurnRound(List<Vector3> points)
    {
        var isLastReverse = ReferenceEquals(points, lastReversal.Reverse);
        path.Value = isLastReverse ? lastReversal.Path! : [.. Enumerable.Reverse(points)];
        lastReversal = (points, path.Value);
    }
}
