using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Makes a scene object solid, or, as a trigger, a volume that reports what is inside. Without a body it is ground.</summary>
public abstract class Collider : Component
{
    /// <summary>Half of the size that the solver's search tree can handle. Larger colliders are left out.</summary>
    private const float MaxExtent = 1e7f;

    /// <summary>The square of how far a collider can seem to move on its body, only because of rounding.</summary>
    private const float RoundingSquared = 1e-8f;

    [Stored] private bool isTrigger;
    [Stored] private Surface surface = new();
    private bool isQueued;

    public bool IsTrigger
    {
        get => isTrigger;
        set
        {
            isTrigger = value;
            OnShapeChanged();
        }
    }

    /// <summary>Friction and bounce. Each collider has its own; changes take effect in the next step.</summary>
    public Surface Surface
    {
        get => surface;
        set => surface = value ?? new Surface();
    }

    /// <summary>The nearest body on this object or above it.</summary>
    public Rigidbody? Body => GetComponentInParent<Rigidbody>();

    /// <summary>The axis-aligned box that contains the collider in the world. It is up to date right after a move.</summary>
    public abstract Bounds Bounds { get; }

    private protected Vector3 FiniteOr(Vector3 value, Vector3 fallback) => value.IsFinite ? value : LogAndReturn(fallback);

    private protected float FiniteOr(float value, float fallback) => float.IsFinite(value) ? value : LogAndReturn(fallback);

    private T LogAndReturn<T>(T fallback)
    {
        EngineLog.Error("was given a size or place that is not finite.", this);
        return fallback;
    }

    /// <summary>The collider in the solver; null while the collider is disabled or inactive, has no size or is far too large.</summary>
    internal Solid? Solid { get; private set; }

    /// <summary>The running body to which the collider belonged at the last <see cref="Refresh"/>.</summary>
    internal Rigidbody? RunningBody { get; private set; }

    /// <summary>The shape's position relative to the body's object, ignoring that object's scale.</summary>
    internal Vector3 PositionOnBody { get; private set; }
    internal Quaternion RotationOnBody { get; private set; }

    /// <summary>Where the shape's own origin lies in the world.</summary>
    private protected virtual Vector3 ShapePosition => Transform.Position;

    /// <summary>Returns the same shape as last time if nothing has changed, and null if the collider has no size.</summary>
    /// <param name="mustBeConvex">Whether the shape has to be convex, as for triggers and loose bodies.</param>
    private protected abstract CollisionShape? UpdateShape(in Stretch stretch, bool mustBeConvex);

    /// <summary>
    /// Call this when the size or kind has changed, so that the solver takes over the change before the next step or cast.
    /// </summary>
    protected void OnShapeChanged() => MarkChanged();

    protected override void OnEnable()
    {
        Transform.Moved += OnMoved;
        MarkChanged();
    }

    protected override void OnDisable()
    {
        Transform.Moved -= OnMoved;
        LeaveSolver();
        LeaveBody();
    }

    private void OnMoved(Transform moved) => MarkChanged();

    /// <summary>
    /// Marks the collider as changed. The solver is only told before the next step or cast, because levels move
    /// their colliders many times while they load.
    /// </summary>
    internal void MarkChanged()
    {
        if (isQueued || !Running) return;
        isQueued = true;
        PhysicsScene.QueueRefresh(this);
    }

    /// <summary>Passes the collider's present pose and shape on to the solver.</summary>
    internal void Refresh(PhysicsWorld world)
    {
        isQueued = false;
        if (!Running) return;

        // Reading the pose also makes the transform report its next change.
        var (position, rotation) = (ShapePosition, Transform.Rotation);
        JoinBody(FindRunningBody());
        var isLoose = RunningBody is { IsKinematic: false };

        // Ground carries balls the way it visibly turns, which below a mirrored parent differs from its rotation.
        if (!isLoose) rotation = Stretch.VisibleRotationOf(Transform);
        var shape = Bounds.extents.Length > MaxExtent ? null : UpdateShape(Stretch.Of(Transform, rotation), isTrigger || isLoose);
        if (shape == null)
        {
            LeaveSolver();
            return;
        }

        if (Solid != null && Solid.IsTrigger != isTrigger) LeaveSolver();
        if (isLoose) RefreshPart(world, shape, position, rotation);
        else RefreshGround(world, shape, position, rotation);
    }

    private Rigidbody? FindRunningBody()
    {
        for (var ancestor = Transform; ancestor is not null; ancestor = ancestor.Parent)
            if (ancestor.SceneObject.GetComponent<Rigidbody>() is { Running: true } body) return body;
        return null;
    }

    private void JoinBody(Rigidbody? body)
    {
        if (ReferenceEquals(body, RunningBody)) return;
        LeaveBody();
        RunningBody = body;
        body?.Colliders.Add(this);
    }

    private void LeaveBody()
    {
        RunningBody?.Colliders.Remove(this);
        RunningBody = null;
    }

    /// <summary>For a collider that only its transform moves: ground, or a part of a kinematic body.</summary>
    private void RefreshGround(PhysicsWorld world, CollisionShape shape, Vector3 position, Quaternion rotation)
    {
        if (Solid == null)
        {
            Solid = world.Add(this, shape, isTrigger, position, rotation);
        }
        else
        {
            if (Solid.Shape != shape) world.Reshape(Solid, shape);
            if (!position.Equals(Solid.Position) || !rotation.Equals(Solid.Orientation)) world.Move(Solid, position, rotation);
        }

        world.SetRigidbody(Solid, RunningBody);
    }

    /// <summary>For a collider on a body that forces move. The body is rebuilt if the collider has changed.</summary>
    private void RefreshPart(PhysicsWorld world, CollisionShape shape, Vector3 position, Quaternion rotation)
    {
        var bodyTransform = RunningBody!.Transform;
        var toBody = bodyTransform.Rotation.Inverse;
        var positionOnBody = toBody * (position - bodyTransform.Position);
        var rotationOnBody = toBody * rotation;
        var hasMoved = (positionOnBody - PositionOnBody).LengthSquared >= RoundingSquared || rotationOnBody != RotationOnBody;
        if (Solid?.Body != null && Solid.Shape == shape && !hasMoved) return;

        (PositionOnBody, RotationOnBody) = (positionOnBody, rotationOnBody);
        if (Solid == null) Solid = world.Add(this, shape, isTrigger, position, rotation);
        else if (Solid.Shape != shape) world.Reshape(Solid, shape);
        PhysicsScene.QueueBuild(RunningBody);
    }

    /// <summary>Takes the collider out of the solver.</summary>
    private void LeaveSolver()
    {
        if (Solid == null) return;
        PhysicsScene.Remove(Solid);
        Solid = null;
        if (RunningBody is { IsKinematic: false }) PhysicsScene.QueueBuild(RunningBody);
    }
}
