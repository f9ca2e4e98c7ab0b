using System.Numerics;
using Bounds = Rollendra.Engine.Maths.Bounds;
using Quaternion = Rollendra.Engine.Maths.Quaternion;
using Vector3 = Rollendra.Engine.Maths.Vector3;

namespace Rollendra.Engine.Scene;

/// <summary>Position, rotation and scale of a scene object, relative to its parent.</summary>
public class Transform : Component
{
    private readonly List<Transform> children = [];
    private Vector3 localPosition;
    private Quaternion localRotation = Quaternion.Identity;
    private Vector3 localScale = Vector3.One;

    /// <summary>The last value of <see cref="LocalEulerAngles"/> that was set. The rotation may have changed since then.</summary>
    private Vector3 givenAngles;
    private Matrix4x4 toWorld = Matrix4x4.Identity;
    private Quaternion worldRotation = Quaternion.Identity;
    private bool isFlat;
    private bool stale;
    private int cachedIndex;

    public Transform? Parent { get; private set; }

    /// <summary>
    /// Incremented when the pose or scale in the world changes after it has been read. Code that caches the pose compares this number.
    /// </summary>
    public int Version { get; private set; }

    /// <summary>
    /// Raised when <see cref="Version"/> changes. It is only raised again after a handler or other code has read the pose.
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
            LocalPositionChanged();
        }
    }

    /// <summary>Called when the local position was set. A <see cref="Ui.RectTransform"/> then recalculates its anchored position.</summary>
    private protected virtual void LocalPositionChanged() { }

    /// <summary>Called when the object has got another parent, or none.</summary>
    private protected virtual void ParentChanged() { }

    /// <summary>Called when the pose or scale in the world changes after it has been read.</summary>
    private protected virtual void WorldPoseChanged() { }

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

            // Compare again after normalising. Code may set the same rotation in every frame, and a static scene behind a menu must not be
            // redrawn each time.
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
    /// The local rotation as Euler angles in degrees, from 0 to 360. Several angles can mean the same rotation, so this returns the last
    /// ones that were set if they still match. One of them can then be changed without affecting the others.
    /// </summary>
    public Vector3 LocalEulerAngles
    {
        get
        {
            var stillFit = Quaternion.Euler(givenAngles).IsSameRotation(localRotation);
            return stillFit ? Quaternion.Positive(givenAngles) : localRotation.EulerAngles;
        }
        set => SetLocalRotation(Quaternion.Euler(value), value);
    }

    /// <summary>
    /// Sets the rotation, and the angles that <see cref="LocalEulerAngles"/> returns for it. Angles that don't match the rotation are
    /// ignored.
    /// </summary>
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

            // LocalEulerAngles returns these angles if they match the local rotation. They do so if no parent is rotated.
            givenAngles = value;
        }
    }

    /// <summary>
    /// The scale in the world, along the object's axes. This is only approximate if a parent is rotated and scaled unevenly.
    /// </summary>
    public Vector3 LossyScale => Parent is null ? localScale : ScaleAlong(Rotation, ToWorld);

    public Vector3 Right => Rotation * Vector3.Right;
    public Vector3 Up => Rotation * Vector3.Up;
    public Vector3 Forward => Rotation * Vector3.Forward;

    /// <summary>Matrix from local space to world space, for row vectors.</summary>
    public Matrix4x4 ToWorld
    {
        get
        {
            Refresh();
            return toWorld;
        }
    }

    /// <summary>
    /// True if the object or a parent has a scale of 0 on any axis. The matrix doesn't show this reliably because of rounding errors.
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

    /// <summary>Converts a box from local space to an axis-aligned box in world space.</summary>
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

    /// <summary>
    /// Converts a point from world space to local space. Returns zero if the object is flat, because there is no inverse matrix then.
    /// </summary>
    public Vector3 InverseTransformPoint(Vector3 point) =>
        !IsFlat && Matrix4x4.Invert(ToWorld, out var toLocal) ? System.Numerics.Vector3.Transform(point, toLocal) : Vector3.Zero;

    /// <summary>Rotates a direction from local space to world space. Its length stays the same.</summary>
    public Vector3 TransformDirection(Vector3 direction) => Rotation * direction;

    public Vector3 InverseTransformDirection(Vector3 direction) => Rotation.Inverse * direction;

    /// <summary>Rotates and scales a vector from local space to world space. Unlike a point, it isn't translated.</summary>
    public Vector3 TransformVector(Vector3 vector) => System.Numerics.Vector3.TransformNormal(vector, ToWorld);

    public void SetPositionAndRotation(Vector3 position, Quaternion rotation)
    {
        Position = position;
        Rotation = rotation;
    }

    /// <summary>
    /// Copies the pose and scale that another object has in the world. This object must not have a parent. The result is only approximate
    /// if the other object is skewed by its parents.
    /// </summary>
    public void CopyWorldPose(Transform other)
    {
        new WorldAppearance(other).ApplyTo(this);

        // The parents of the other object may skew it. Use the rotation that comes closest to the skewed shape.
        var signs = System.Numerics.Vector3.CopySign(Vector3.One, localScale);
        if (!other.IsFlat) LocalRotation = WorldAppearance.NearestRotation(Matrix4x4.CreateScale(signs) * other.ToWorld);
    }

    public void LookAt(Vector3 point, Vector3 up) => Rotation = Quaternion.LookRotation(point - Position, up);

    public void LookAt(Vector3 point) => LookAt(point, Vector3.Up);

    public void Translate(Vector3 offset) => Position += offset;

    /// <summary>Rotates the object about an axis through a point in world space.</summary>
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

    /// <summary>
    /// Returns the index of a child. Children cache their indices. If one is outdated, those of all children are updated together, so that
    /// thousands of them can be sorted quickly.
    /// </summary>
    private int IndexOf(Transform child)
    {
        var isOutdated = child.cachedIndex >= children.Count || !ReferenceEquals(children[child.cachedIndex], child);
        if (isOutdated)
            for (var i = 0; i < children.Count; i++) children[i].cachedIndex = i;
        return child.cachedIndex;
    }

    public bool IsChildOf(Transform other)
    {
        for (var current = this; current is not null; current = current.Parent)
            if (ReferenceEquals(current, other)) return true;
        return false;
    }

    /// <summary>Moves the object to another parent, or to the top of its scene.</summary>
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

    /// <summary>Removes the object from its parent or scene.</summary>
    internal void Leave()
    {
        if (Parent is null)
        {
            SceneObject.Scene.RemoveRoot(SceneObject);
            return;
        }

        var oldParent = Parent;

        // Search from the end, because levels are destroyed in this order.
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

    /// <summary>Marks the world pose of this object and all its children as outdated.</summary>
    private void SetStale()
    {
        // The children of an outdated transform are outdated too. Otherwise they would have updated it: reading a child's pose refreshes
        // its parents.
        if (stale) return;
        stale = true;
        Version++;
        WorldPoseChanged();
        Moved?.Invoke(this);
        foreach (var child in children) child.SetStale();
    }

    /// <summary>Updates the world pose if it is outdated.</summary>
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

    /// <summary>Logs an error and returns the old value. A value like NaN would affect all children.</summary>
    private T LogErrorAndKeep<T>(T last)
    {
        App.EngineLog.Error("was given a place, turn or scale that is not finite.", this);
        return last;
    }

    /// <summary>Returns how much a matrix scales along the x, y and z axes of an object with the given rotation.</summary>
    private static Vector3 ScaleAlong(Quaternion rotation, Matrix4x4 m) => new(
        Vector3.Dot(rotation * Vector3.Right, new Vector3(m.M11, m.M12, m.M13)),
        Vector3.Dot(rotation * Vector3.Up, new Vector3(m.M21, m.M22, m.M23)),
        Vector3.Dot(rotation * Vector3.Forward, new Vector3(m.M31, m.M32, m.M33)));
}
