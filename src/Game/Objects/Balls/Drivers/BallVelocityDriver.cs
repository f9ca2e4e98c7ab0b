using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>The arcade model: changes the speed over ground directly, up to a top speed.</summary>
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

    /// <summary>Changes the speed over ground, and leaves the speed of a fall alone.</summary>
    public void OnDriverUpdate(Vector3 direction, Vector3 gravity, bool grounded)
    {
        // A kinematic ball would remember a velocity that is set now, and shoot off with it when it is released.
        if (rb.IsKinematic) return;

        var velocity = rb.Velocity;
        var overGround = velocity.ProjectOnPlane(gravity);
        var alongGravity = velocity - overGround;

        // A ball that a fall or a speed strip made faster keeps its speed; steering only turns it.
        var speedLimit = MathF.Max(overGround.Length, entity.MaxSpeed);
        var push = direction * (entity.Speed * (grounded ? 1 : AirControl) * Clock.StepLength);
        overGround = (velocity + push).ProjectOnPlane(gravity);
        var speed = overGround.Length;
        if (speed > speedLimit) overGround *= speedLimit / speed;
        rb.Velocity = overGround + alongGravity;
    }
}
