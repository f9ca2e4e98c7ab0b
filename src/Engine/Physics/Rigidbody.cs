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
    private const float MinMass = 0.001f;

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
        set => settings.Mass = MathF.Max(FiniteOr(value, settings.Mass), MinMass);
    }

    public float Drag
    {
        get => settings.Drag;
        set => settings.Drag = FiniteOr(value, settings.Drag);
    }

    public float AngularDrag
    {
        get => settings.AngularDrag;
        set => settings.AngularDrag = FiniteOr(value, settings.AngularDrag);
    }

    /// <summary>In radians per second; infinity means no limit.</summary>
    public float MaxAngularVelocity
    {
        get => settings.MaxSpin;
        set => settings.MaxSpin = float.IsPositiveInfinity(value) ? value : MathF.Max(0, FiniteOr(value, settings.MaxSpin));
    }

    /// <summary>
    /// The force with which level ground brakes a rolling marble, as a fraction of the marble's weight. It also keeps
    /// marbles in place on platforms that start to move.
    /// </summary>
    public float RollingFriction
    {
        get => settings.RollingFriction;
        set => settings.RollingFriction = MathF.Max(0, FiniteOr(value, settings.RollingFriction));
    }

    /// <summary>A value that is set while the body is kinematic takes effect once the body is no longer kinematic.</summary>
    public Vector3 Velocity
    {
        get => SolverBody?.Velocity ?? velocity;
        set
        {
            if (!CheckFinite(value)) return;
            if (SolverBody != null) SolverBody.Velocity = value;
            else velocity = value;
        }
    }

    /// <summary>In radians per second, about each axis of the world.</summary>
    public Vector3 AngularVelocity
    {
        get => SolverBody?.AngularVelocity ?? angularVelocity;
        set
        {
            if (!CheckFinite(value)) return;
            if (SolverBody != null) SolverBody.AngularVelocity = value;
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

            MarkCollidersChanged();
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
            MarkCollidersChanged();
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
            if (IsPosedByTransform) return Transform.Position;
            TakeOverWrittenPose();
            return SolverBody?.Origin ?? pose!.WorldPosition;
        }
        set
        {
            RestoreTruePose();
            Transform.Position = value;
            if (SolverBody != null) TakeOverWrittenPose();
        }
    }

    public Quaternion Rotation
    {
        get
        {
            if (IsPosedByTransform) return Transform.Rotation;
            TakeOverWrittenPose();
            return SolverBody?.Orientation ?? pose!.WorldRotation;
        }
        set
        {
            RestoreTruePose();
            Transform.Rotation = value;
            if (SolverBody != null) TakeOverWrittenPose();
        }
    }

    /// <summary>
    /// During a physics step, a kinematic body is where code has put its transform. <see cref="BeginStep"/> takes that over as a movement.
    /// </summary>
    private bool IsPosedByTransform => pose == null || (isKinematic && Clock.InPhysicsStep);

    public void AddForce(Vector3 force, ForceMode mode = ForceMode.Force)
    {
        if (!isKinematic && CheckFinite(force)) EnsureSolverBody()?.AddForce(force, mode);
    }

    /// <summary>
    /// Pushes the body at a point in the world. This also turns the body, unless the force points straight at or away from its mass centre.
    /// </summary>
    public void AddForceAtPosition(Vector3 force, Vector3 position, ForceMode mode = ForceMode.Force)
    {
        if (isKinematic || !CheckFinite(force) || !CheckFinite(position)) return;
        if (EnsureSolverBody() is not { } body) return;
        body.AddForce(force, mode);

        // For modes that ignore the mass, the torque is that of a force with the same effect on the velocity.
        var ignoresMass = mode is ForceMode.Acceleration or ForceMode.VelocityChange;
        var torqueForce = ignoresMass ? force * Mass : force;
        Vector3 massCenter = body.Position;
        var actsOverStep = mode is ForceMode.Force or ForceMode.Acceleration;
        body.AddTorque(Vector3.Cross(position - massCenter, torqueForce), actsOverStep ? ForceMode.Force : ForceMode.Impulse);
    }

    public void AddTorque(Vector3 torque, ForceMode mode = ForceMode.Force)
    {
        if (!isKinematic && CheckFinite(torque)) EnsureSolverBody()?.AddTorque(torque, mode);
    }

    /// <summary>Moves a kinematic body there within the next step, so that it carries along what stands on it.</summary>
    public void MoveTo(Vector3 position, Quaternion rotation)
    {
        RestoreTruePose();
        Transform.SetPositionAndRotation(position, rotation);
        if (SolverBody != null) TakeOverWrittenPose();
    }

    /// <summary>The running colliders that belong to the body, triggers included.</summary>
    internal List<Collider> Colliders { get; } = [];

    /// <summary>The body in the solver; null while it is kinematic, disabled or inactive.</summary>
    internal MovingBody? SolverBody { get; private set; }

    /// <summary>Whether a joint ties the body to another one.</summary>
    internal bool IsJointed { get; set; }

    /// <summary>Whether the body was moved so far in this step that it is drawn at its new position at once.</summary>
    internal bool HasJumped => pose is { Jumped: true };

    /// <summary>Whether the body waits to be rebuilt from its colliders.</summary>
    internal bool IsQueuedForBuild { get; set; }

    protected override void OnEnable()
    {
        pose = new DrawnPose(Transform);
        PhysicsScene.Add(this);
        MarkCollidersChanged();
    }

    protected override void OnDisable()
    {
        RestoreTruePose();
        LeaveSolver();
        PhysicsScene.Remove(this);
        pose = null;
        MarkCollidersChanged();
    }

    private void MarkCollidersChanged()
    {
        if (!IsAwake) return;
        foreach (var collider in GetComponentsInChildren<Collider>(includeInactive: true)) collider.MarkChanged();
        if (Running) PhysicsScene.QueueBuild(this);
    }

    /// <summary>Keeps the velocities, so that a body that is disabled while it moves continues when it is enabled again.</summary>
    private void LeaveSolver()
    {
        if (SolverBody == null) return;
        (velocity, angularVelocity) = (SolverBody.Velocity, SolverBody.AngularVelocity);
        PhysicsScene.Remove(SolverBody);
        SolverBody = null;
    }

    /// <summary>The solver's body, which is made now if necessary: code may push a body right after adding it.</summary>
    private MovingBody? EnsureSolverBody()
    {
        if (SolverBody == null && Running) PhysicsScene.Sync();
        return SolverBody;
    }

    /// <summary>Makes the solver's body, or adapts it to changed colliders.</summary>
    internal void Build(PhysicsWorld world)
    {
        IsQueuedForBuild = false;
        if (!Running || isKinematic) return;

        var isNew = SolverBody == null;
        SolverBody = BodyBuilder.Build(world, this, settings, SolverBody);
        if (!isNew) return;
        world.Place(SolverBody, pose!.WorldPosition, pose.WorldRotation);
        SolverBody.Velocity = velocity;
        SolverBody.AngularVelocity = angularVelocity;
    }

    /// <summary>
    /// Takes over a pose that other code has written. A body moved by forces jumps there at once; a kinematic one travels there
    /// during the next step and carries things along.
    /// </summary>
    internal void TakeOverWrittenPose()
    {
        var wasWritten = pose!.TakeOverWrittenPose();
        if (wasWritten && SolverBody != null) PlaceSolverBody();
    }

    /// <summary>Puts the true pose back into the transform, because physics code must not see or change the interpolated one.</summary>
    internal void RestoreTruePose()
    {
        if (pose == null) return;

        // What physics code writes to a kinematic body is left to the next BeginStep, which makes the body travel there.
        var waitsForBeginStep = SolverBody == null && Clock.InPhysicsStep;
        if (!waitsForBeginStep) TakeOverWrittenPose();
        pose.ShowTrue();
    }

    /// <summary>Tells the solver where other code has moved the object since the last step.</summary>
    internal void BeginStep()
    {
        if (SolverBody == null)
        {
            pose!.DrawFromHere();
            pose.MoveToWrittenPose(PhysicsScene.MaxGlide);
            return;
        }

        var wasWritten = pose!.TakeOverWrittenPose();
        if (wasWritten) PlaceSolverBody();
        else if (Transform.Parent is not null) passenger.BeginStep(this, pose);
        pose.DrawFromHere();
    }

    /// <summary>Moves the solver's body to where the transform and its parents place the object.</summary>
    internal void PlaceSolverBody() => PhysicsScene.Place(SolverBody!, pose!.WorldPosition, pose.WorldRotation);

    /// <summary>
    /// If the solver's position is no longer finite, the object stays where it last was. A marble starts again from there, without speed.
    /// </summary>
    internal void EndStep()
    {
        if (SolverBody == null) return;
        passenger.EndStep(this);
        if (CheckFinite(SolverBody.Origin, nameof(Position)))
        {
            pose!.MoveTo(SolverBody.Origin, SolverBody.Orientation);
            if (passenger.HasJumpingParent(this)) pose.DrawFromHere();
            return;
        }

        // Making the body kinematic takes it out of the solver and clears its velocities.
        var isMarble = SolverBody is Ball;
        IsKinematic = true;
        if (isMarble) IsKinematic = false;
    }

    internal void Show(float blend)
    {
        TakeOverWrittenPose();
        pose!.Show(Interpolation, blend);
    }

    /// <summary>Returns the value, or logs an error and returns the fallback if the value isn't finite.</summary>
    private float FiniteOr(float value, float fallback, [CallerMemberName] string name = "")
    {
        if (float.IsFinite(value)) return value;
        EngineLog.Error($"was given a {name} that is not finite.", this);
        return fallback;
    }

    /// <summary>Logs an error if the value isn't finite.</summary>
    private bool CheckFinite(Vector3 value, [CallerMemberName] string name = "")
    {
        if (value.IsFinite) return true;
        EngineLog.Error($"{name} was given a value that is not finite.", this);
        return false;
    }
}
