using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Realistic handling: spins the ball and leaves the rest to friction. In the air, it steers like arcade handling.</summary>
public sealed class BallTorqueDriver : Component, IBallDriver
{
    public SpeedCurve angularDragPerVelocity = SpeedCurve.TorqueDrag;
    public BallVelocityDriver ballVelocityDriver = null!;

    private GameEntity entity = null!;
    private Rigidbody rb = null!;
    private float lastDrag;

    protected override void Awake()
    {
        entity = GetComponent<GameEntity>()!;
        rb = GetComponent<Rigidbody>()!;
    }

    protected override void OnEnable() => lastDrag = rb.AngularDrag;

    protected override void OnDisable() => rb.AngularDrag = lastDrag;

    /// <summary>Spins the ball about the axis that makes it roll in the wanted direction.</summary>
    public void OnDriverUpdate(Vector3 direction, Vector3 gravity, bool grounded)
    {
        rb.AngularDrag = angularDragPerVelocity.Evaluate(rb.Velocity.Length);
        if (!grounded)
        {
            ballVelocityDriver.OnDriverUpdate(direction, gravity, false);
            return;
        }

        rb.AddTorque(-Vector3.Cross(gravity, direction).Normalized * entity.Torque, ForceMode.Acceleration);
    }
}
