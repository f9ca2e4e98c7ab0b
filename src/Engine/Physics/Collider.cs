using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Makes a scene object solid, or a trigger that reports overlaps. Without a <see cref="Rigidbody"/>, it is static.</summary>
public abstract class Collider : Component
{
    /// <summary>Larger colliders are ignored, because the solver's search tree can't handle them.</summary>
    private const float MaxExtent = 1e7f;

    /// <summary>Square of the distance below which a collider hasn't moved on its body. Smaller differences are rounding errors.</summary>
    private const float MinMovementSquared = 1e-8f;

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

    /// <summary>Friction and bounce. Not shared with other colliders. Changes take effect in the next step.</summary>
    public Surface Surface
    {
        get => surface;
        set => surface = value ?? new Surface();
    }

    /// <summary>The nearest rigidbody on this object or a parent.</summary>
    public Rigidbody? Body => GetComponentInParent<Rigidbody>();

    /// <summary>The axis-aligned bounding box in world space. Always up to date.</summary>
    public abstract Bounds Bounds { get; }

    private protected Vector3 FiniteOr(Vector3 value, Vector3 fallback) => value.IsFinite ? value : LogAndReturn(fallback);

    private protected float FiniteOr(float value, float fallback) => float.IsFinite(value) ? value : LogAndReturn(fallback);

    private T LogAndReturn<T>(T fallback)
    {
        EngineLog.Error("was given a size or place that is not finite.", this);
        return fallback;
    }

    /// <summary>Represents the collider in the solver. Null while it is disabled or inactive, has no size or is too large.</summary>
    internal Solid? Solid { get; private set; }

    /// <summary>The active and enabled rigidbody that the collider belonged to at the last <see cref="Refresh"/>.</summary>
    internal Rigidbody? RunningBody { get; private set; }

    /// <summary>Position of the shape relative to the body's object, ignoring that object's scale.</summary>
    internal Vector3 PositionOnBody { get; private set; }
    internal Quaternion RotationOnBody { get; private set; }

    /// <summary>Position of the shape's origin in world space.</summary>
    private protected virtual Vector3 ShapePosition => Transform.Position;

    /// <summary>Returns the current shape: the same object as before if nothing has changed, or null if the collider has no size.</summary>
    /// <param name="mustBeConvex">Set for triggers and dynamic bodies, which don't support triangle meshes.</param>
    private protected abstract CollisionShape? UpdateShape(in Stretch stretch, bool mustBeConvex);

    /// <summary>Has to be called when a property that affects the shape has changed.</summary>
    protected void OnShapeChanged() => MarkChanged();

    protected override void OnEnable()
    {
        Transform.Moved += OnMoved;
        MarkChanged();
    }

    protected override void OnDisable()
    {
        Transform.Moved -= OnMoved;
        RemoveFromSolver();
        DetachFromBody();
    }

    private void OnMoved(Transform moved) => MarkChanged();

    /// <summary>Queues a <see cref="Refresh"/> for the next step or cast. Levels move their colliders many times while they load.</summary>
    internal void MarkChanged()
    {
        if (isQueued || !Running) return;
        isQueued = true;
        PhysicsScene.QueueRefresh(this);
    }

    /// <summary>Updates the solver with the current pose and shape of the collider.</summary>
    internal void Refresh(PhysicsWorld world)
    {
        isQueued = false;
        if (!Running) return;

        // Reading the pose also re-arms Transform.Moved. Otherwise, the collider would miss the next movement.
        var (position, rotation) = (ShapePosition, Transform.Rotation);
        AttachToBody(FindRunningBody());
        var isDynamic = RunningBody is { IsKinematic: false };

        // Ground has to carry balls in the direction in which it visibly rotates. If a parent is mirrored, that isn't Transform.Rotation.
        if (!isDynamic) rotation = Stretch.VisibleRotationOf(Transform);
        var isTooLarge = Bounds.extents.Length > MaxExtent;
        var mustBeConvex = isTrigger || isDynamic;
        var shape = isTooLarge ? null : UpdateShape(Stretch.Of(Transform, rotation), mustBeConvex);
        if (shape == null)
        {
            RemoveFromSolver();
            return;
        }

        if (Solid != null && Solid.IsTrigger != isTrigger) RemoveFromSolver();
        if (isDynamic) RefreshPart(world, shape, position, rotation);
        else RefreshGround(world, shape, position, rotation);
    }

    private Rigidbody? FindRunningBody()
    {
        for (var ancestor = Transform; ancestor is not null; ancestor = ancestor.Parent)
            if (ancestor.SceneObject.GetComponent<Rigidbody>() is { Running: true } body) return body;
        return null;
    }

    private void AttachToBody(Rigidbody? body)
    {
        if (ReferenceEquals(body, RunningBody)) return;
        DetachFromBody();
        RunningBody = body;
        body?.Colliders.Add(this);
    }

    private void DetachFromBody()
    {
        RunningBody?.Colliders.Remove(this);
        RunningBody = null;
    }

    /// <summary>Updates a static or kinematic collider.</summary>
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

    /// <summary>Updates a collider on a dynamic body. If it has changed, queues the body to be rebuilt.</summary>
    private void RefreshPart(PhysicsWorld world, CollisionShape shape, Vector3 position, Quaternion rotation)
    {
        var bodyTransform = RunningBody!.Transform;
        var toBody = bodyTransform.Rotation.Inverse;
        var positionOnBody = toBody * (position - bodyTransform.Position);
        var rotationOnBody = toBody * rotation;
        var hasMoved = (positionOnBody - PositionOnBody).LengthSquared >= MinMovementSquared || rotationOnBody != RotationOnBody;
        if (Solid?.Body != null && Solid.Shape == shape && !hasMoved) return;

        (PositionOnBody, RotationOnBody) = (positionOnBody, rotationOnBody);
        if (Solid == null) Solid = world.Add(this, shape, isTrigger, position, rotation);
        else if (Solid.Shape != shape) world.Reshape(Solid, shape);
        PhysicsScene.QueueBuild(RunningBody);
    }

    private void RemoveFromSolver()
    {
        if (Solid == null) return;
        PhysicsScene.Remove(Solid);
        Solid = null;
        if (RunningBody is { IsKinematic: false }) PhysicsScene.QueueBuild(RunningBody);
    }
}
