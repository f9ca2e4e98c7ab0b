using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Makes a scene object solid, or, as a trigger, a volume that reports what is inside. Without a body it is ground.</summary>
public abstract class Collider : Component
{
    /// <summary>Half of the size that the solver's search tree can handle. Larger colliders are left out.</summary>
    private const float Largest = 1e7f;

    [Stored] private bool isTrigger;
    [Stored] private Surface surface = new();
    private bool noted;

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

    private protected Vector3 Finite(Vector3 value, Vector3 last) => value.IsFinite ? value : Refuse(last);

    private protected float Finite(float value, float last) => float.IsFinite(value) ? value : Refuse(last);

    private T Refuse<T>(T last)
    {
        EngineLog.Error("was given a size or place that is not finite.", this);
        return last;
    }

    /// <summary>The collider in the solver; null while the collider is disabled or inactive, has no size or is far too large.</summary>
    internal Solid? Solid { get; private set; }

    /// <summary>The running body to which the collider belonged at the last <see cref="Refresh"/>.</summary>
    internal Rigidbody? Holder { get; private set; }

    /// <summary>The form's position relative to the body's object, ignoring that object's scale.</summary>
    internal Vector3 PlaceOnBody { get; private set; }
    internal Quaternion TurnOnBody { get; private set; }

    /// <summary>Where the form's own origin lies in the world.</summary>
    private protected virtual Vector3 FormPosition => Transform.Position;

    /// <summary>Returns the same form as last time if nothing has changed, and null if the collider has no size.</summary>
    /// <param name="convex">Whether the form has to be convex, as for triggers and loose bodies.</param>
    private protected abstract Form? FindForm(in Stretch stretch, bool convex);

    /// <summary>
    /// Call this when the size or kind has changed, so that the solver takes over the change before the next step or cast.
    /// </summary>
    protected void OnShapeChanged() => Note();

    protected override void OnEnable()
    {
        Transform.Moved += OnMoved;
        Note();
    }

    protected override void OnDisable()
    {
        Transform.Moved -= OnMoved;
        Drop();
        Leave();
    }

    private void OnMoved(Transform moved) => Note();

    /// <summary>
    /// Marks the collider as changed. The solver is only told before the next step or cast, because levels move
    /// their colliders many times while they load.
    /// </summary>
    internal void Note()
    {
        if (noted || !Running) return;
        noted = true;
        PhysicsScene.Note(this);
    }

    /// <summary>Passes the collider's present pose and shape on to the solver.</summary>
    internal void Refresh(PhysicsWorld world)
    {
        noted = false;
        if (!Running) return;

        // Reading the pose also makes the transform report its next change.
        var (position, rotation) = (FormPosition, Transform.Rotation);
        Join(FindHolder());
        var loose = Holder is { IsKinematic: false };

        // Ground carries balls the way it visibly turns, which below a mirrored parent differs from its rotation.
        if (!loose) rotation = Stretch.TurnOf(Transform);
        var form = Bounds.extents.Length > Largest ? null : FindForm(Stretch.Of(Transform, rotation), isTrigger || loose);
        if (form == null)
        {
            Drop();
            return;
        }

        if (Solid != null && Solid.IsTrigger != isTrigger) Drop();
        if (loose) RefreshPart(world, form, position, rotation);
        else RefreshGround(world, form, position, rotation);
    }

    private Rigidbody? FindHolder()
    {
        for (var at = Transform; at is not null; at = at.Parent)
            if (at.SceneObject.GetComponent<Rigidbody>() is { Running: true } body) return body;
        return null;
    }

    private void Join(Rigidbody? holder)
    {
        if (ReferenceEquals(holder, Holder)) return;
        Leave();
        Holder = holder;
        holder?.Colliders.Add(this);
    }

    private void Leave()
    {
        Holder?.Colliders.Remove(this);
        Holder = null;
    }

    private void RefreshGround(PhysicsWorld world, Form form, Vector3 position, Quaternion rotation)
    {
        if (Solid == null)
        {
            Solid = world.Add(this, form, isTrigger, position, rotation);
        }
        else
        {
            if (Solid.Form != form) world.Reshape(Solid, form);
            if (!position.Equals(Solid.Position) || !rotation.Equals(Solid.Orientation)) world.Move(Solid, position, rotation);
        }

        world.Describe(Solid, Holder);
    }

    private void RefreshPart(PhysicsWorld world, Form form, Vector3 position, Quaternion rotation)
    {
        var body = Holder!.Transform;
        var turnBack = body.Rotation.Inverse;
        var place = turnBack * (position - body.Position);
        var turn = turnBack * rotation;
        if (Solid?.Body != null && Solid.Form == form && (place - PlaceOnBody).LengthSquared < 1e-8f && turn == TurnOnBody) return;

        (PlaceOnBody, TurnOnBody) = (place, turn);
        if (Solid == null) Solid = world.Add(this, form, isTrigger, position, rotation);
        else if (Solid.Form != form) world.Reshape(Solid, form);
        PhysicsScene.Note(Holder);
    }

    /// <summary>Takes the collider out of the solver.</summary>
    private void Drop()
    {
        if (Solid == null) return;
        PhysicsScene.Remove(Solid);
        Solid = null;
        if (Holder is { IsKinematic: false }) PhysicsScene.Note(Holder);
    }
}
