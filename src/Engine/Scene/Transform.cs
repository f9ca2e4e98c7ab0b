using System.Numerics;
using Bounds = Rollendra.Engine.Maths.Bounds;
using Quaternion = Rollendra.Engine.Maths.Quaternion;
using Vector3 = Rollendra.Engine.Maths.Vector3;

namespace Rollendra.Engine.Scene;

/// <summary>Where a scene object stands, how it is turned and how large it is, relative to its parent.</summary>
public class Transform : Component
{
    private readonly List<Transform> children = [];
    private Vector3 localPosition;
    private Quaternion localRotation = Quaternion.Identity;
    private Vector3 localScale = Vector3.One;

    /// <summary>What <see cref="LocalEulerAngles"/> was set to last, whatever has turned the object since.</summary>
    private Vector3 givenAngles;
    private Matrix4x4 toWorld = Matrix4x4.Identity;
    private Quaternion worldRotation = Quaternion.Identity;
    private bool isFlat;
    private bool stale;
    private int lastIndex;

    public Transform? Parent { get; private set; }

    /// <summary>
    /// Grows when the world pose or scale changes after it has been read. Code that keeps a copy of the pose compares this number.
    /// </summary>
    public int Version { get; private set; }

    /// <summary>
    /// Raised when <see cref="Version"/> grows, for engine parts that keep copies of many poses. They must read the pose
    /// each time, or the event isn't raised again.
    /// </summary>
    internal event Action<Transform>? Moved;

    public int ChildCount => children.Count;

    public Transform GetChild(int index) => children[index];

    public Vector3 LocalPosition
    {
        get => localPosition;
        set
        {
            if (localPosition.Equals(value)) return;
            localPosition = value.IsFinite ? value : LogErrorAndKeep(localPosition);
            SetStale();
            WasPlaced();
        }
    }

    /// <summary>Called when the local position was set. A <see cref="Ui.RectTransform"/> then recalculates its anchored position.</summary>
    private protected virtual void WasPlaced() { }

    /// <summary>The object has another parent, or none.</summary>
    private protected virtual void ParentChanged() { }

    /// <summary>Called when the pose or scale in the world changes after it has been read.</summary>
    private protected virtual void WentStale() { }

    /// <summary>Called when a child was added, removed or moved to another index.</summary>
    private protected virtual void ChildOrderChanged() { }

    /// <summary>Called when the object has become active or inactive, by itself or with its parents.</summary>
    internal virtual void ActiveChanged() { }

    public Quaternion LocalRotation
    {
        get => localRotation;
        set
        {
            if (localRotation.Equals(value)) return;

            // Compared again once normalized: code may set the same rotation in every frame, and if that counted as a change, a still scene
            // behind a menu would be drawn anew each time.
            var rotation = value.IsFinite ? value.Normalized : LogErrorAndKeep(localRotation);
            if (localRotation.Equals(rotation)) return;
            localRotation = rotation;
            SetStale();
        }
    }

    public Vector3 LocalScale
    {
        get => localScale;
        set
        {
            if (localScale.Equals(value)) return;
            localScale = value.IsFinite ? value : LogErrorAndKeep(localScale);
            SetStale();
        }
    }

    /// <summary>
    /// The rotation relative to the parent as Euler angles in degrees, each from 0 to 360. Since different angles can
    /// mean the same rotation, this returns the angles that were set last as long as they still fit. So one of them can
    /// be changed without affecting the others.
    /// </summary>
    public Vector3 LocalEulerAngles
    {
        get
        {
            var stillFit = Quaternion.Euler(givenAngles).IsSameTurn(localRotation);
            return stillFit ? Quaternion.Positive(givenAngles) : localRotation.EulerAngles;
        }
        set => SetLocalRotation(Quaternion.Euler(value), value);
    }

    /// <summary>Sets the rotation and the Euler angles that authors see for it. Angles that mean another rotation are ignored.</summary>
    public void SetLocalRotation(Quaternion rotation, Vector3 angles)
    {
        LocalRotation = rotation;
        givenAngles = angles;
    }

    public Vector3 Position
    {
        get => ToWorld.Translation;
        set => LocalPosition = Parent is null ? value : Parent.InverseTransformPoint(value);
    }

    public Quaternion Rotation
    {
        get
        {
            Refresh();
            return worldRotation;
        }
        set => LocalRotation = Parent is null ? value : Parent.Rotation.Inverse * value;
    }

    public Vector3 EulerAngles
    {
        get => Rotation.EulerAngles;
        set
        {
            Rotation = Quaternion.Euler(value);

            // These angles are only used if they fit the local rotation, which they do if no parent is rotated.
            givenAngles = value;
        }
    }

    /// <summary>The scale in the world along the object's own axes. Only approximate if a parent is rotated and unevenly scaled.</summary>
    public Vector3 LossyScale => Parent is null ? localScale : ScaleAlong(Rotation, ToWorld);

    public Vector3 Right => Rotation * Vector3.Right;
    public Vector3 Up => Rotation * Vector3.Up;
    public Vector3 Forward => Rotation * Vector3.Forward;

    /// <summary>Takes row vectors from the object's own space into the world.</summary>
    public Matrix4x4 ToWorld
    {
        get
        {
            Refresh();
            return toWorld;
        }
    }

    /// <summary>
    /// Whether the object or a parent has a scale of 0 along an axis. The matrix can't tell, because
    /// rounding leaves a rotated object some thickness.
    /// </summary>
    private bool IsFlat
    {
        get
        {
            Refresh();
            return isFlat;
        }
    }

    public Vector3 TransformPoint(Vector3 point) => System.Numerics.Vector3.Transform(point, ToWorld);

    /// <summary>The axis-aligned box in the world that contains a box of the object's local space.</summary>
    internal Bounds BoundsInWorld(Bounds localBox)
    {
        var halfSize = localBox.extents;
        var world = ToWorld;
        var extents = new Vector3(
            MathF.Abs(world.M11) * halfSize.x + MathF.Abs(world.M21) * halfSize.y + MathF.Abs(world.M31) * halfSize.z,
            MathF.Abs(world.M12) * halfSize.x + MathF.Abs(world.M22) * halfSize.y + MathF.Abs(world.M32) * halfSize.z,
            MathF.Abs(world.M13) * halfSize.x + MathF.Abs(world.M23) * halfSize.y + MathF.Abs(world.M33) * halfSize.z);
        return new Bounds(TransformPoint(localBox.center), extents * 2);
    }

    /// <summary>Returns the local origin if the object is flat, because there is no inverse then.</summary>
    public Vector3 InverseTransformPoint(Vector3 point) =>
        !IsFlat && Matrix4x4.Invert(ToWorld, out var toLocal) ? System.Numerics.Vector3.Transform(point, toLocal) : Vector3.Zero;

    /// <summary>Rotates a direction from local space into the world; its length stays.</summary>
    public Vector3 TransformDirection(Vector3 direction) => Rotation * direction;

    public Vector3 InverseTransformDirection(Vector3 direction) => Rotation.Inverse * direction;

    /// <summary>Rotates and scales a vector from local space into the world. Unlike a point, it isn't moved.</summary>
    public Vector3 TransformVector(Vector3 vector) => System.Numerics.Vector3.TransformNormal(vector, ToWorld);

    public void SetPositionAndRotation(Vector3 position, Quaternion rotation)
    {
        Position = position;
        Rotation = rotation;
    }

    /// <summary>
    /// For an object without a parent: takes the pose and scale that the other one has in the world, or
    /// nearly so if that one's parents skew it.
    /// </summary>
    public void CopyWorldPose(Transform other)
    {
        new WorldAppearance(other).ApplyTo(this);

        // If the other object is skewed, another rotation than its own comes nearest to its look.
        var signs = System.Numerics.Vector3.CopySign(Vector3.One, localScale);
        if (!other.IsFlat) LocalRotation = WorldAppearance.NearestRotation(Matrix4x4.CreateScale(signs) * other.ToWorld);
    }

    public void LookAt(Vector3 point, Vector3 up) => Rotation = Quaternion.LookRotation(point - Position, up);

    public void LookAt(Vector3 point) => LookAt(point, Vector3.Up);

    public void Translate(Vector3 offset) => Position += offset;

    /// <summary>Turns about an axis of the world that runs through a point.</summary>
    public void RotateAround(Vector3 point, Vector3 axis, float degrees)
    {
        var rotation = Quaternion.AngleAxis(degrees, axis);
        SetPositionAndRotation(point + rotation * (Position - point), rotation * Rotation);
    }

    public int SiblingIndex
    {
        get => Parent is null ? SceneObject.Scene.IndexOf(SceneObject) : Parent.IndexOf(this);
        set
        {
            if (Parent is null)
            {
                SceneObject.Scene.MoveRoot(SceneObject, value);
                return;
            }

            Parent.children.Remove(this);
            Parent.children.Insert(Math.Clamp(value, 0, Parent.children.Count), this);
            Parent.TellChildrenChanged();
        }
    }

    /// <summary>If the child has moved, all children are numbered at once, so that thousands can be sorted quickly.</summary>
    private int IndexOf(Transform child)
    {
        var hasMoved = child.lastIndex >= children.Count || !ReferenceEquals(children[child.lastIndex], child);
        if (hasMoved)
            for (var i = 0; i < children.Count; i++) children[i].lastIndex = i;
        return child.lastIndex;
    }

    public bool IsChildOf(Transform other)
    {
        for (var current = this; current is not null; current = current.Parent)
            if (ReferenceEquals(current, other)) return true;
        return false;
    }

    /// <summary>Puts the object below another one, or at the top of its scene.</summary>
    /// <param name="keepWorld">Whether the object keeps its pose in the world; otherwise it keeps its pose relative to the parent.</param>
    public void SetParent(Transform? parent, bool keepWorld = true)
    {
        if (ReferenceEquals(parent, Parent) || !SceneObject.IsAlive) return;
        if (parent is not null && parent.IsChildOf(this))
            throw new ArgumentException($"[{Name}] can't be put below itself.", nameof(parent));

        WorldAppearance? before = keepWorld ? new WorldAppearance(this) : null;
        var scene = SceneObject.Scene;
        Leave();
        Parent = parent is null || !parent.IsAlive ? null : parent;
        if (Parent is null)
        {
            scene.AddRoot(SceneObject);
        }
        else
        {
            Parent.children.Add(this);
            SetScene(Parent.SceneObject.Scene);
        }

        SetStale();
        ParentChanged();
        before?.ApplyTo(this);
        SceneObject.RefreshActive();
        Parent?.TellChildrenChanged();
    }

    /// <summary>Takes the object out of its parent or scene without putting it anywhere.</summary>
    internal void Leave()
    {
        if (Parent is null)
        {
            SceneObject.Scene.RemoveRoot(SceneObject);
            return;
        }

        var oldParent = Parent;

        // Searched from the end, because a level that is torn down removes its blocks from there.
        var index = oldParent.children.Count - 1;
        while (!ReferenceEquals(oldParent.children[index], this)) index--;
        oldParent.children.RemoveAt(index);
        Parent = null;
        oldParent.TellChildrenChanged();
    }

    internal void DestroyChildren()
    {
        while (children.FindLast(static child => !child.SceneObject.IsBeingDestroyed) is { } child) DestroyNow(child.SceneObject);
    }

    internal void SetScene(LoadedScene scene)
    {
        SceneObject.Scene = scene;
        foreach (var child in children) child.SetScene(scene);
    }

    /// <summary>Notes that the pose in the world has changed, for this object and all below it.</summary>
    private void SetStale()
    {
        // Below a stale transform all are stale, since reading one of them refreshes its parents.
        if (stale) return;
        stale = true;
        Version++;
        WentStale();
        Moved?.Invoke(this);
        foreach (var child in children) child.SetStale();
    }

    /// <summary>Computes the pose in the world again if it has changed.</summary>
    private void Refresh()
    {
        if (!stale) return;
        stale = false;
        var local = Matrix4x4.CreateScale(localScale)
            * Matrix4x4.CreateFromQuaternion(localRotation)
            * Matrix4x4.CreateTranslation(localPosition);
        toWorld = Parent is null ? local : local * Parent.ToWorld;
        worldRotation = Parent is null ? localRotation : Parent.Rotation * localRotation;
        isFlat = localScale.x == 0 || localScale.y == 0 || localScale.z == 0 || Parent is { IsFlat: true };
    }

    private void TellChildrenChanged()
    {
        if (!SceneObject.IsAlive) return;
        ChildOrderChanged();
        for (var i = 0; i < SceneObject.Components.Count; i++)
        {
            var component = SceneObject.Components[i];
            if (component.Running && CallbackTable.Of(component).Has(Callbacks.ChildrenChanged)) component.CallChildrenChanged();
        }
    }

    /// <summary>A value that is not finite would spread to everything below; the last good one stays instead.</summary>
    private T LogErrorAndKeep<T>(T last)
    {
        App.EngineLog.Error("was given a place, turn or scale that is not finite.", this);
        return last;
    }

    /// <summary>How much a matrix scales each of the three axes of a rotation.</summary>
    private static Vector3 ScaleAlong(Quaternion rotation, Matrix4x4 m) => new(
        Vector3.Dot(rotation * Vector3.Right, new Vector3(m.M11, m.M12, m.M13)),
        Vector3.Dot(rotation * Vector3.Up, new Vector3(m.M21, m.M22, m.M23)),
        Vector3.Dot(rotation * Vector3.Forward, new Vector3(m.M31, m.M32, m.M33)));
}
