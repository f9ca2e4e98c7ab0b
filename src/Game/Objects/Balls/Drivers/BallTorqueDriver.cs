using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>The realistic model: spins the ball and leaves the rest to its grip. In the air it steers like the arcade model.</summary>
public sealed class BallTorqueDriver : Component, IBallDriver
{
    /// <summary>Over this last part of the top speed the player's push fades, so that the ball settles there without a tremble.</summary>
    private const float FadingPush = 0.05f;

    public SpeedCurve angularDragPerVelocity = SpeedCurve.MarbleDrag;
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

    public void OnDriverUpdate(Vector3 direction, Vector3 gravity, bool grounded)
    {
        rb.AngularDrag = angularDragPerVelocity.Evaluate(rb.Velocity.Length);
        if (!grounded)
        {
            ballVelocityDriver.OnDriverUpdate(direction, gravity, false);
            return;
        }

        var velocity = rb.Velocity.ProjectOnPlane(gravity);
        var spin = UpToTopSpeed(SpinTowards(direction, gravity), SpinTowards(velocity.Normalized, gravity), velocity.Length);
        rb.AddTorque(spin * entity.Torque, ForceMode.Acceleration);
    }

    /// <summary>As long as the way: a stick that is pushed half spins the ball half as hard.</summary>
    private static Vector3 SpinTowards(Vector3 way, Vector3 gravity) => -Vector3.Cross(gravity, way);

    /// <summary>A ball that a slope or a speed strip made faster keeps its speed, as in the arcade model; steering only turns and brakes it.</summary>
    private Vector3 UpToTopSpeed(Vector3 spin, Vector3 rolling, float speed)
    {
        var room = Math.Clamp((entity.MaxSpeed - speed) / (entity.MaxSpeed * FadingPush), 0, 1);
        return spin - rolling * (MathF.Max(0, Vector3.Dot(spin, rolling)) * (1 - room));
    }
}
