using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Arcade handling, the default: sets the ball's speed along the ground directly, up to a top speed.</summary>
public sealed class BallVelocityDriver : Component, IBallDriver
{
    private const float AirControl = 0.5f;

    private GameEntity entity = null!;
    private Rigidbody rb = null!;

    protected override void Awake()
    {
        entity = GetComponent<GameEntity>()!;
        rb = GetComponent<Rigidbody>()!;
    }

    /// <summary>Accelerates the ball along the ground. Its speed along gravity doesn't change.</summary>
    public void OnDriverUpdate(Vector3 direction, Vector3 gravity, bool grounded)
    {
        // A kinematic ball would keep a velocity that is set now, and shoot off with it when it is released.
        if (rb.IsKinematic) return;

        var velocity = rb.Velocity;
        var overGround = velocity.ProjectOnPlane(gravity);
        var alongGravity = velocity - overGround;

        // A ball above top speed, for example after a speed strip, keeps its speed. Steering can turn or brake it, but not speed it up.
        var speedLimit = MathF.Max(overGround.Length, entity.MaxSpeed);
        var push = direction * (entity.Speed * (grounded ? 1 : AirControl) * Clock.StepLength);
        overGround = (velocity + push).ProjectOnPlane(gravity);
        var speed = overGround.Length;
        if (speed > speedLimit) overGround *= speedLimit / speed;
        rb.Velocity = overGround + alongGravity;
    }
}
