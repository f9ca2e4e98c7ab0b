using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A straight cushion that sends balls on like a mirror sends light.</summary>
public sealed class CornerBumper : Bumper
{
    /// <summary>Across the cushion, before the bumper is turned about the upright axis.</summary>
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

    /// <summary>A fast ball gets to the cushion's solid core in the step in which it enters. What counts is how it came.</summary>
    protected override void OnCollisionEnter(Collision collision)
    {
        if (collision.Body is { } ball && justThrown.Contains(ball))
            Push(ball, Mirror(collision.RelativeVelocity), collision.RelativeVelocity.Length, absolute: true);
    }

    private Vector3 Mirror(Vector3 velocity)
    {
        var way = velocity.SetY(0).Normalized;
        var normal = Quaternion.Euler(0, Transform.EulerAngles.y, 0) * direction;
        return way - normal * (2 * way.Dot(normal));
    }
}
