using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A straight cushion that reflects balls as a mirror reflects light.</summary>
public sealed class CornerBumper : Bumper
{
    /// <summary>The cushion's normal, before the bumper's rotation about the y axis is applied.</summary>
    public Vector3 direction = Vector3.Forward;

    /// <summary>Set by the template.</summary>
    public TriggerCallback trigger = null!;

    private readonly List<Rigidbody> justThrown = [];

    protected override void Awake() => trigger.OnEnter += Reflect;

    protected override void PhysicsStep() => justThrown.Clear();

    private void Reflect(Collider other)
    {
        if (BallOf(other) is not { } ball) return;
        justThrown.Add(ball);
        ricochet(ball, Mirror(ball.Velocity), ball.Velocity.Length, absolute: true);
    }

    /// <summary>
    /// A fast ball can enter the trigger and hit the solid core in the same step. The collision changes its velocity, so the push is
    /// calculated again from the velocity before the hit.
    /// </summary>
    protected override void OnCollisionEnter(Collision collision)
    {
        if (collision.Body is { } ball && justThrown.Contains(ball))
            Push(ball, Mirror(collision.RelativeVelocity), collision.RelativeVelocity.Length, stopFirst: true);
    }

    private Vector3 Mirror(Vector3 velocity)
    {
        var incoming = velocity.SetY(0).Normalized;
        var normal = Quaternion.Euler(0, Transform.EulerAngles.y, 0) * direction;
        return incoming - normal * (2 * incoming.Dot(normal));
    }
}
