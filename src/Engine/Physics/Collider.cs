using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Makes a scene object solid, or, as a trigger, a volume that reports what is inside. Without a body it is ground.</summary>
public abstract class Collider : Component
{
    /// <summary>Half of the most that the solver's search can hold.</summary>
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

    /// <summary>Grip and bounce. Each collider has its own; changes count from the next step on.</summary>
    public Surface Surface
    {
        get => surface;
        set => surface = value ?? new Surface();
    }

    /// <summary>The nearest body on this object or above it.</summary>
    public Rigidbody? Body => GetComponentInParent<Rigidbody>();

    /// <summary>The box in the world that holds the collider, right at once after a move.</summary>
    public abstract Bounds Bounds { get; }

    private protected Vector3 Finite(Vector3 value, Vector3 last) => value.IsFinite ? value : Refuse(last);

    private protected float Finite(float value, float last) => float.IsFinite(value) ? value : Refuse(last);

    private T Refuse<T>(T last)
    {
        EngineLog.Error("was given a size or place that is not finite.", this);
        return last;
    }

    /// <summary>What the solver knows about the collider; none while it is off, has no size or one beyond all measure.</summary>
    internal Solid? Solid { get; private set; }

    /// <summary>The running body that it was last seen to belong to.</summary>
    internal Rigidbody? Holder { get; private set; }

    /// <summary>Where the form stands on its body, in the space of the body's object without its scale.</summary>
    internal Vector3 PlaceOnBody { get; private set; }
    internal Quaternion TurnOnBody { get; private set; }

    /// <summary>Where the form's own origin lies in the world.</summary>
    private protected virtual Vector3 FormPosition => Transform.Position;

    /// <summary>The same object as the last time as long as nothing has changed; none when the collider has no size.</summary>
    /// <param name="convex">Asks for a form without dents, for volumes and for things that tumble.</param>
    private protected abstract Form? FindForm(in Stretch stretch, bool convex);

    /// <summary>Size or kind changed: before the next step or cast the solver takes the collider anew.</summary>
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

    /// <summary>Levels move and change their colliders many times while they load, so the solver is only told of the end.</summary>
    internal void Note()
    {
        if (noted || !Running) return;
        noted = true;
        PhysicsScene.Note(this);
    }

    /// <summary>Tells the solver where and what the collider is by now.</summary>
    internal void Refresh(PhysicsWorld world)
    {
        noted = false;
        if (!Running) return;

        // Reading the pose asks for news of the next move.
        var (position, rotation) = (FormPosition, Transform.Rotation);
        Join(FindHolder());
        var loose = Holder is { IsKinematic: false };

        // It carries balls the way it is seen to turn.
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
