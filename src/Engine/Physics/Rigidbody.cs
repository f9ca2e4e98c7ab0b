using System.Runtime.CompilerServices;
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>How a body is drawn between two steps. The names are stored in levels.</summary>
public enum BodyInterpolation { None, Interpolate, Extrapolate }

/// <summary>Has no effect, since the solver never lets a fast body pass through thin ground anyway, but levels store the value.</summary>
public enum CollisionDetectionMode { Discrete, Continuous, ContinuousDynamic, ContinuousSpeculative }

/// <summary>
/// Gives an object mass, so that forces move it. With a single sphere collider it is a marble, which rolls smoothly over the seams between
/// blocks. There is no global gravity: an object that should fall needs a <see cref="ConstantForce"/>.
/// </summary>
public sealed class Rigidbody : Component
{
    private const float LeastMass = 0.001f;

    [Stored] private BodySettings settings = new();
    [Stored] private bool isKinematic;
    [Stored] private bool detectCollisions = true;
    private readonly Passenger passenger = new();
    private DrawnPose? pose;

    /// <summary>The velocities while the body isn't in the solver.</summary>
    private Vector3 velocity, angularVelocity;

    public float Mass
    {
        get => settings.Mass;
        set => settings.Mass = MathF.Max(Finite(value, settings.Mass), LeastMass);
    }

    public float Drag
    {
        get => settings.Drag;
        set => settings.Drag = Finite(value, settings.Drag);
    }

    public float AngularDrag
    {
        get => settings.AngularDrag;
        set => settings.AngularDrag = Finite(value, settings.AngularDrag);
    }

    /// <summary>In radians per second; infinity means no limit.</summary>
    public float MaxAngularVelocity
    {
        get => settings.MaxSpin;
        set => settings.MaxSpin = float.IsPositiveInfinity(value) ? value : MathF.Max(0, Finite(value, settings.MaxSpin));
    }

    /// <summary>
    /// The force with which level ground brakes a rolling marble, as a fraction of the marble's weight. It also keeps
    /// marbles in place on platforms that start to move.
    /// </summary>
    public float RollingFriction
    {
        get => settings.RollingFriction;
        set => settings.RollingFriction = MathF.Max(0, Finite(value, settings.RollingFriction));
    }

    /// <summary>A value that is set while the body is kinematic takes effect once the body is no longer kinematic.</summary>
    public Vector3 Velocity
    {
        get => Solved?.Velocity ?? velocity;
        set
        {
            if (!IsFinite(value)) return;
            if (Solved != null) Solved.Velocity = value;
            else velocity = value;
        }
    }

    /// <summary>In radians per second, about each axis of the world.</summary>
    public Vector3 AngularVelocity
    {
        get => Solved?.AngularVelocity ?? angularVelocity;
        set
        {
            if (!IsFinite(value)) return;
            if (Solved != null) Solved.AngularVelocity = value;
            else angularVelocity = value;
        }
    }

    /// <summary>
    /// Whether only the transform, a parent or <see cref="MoveTo"/> moves the body. It then carries and
    /// pushes others, but nothing pushes it.
    /// </summary>
    public bool IsKinematic
    {
        get => isKinematic;
        set
        {
            if (isKinematic == value) return;
            isKinematic = value;
            if (value)
            {
                LeaveSolver();
                velocity = angularVelocity = Vector3.Zero;
            }

            NoteColliders();
        }
    }

    /// <summary>If false, the body touches nothing and sets off no triggers, but casts still find it.</summary>
    public bool DetectCollisions
    {
        get => detectCollisions;
        set
        {
            if (detectCollisions == value) return;
            detectCollisions = value;
            NoteColliders();
        }
    }

    public BodyConstraints Constraints
    {
        get => settings.Constraints;
        set => settings.Constraints = value;
    }

    [field: Stored] public BodyInterpolation Interpolation { get; set; } = BodyInterpolation.Interpolate;
    [field: Stored] public CollisionDetectionMode CollisionDetection { get; set; }

    /// <summary>The pose after the last step, not the drawn one between two steps.</summary>
    public Vector3 Position
    {
        get
        {
            if (pose == null || (isKinematic && Clock.InPhysicsStep)) return Transform.Position;
            TakeWrites();
            return Solved?.Origin ?? pose.WorldPosition;
        }
        set
        {
            Settle();
            Transform.Position = value;
            if (Solved != null) TakeWrites();
        }
    }

    public Quaternion Rotation
    {
        get
        {
            if (pose == null || (isKinematic && Clock.InPhysicsStep)) return Transform.Rotation;
            TakeWrites();
            return Solved?.Orientation ?? pose.WorldRotation;
        }
        set
        {
            Settle();
            Transform.Rotation = value;
            if (Solved != null) TakeWrites();
        }
    }

    public void AddForce(Vector3 force, ForceMode mode = ForceMode.Force)
    {
        if (!isKinematic && IsFinite(force)) Live()?.AddForce(force, mode);
    }

    /// <summary>Also turns the body, unless the force points straight at or away from its mass centre.</summary>
    public void AddForceAtPosition(Vector3 force, Vector3 position, ForceMode mode = ForceMode.Force)
    {
        if (isKinematic || !IsFinite(force) || !IsFinite(position) || Live() is not { } body) return;
        body.AddForce(force, mode);

        // For modes that ignore the mass, the torque is that of a force with the same effect on the velocity.
        var push = mode is ForceMode.Acceleration or ForceMode.VelocityChange ? force * Mass : force;
        Vector3 middle = body.Position;
        var lasts = mode is ForceMode.Force or ForceMode.Acceleration;
        body.AddTorque(Vector3.Cross(position - middle, push), lasts ? ForceMode.Force : ForceMode.Impulse);
    }

    public void AddTorque(Vector3 torque, ForceMode mode = ForceMode.Force)
    {
        if (!isKinematic && IsFinite(torque)) Live()?.AddTorque(torque, mode);
    }

    /// <summary>Moves a kinematic body there within the next step, so that it carries along what stands on it.</summary>
    public void MoveTo(Vector3 position, Quaternion rotation)
    {
        Settle();
        Transform.SetPositionAndRotation(position, rotation);
        if (Solved != null) TakeWrites();
    }

    /// <summary>The running colliders that belong to the body, triggers included.</summary>
    internal List<Collider> Colliders { get; } = [];

    /// <summary>The body in the solver; null while it is kinematic, disabled or inactive.</summary>
    internal MovingBody? Solved { get; private set; }

    /// <summary>Whether a joint ties the body to another one.</summary>
    internal bool IsJointed { get; set; }

    /// <summary>Whether the body was moved so far in this step that it is drawn at its new position at once.</summary>
    internal bool HasJumped => pose is { Jumped: true };

    /// <summary>Whether the body waits to be rebuilt from its colliders.</summary>
    internal bool Noted { get; set; }

    protected override void OnEnable()
    {
        pose = new DrawnPose(Transform);
        PhysicsScene.Add(this);
        NoteColliders();
    }

    protected override void OnDisable()
    {
        Settle();
        LeaveSolver();
        PhysicsScene.Remove(this);
        pose = null;
        NoteColliders();
    }

    private void NoteColliders()
    {
        if (!IsAwake) return;
        foreach (var collider in GetComponentsInChildren<Collider>(includeInactive: true)) collider.Note();
        if (Running) PhysicsScene.Note(this);
    }

    /// <summary>Keeps the velocities, so that a body that is disabled while it moves continues when it is enabled again.</summary>
    private void LeaveSolver()
    {
        if (Solved == null) return;
        (velocity, angularVelocity) = (Solved.Velocity, Solved.AngularVelocity);
        PhysicsScene.Remove(Solved);
        Solved = null;
    }

    /// <summary>The solver's body, which is made now if necessary: code may push a body right after adding it.</summary>
    private MovingBody? Live()
    {
        if (Solved == null && Running) PhysicsScene.Sync();
        return Solved;
    }

    internal void Build(PhysicsWorld world)
    {
        Noted = false;
        if (!Running || isKinematic) return;

        var isNew = Solved == null;
        Solved = BodyBuilder.Build(world, this, settings, Solved);
        if (!isNew) return;
        world.Place(Solved, pose!.WorldPosition, pose.WorldRotation);
        Solved.Velocity = velocity;
        Solved.AngularVelocity = angularVelocity;
    }

    /// <summary>
    /// Takes over a pose that other code has written. A body moved by forces jumps there at once; a kinematic one travels there
    /// during the next step and carries things along.
    /// </summary>
    internal void TakeWrites()
    {
        if (pose!.TakeWrites() && Solved != null) Place();
    }

    /// <summary>Puts the true pose back into the transform, because physics code must not see or change the interpolated one.</summary>
    internal void Settle()
    {
        if (pose == null) return;
        if (Solved != null || !Clock.InPhysicsStep) TakeWrites();
        pose.ShowTrue();
    }

    internal void BeginStep()
    {
        if (Solved == null)
        {
            pose!.Begin();
            pose.EndHere(PhysicsScene.LongestGlide);
            return;
        }

        if (pose!.TakeWrites()) Place();
        else if (Transform.Parent is not null) passenger.BeginStep(this, pose);
        pose.Begin();
    }

    /// <summary>Moves the solver's body to where the transform and its parents place the object.</summary>
    internal void Place() => PhysicsScene.Place(Solved!, pose!.WorldPosition, pose.WorldRotation);

    /// <summary>
    /// If the solver's position is no longer finite, the object stays where it last was. A marble starts again from there, without speed.
    /// </summary>
    internal void EndStep()
    {
        if (Solved == null) return;
        passenger.EndStep(this);
        if (IsFinite(Solved.Origin, nameof(Position)))
        {
            pose!.End(Solved.Origin, Solved.Orientation);
            if (passenger.HasJumpingParent(this)) pose.Begin();
            return;
        }

        // Making the body kinematic takes it out of the solver and clears its velocities.
        var isMarble = Solved is Ball;
        IsKinematic = true;
        if (isMarble) IsKinematic = false;
    }

    internal void Show(float blend)
    {
        TakeWrites();
        pose!.Show(Interpolation, blend);
    }

    private float Finite(float value, float last, [CallerMemberName] string name = "")
    {
        if (float.IsFinite(value)) return value;
        EngineLog.Error($"was given a {name} that is not finite.", this);
        return last;
    }

    private bool IsFinite(Vector3 value, [CallerMemberName] string name = "")
    {
        if (value.IsFinite) return true;
        EngineLog.Error($"{name} was given a value that is not finite.", this);
        return false;
    }
}
