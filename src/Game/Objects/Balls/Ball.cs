using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>The rolling body of a marble or a rolling enemy: detects the ground, calls the driver, and pushes other balls.</summary>
public sealed class Ball : Component
{
    /// <summary>
    /// Extra push for a ball that this one hits: the impulse times the multiplier, but at least the minimum. Balls of the same team use the
    /// two team values.
    /// </summary>
    public float collisionForceMultiplier = 0.6f;
    public float collisionMinForce = 2;
    public float collisionForceTeamMultiplier = 0.25f;
    public float collisionMinTeamForce = 0.5f;

    /// <summary>Angular drag depending on speed. Low above top speed, so that speed gained on speed strips and slopes lasts.</summary>
    public SpeedCurve angularDragPerVelocity = SpeedCurve.MarbleDrag;

    private Rigidbody rigibody = null!;
    private SphereCollider sphereCollider = null!;
    private GameEntity entity = null!;
    private Gravity gravity = null!;
    private IBallDriver driver = null!;

    public bool Grounded { get; private set; }

    /// <summary>The object on which the ball stands; null in the air.</summary>
    public SceneObject? GroundedObject { get; private set; }

    /// <summary>The direction in which a controller wants the ball to go, in world space. Its length is at most 1.</summary>
    [NotStored] public Vector3 Direction;

    public float Radius => sphereCollider.Bounds.extents.y;

    protected override void Awake()
    {
        rigibody = GetComponent<Rigidbody>()!;
        sphereCollider = GetComponent<SphereCollider>()!;
        entity = GetComponent<GameEntity>()!;
        gravity = GetComponent<Gravity>()!;

        // A marble has several drivers, and PlayerBallDriver chooses among them.
        driver = GetComponent<PlayerBallDriver>() ?? GetComponent<IBallDriver>()!;
    }

    protected override void OnEnable() => rigibody.MaxAngularVelocity = float.PositiveInfinity;

    protected override void OnDisable() => rigibody.Velocity = rigibody.AngularVelocity = Vector3.Zero;

    protected override void PhysicsStep()
    {
        UpdateGround();

        // Only a default: the driver may overwrite it.
        rigibody.AngularDrag = angularDragPerVelocity.Evaluate(rigibody.Velocity.Length);
        if (entity.Controllable) driver.OnDriverUpdate(Direction, gravity.Direction, Grounded);
    }

    private void UpdateGround()
    {
        var radius = Radius;
        var down = gravity.Direction;

        // Casts ignore colliders that they touch at the start. So start a quarter radius above the ball and end a quarter radius below.
        Grounded = Casts.Sphere(rigibody.Position - down * (radius / 4), radius, down, out var ground, radius / 2);
        GroundedObject = Grounded ? ground.Collider.SceneObject : null;
    }

    protected override void OnCollisionEnter(Collision collision) => checkImpact(collision);

    /// <summary>Pushes the other ball harder than the collision alone would: bumping into each other is half the fun.</summary>
    private void checkImpact(Collision collision)
    {
        if (collision.SceneObject.GetComponent<GameEntity>() is not { } otherEntity || collision.Body is not { } otherBody) return;

        var (multiplier, minimum) = otherEntity.Team == entity.Team
            ? (collisionForceTeamMultiplier, collisionMinTeamForce)
            : (collisionForceMultiplier, collisionMinForce);
        var impulse = collision.ComputeImpulse(rigibody.Mass);
        var push = -impulse.SetY(0).Normalized * (impulse.Length * multiplier);
        if (push.Length < minimum) push = push.Normalized * minimum;
        otherBody.AddForce(push, ForceMode.Impulse);
    }
}
