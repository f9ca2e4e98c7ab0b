using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>
/// The rolling body of an actor: knows whether it stands on something, is driven where it wants to go, and pushes others.
/// </summary>
public sealed class Ball : Component
{
    /// <summary>How hard, and at least how hard, it pushes balls of other teams and of its own.</summary>
    public float collisionForceMultiplier = 0.6f;
    public float collisionMinForce = 2;
    public float collisionForceTeamMultiplier = 0.25f;
    public float collisionMinTeamForce = 0.5f;

    /// <summary>The angular drag over the speed. Beyond top speed it fades, so that the speed of arrows and slopes lasts.</summary>
    public SpeedCurve angularDragPerVelocity = SpeedCurve.MarbleDrag;

    private Rigidbody rigibody = null!;
    private SphereCollider sphereCollider = null!;
    private GameEntity entity = null!;
    private Gravity gravity = null!;
    private IBallDriver driver = null!;

    public bool Grounded { get; private set; }

    /// <summary>What it stands on.</summary>
    public SceneObject? GroundedObject { get; private set; }

    /// <summary>Where a controller wants it to go, in the world, up to a length of 1.</summary>
    [NotStored] public Vector3 Direction;

    public float Radius => sphereCollider.Bounds.extents.y;

    protected override void Awake()
    {
        rigibody = GetComponent<Rigidbody>()!;
        sphereCollider = GetComponent<SphereCollider>()!;
        entity = GetComponent<GameEntity>()!;
        gravity = GetComponent<Gravity>()!;
        driver = GetComponent<PlayerBallDriver>() ?? GetComponent<IBallDriver>()!;
    }

    protected override void OnEnable() => rigibody.MaxAngularVelocity = float.PositiveInfinity;

    /// <summary>Unlike a boulder, a ball that was away comes back at rest.</summary>
    protected override void OnDisable() => rigibody.Velocity = rigibody.AngularVelocity = Vector3.Zero;

    protected override void PhysicsStep()
    {
        TestGround();

        // Drivers may write their own over it.
        rigibody.AngularDrag = angularDragPerVelocity.Evaluate(rigibody.Velocity.Length);
        if (entity.Controllable) driver.OnDriverUpdate(Direction, gravity.Direction, Grounded);
    }

    private void TestGround()
    {
        var radius = Radius;
        var down = gravity.Direction;
        Grounded = Casts.Sphere(rigibody.Position - down * (radius / 4), radius, down, out var ground, radius / 2);
        GroundedObject = Grounded ? ground.Collider.SceneObject : null;
    }

    protected override void OnCollisionEnter(Collision collision) => checkImpact(collision);

    /// <summary>A ball's blow moves the other more than the collision alone would: bumping into each other is half the fun.</summary>
    private void checkImpact(Collision collision)
    {
        if (collision.SceneObject.GetComponent<GameEntity>() is not { } other || collision.Body is not { } body) return;

        var (multiplier, least) = other.Team == entity.Team
            ? (collisionForceTeamMultiplier, collisionMinTeamForce)
            : (collisionForceMultiplier, collisionMinForce);
        var impulse = collision.ComputeImpulse(rigibody.Mass);
        var push = -impulse.SetY(0).Normalized * (impulse.Length * multiplier);
        if (push.Length < least) push = push.Normalized * least;
        body.AddForce(push, ForceMode.Impulse);
    }
}
