using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Stores the current or predicted position of a ball. Without a ball, the last position is kept.</summary>
public sealed class GetEnemyLocation : ActionTask
{
    public required Variable<GameEntity?> enemy;
    public required Variable<Vector3> location;
    public Parameter<bool> compensateForVelocity = false;
    public Parameter<bool> endAction = true;

    protected override void OnUpdate()
    {
        if (enemy.Value is { IsAlive: true } ball) location.Value = ball.Transform.Position + MovementUntilReached(ball);
        if (endAction.Value) EndAction();
    }

    /// <summary>Estimates how far the ball moves until the agent reaches it. Returns zero if the task doesn't predict positions.</summary>
    private Vector3 MovementUntilReached(GameEntity ball)
    {
        if (!compensateForVelocity.Value || ball.Speed == 0 || ball.GetComponent<Rigidbody>() is not { } body) return Vector3.Zero;
        var distance = (ball.Transform.Position - Transform.Position).SetY(0).Length;
        var secondsToReach = distance / ball.Speed;
        return body.Velocity.SetY(0) * secondsToReach;
    }
}
