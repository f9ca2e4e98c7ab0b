using System.Runtime.CompilerServices;
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>How a body is drawn between two physics steps. Levels store the names.</summary>
public enum BodyInterpolation { None, Interpolate, Extrapolate }

/// <summary>Has no effect, because the solver prevents tunnelling for all bodies. Only exists because levels store the value.</summary>
public enum CollisionDetectionMode { Discrete, Continuous, ContinuousDynamic, ContinuousSpeculative }

/// <summary>
/// Lets forces and collisions move an object. With a single sphere collider, it is a marble, which rolls smoothly over the seams between
/// blocks. There is no global gravity: objects that should fall need a <see cref="ConstantForce"/>.
/// </summary>
public sealed class Rigidbody : Component
{
    private const float MinMass = 0.001f;

    [Stored] private BodySettings settings = new();
    [Stored] private bool isKinematic;
    [Stored] private bool detectCollisions = true;

    /// <summary>Makes the body follow its parent object, if it has one.</summary>
    private readonly Passenger passenger = new();
    private DrawnPose? pose;

    /// <summary>The velocities while there is no <see cref="SolverBody"/>.</summary>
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

    /// <summary>In radians per second. Infinity means no limit.</summary>
    public float MaxAngularVelocity
    {
        get => settings.MaxSpin;
        set => settings.MaxSpin = float.IsPositiveInfinity(value) ? value : MathF.Max(0, FiniteOr(value, settings.MaxSpin));
    }

    /// <summary>
    /// Force that slows down a marble on level ground, as a fraction of its weight. It also keeps marbles in place on platforms that start
    /// to move.
    /// </summary>
    public float RollingFriction
    {
        get => settings.RollingFriction;
        set => settings.RollingFriction = MathF.Max(0, FiniteOr(value, settings.RollingFriction));
    }

    /// <summary>If set on a kinematic body, takes effect when the body is no longer kinematic.</summary>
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

    /// <summary>Kinematic bodies are only moved by code, not by forces or collisions. They still carry and push other bodies.</summary>
    public bool IsKinematic
    {
        get => isKinematic;
        set
        {
            if (isKinematic == value) return;
            isKinematic = value;
            if (value)
            {
                RemoveFromSolver();
                velocity = angularVelocity = Vector3.Zero;
            }

            MarkCollidersChanged();
        }
    }

    /// <summary>If false, the body has neither collisions nor trigger overlaps. Casts still find it.</summary>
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

    /// <summary>The simulated position after the last step. The transform may have an interpolated one.</summary>
    public Vector3 Position
    {
        get
        {
            if (UsesTransformPose) return Transform.Position;
            SyncFromTransform();
            return SolverBody?.Origin ?? pose!.WorldPosition;
        }
        set
        {
            RestoreSimulatedPose();
            Transform.Position = value;
            if (SolverBody != null) SyncFromTransform();
        }
    }

    public Quaternion Rotation
    {
        get
        {
            if (UsesTransformPose) return Transform.Rotation;
            SyncFromTransform();
            return SolverBody?.Orientation ?? pose!.WorldRotation;
        }
        set
        {
            RestoreSimulatedPose();
            Transform.Rotation = value;
            if (SolverBody != null) SyncFromTransform();
        }
    }

    /// <summary>
    /// Whether <see cref="Position"/> and <see cref="Rotation"/> come from the transform. If a physics callback has moved a kinematic body,
    /// only the transform has the new pose until <see cref="BeginStep"/>.
    /// </summary>
    private bool UsesTransformPose => pose == null || (isKinematic && Clock.InPhysicsStep);

    public void AddForce(Vector3 force, ForceMode mode = ForceMode.Force)
    {
        if (!isKinematic && CheckFinite(force)) EnsureSolverBody()?.AddForce(force, mode);
    }

    /// <summary>Applies a force at a position in world space, including the torque that results from it.</summary>
    public void AddForceAtPosition(Vector3 force, Vector3 position, ForceMode mode = ForceMode.Force)
    {
        if (isKinematic || !CheckFinite(force) || !CheckFinite(position)) return;
        if (EnsureSolverBody() is not { } body) return;
        body.AddForce(force, mode);

        // Convert an acceleration or velocity change to a force or impulse. AddTorque divides by the inertia, which includes the mass.
        var ignoresMass = mode is ForceMode.Acceleration or ForceMode.VelocityChange;
        var massDependentForce = ignoresMass ? force * Mass : force;
        Vector3 massCenter = body.Position;
        var torque = Vector3.Cross(position - massCenter, massDependentForce);
        var actsDuringStep = mode is ForceMode.Force or ForceMode.Acceleration;
        body.AddTorque(torque, actsDuringStep ? ForceMode.Force : ForceMode.Impulse);
    }

    public void AddTorque(Vector3 torque, ForceMode mode = ForceMode.Force)
    {
        if (!isKinematic && CheckFinite(torque)) EnsureSolverBody()?.AddTorque(torque, mode);
    }

    /// <summary>Moves a kinematic body during the next step, so that it carries and pushes other bodies.</summary>
    public void MoveTo(Vector3 position, Quaternion rotation)
    {
        RestoreSimulatedPose();
        Transform.SetPositionAndRotation(position, rotation);
        if (SolverBody != null) SyncFromTransform();
    }

    /// <summary>The active and enabled colliders that belong to the body, including triggers.</summary>
    internal List<Collider> Colliders { get; } = [];

    /// <summary>Represents the body in the solver. Null while it is kinematic, disabled or inactive.</summary>
    internal MovingBody? SolverBody { get; private set; }

    /// <summary>Whether a joint connects the body to another one.</summary>
    internal bool IsJointed { get; set; }

    /// <summary>Whether the body is kinematic and game code has moved it too far for interpolation in this step.</summary>
    internal bool HasTeleported => pose is { HasTeleported: true };

    /// <summary>Whether <see cref="PhysicsScene"/> will call <see cref="Build"/> before the next step or cast.</summary>
    internal bool IsQueuedForBuild { get; set; }

    protected override void OnEnable()
    {
        pose = new DrawnPose(Transform);
        PhysicsScene.Add(this);
        MarkCollidersChanged();
    }

    protected override void OnDisable()
    {
        RestoreSimulatedPose();
        RemoveFromSolver();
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

    private void RemoveFromSolver()
    {
        if (SolverBody == null) return;

        // Keep the velocities for the case that the body is enabled again.
        (velocity, angularVelocity) = (SolverBody.Velocity, SolverBody.AngularVelocity);
        PhysicsScene.Remove(SolverBody);
        SolverBody = null;
    }

    /// <summary>
    /// Returns the solver's body, or null if the rigidbody is disabled. Creates a missing one now, because code may add a force right after
    /// adding the rigidbody.
    /// </summary>
    private MovingBody? EnsureSolverBody()
    {
        if (SolverBody == null && Running) PhysicsScene.Sync();
        return SolverBody;
    }

    /// <summary>Creates the solver's body, or updates it after its colliders have changed.</summary>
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

    /// <summary>If game code has moved the transform, teleports a dynamic body there. A kinematic one follows in the next step.</summary>
    internal void SyncFromTransform()
    {
        var wasMoved = pose!.SyncFromTransform();
        if (wasMoved && SolverBody != null) PlaceSolverBody();
    }

    /// <summary>Replaces the interpolated pose in the transform by the simulated one, which code in physics steps has to see.</summary>
    internal void RestoreSimulatedPose()
    {
        if (pose == null) return;

        // If a physics callback has moved a kinematic body, leave the new pose in the transform. The next BeginStep interpolates the
        // movement, but SyncFromTransform would turn it into a teleport.
        var isKinematicInStep = SolverBody == null && Clock.InPhysicsStep;
        if (!isKinematicInStep) SyncFromTransform();
        pose.RestoreSimulatedPose();
    }

    /// <summary>Takes over the pose that game code or a parent has given the transform since the last step.</summary>
    internal void BeginStep()
    {
        var isKinematicBody = SolverBody == null;
        if (isKinematicBody)
        {
            // Interpolate from the old pose to the one in the transform.
            pose!.ResetInterpolation();
            pose.MoveToTransformPose(PhysicsScene.MaxInterpolatedDistance);
            return;
        }

        var wasMoved = pose!.SyncFromTransform();
        if (wasMoved) PlaceSolverBody();
        else if (Transform.Parent is not null) passenger.BeginStep(this, pose);

        // Interpolate from here to the pose that the solver will compute.
        pose.ResetInterpolation();
    }

    /// <summary>Teleports the solver's body to the pose of the scene object.</summary>
    internal void PlaceSolverBody() => PhysicsScene.Place(SolverBody!, pose!.WorldPosition, pose.WorldRotation);

    /// <summary>Moves the scene object to the pose that the solver has computed.</summary>
    internal void EndStep()
    {
        if (SolverBody == null) return;
        passenger.EndStep(this);
        if (!CheckFinite(SolverBody.Origin, nameof(Position)))
        {
            StopAfterSolverFailure();
            return;
        }

        pose!.MoveTo(SolverBody.Origin, SolverBody.Orientation);
        if (passenger.HasTeleportedParent(this)) pose.ResetInterpolation();
    }

    /// <summary>Leaves the object where it was before the step. Marbles stay dynamic, so that the race can go on.</summary>
    private void StopAfterSolverFailure()
    {
        // Making the body kinematic removes it from the solver and clears its velocities.
        var isMarble = SolverBody is Ball;
        IsKinematic = true;
        if (isMarble) IsKinematic = false;
    }

    internal void Show(float blend)
    {
        SyncFromTransform();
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
