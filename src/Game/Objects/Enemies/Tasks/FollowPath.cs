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

    /// <summary>Receives the point that the agent heads for.</summary>
    public Parameter<Vector3> pathTarget = Vector3.Zero;

    /// <summary>Walks on the ground below or just above the path.</summary>
    public Parameter<bool> clamp = false;

    /// <summary>The last path and its reverse, kept so that turning round doesn't create a new list each time.</summary>
    private (List<Vector3>? Path, List<Vector3>? Reverse) lastReversal;

    /// <summary>Moves the agent on, and heads for the next point when it has reached this one.</summary>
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

        // An agent on the ground never reaches the height of the point, so only the horizontal distance counts.
        var distance = clamp.Value ? (target - here).SetY(0).Length : (target - here).Length;
        var arrives = step >= distance;
        MoveTo(arrives ? target : Vector3.Lerp(here, target, step / distance), highest: MathF.Max(here.y, target.y));
        if (arrives) TakeNext(points);
        pathTarget.Value = path.Value[pathIndex.Value];
    }

    /// <param name="highest">The ground is looked for from a little above this height.</param>
    private void MoveTo(Vector3 position, float highest)
    {
        if (clamp.Value && Casts.Ray(position.SetY(highest + 1), Vector3.Down, out var ground, layers: StayOnGround.Ground))
            position = ground.Point;
        Transform.Position = position;
    }

    /// <summary>Heads for the next point. At the end of the path, the agent starts again, turns round or stops.</summary>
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
