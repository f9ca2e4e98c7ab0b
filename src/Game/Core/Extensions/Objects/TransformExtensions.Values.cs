namespace Rollendra.Game.Core;

public static partial class TransformExtensions
{
    public static void SetLocalX(this Transform transform, float x) => transform.LocalPosition = transform.LocalPosition.SetX(x);
    public static void SetLocalY(this Transform transform, float y) => transform.LocalPosition = transform.LocalPosition.SetY(y);
    public static void SetLocalZ(this Transform transform, float z) => transform.LocalPosition = transform.LocalPosition.SetZ(z);

    public static void SetLocalScaleX(this Transform transform, float x) => transform.LocalScale = transform.LocalScale.SetX(x);
    public static void SetLocalScaleY(this Transform transform, float y) => transform.LocalScale = transform.LocalScale.SetY(y);
    public static void SetLocalScaleZ(this Transform transform, float z) => transform.LocalScale = transform.LocalScale.SetZ(z);

    public static void SetX(this Transform transform, float x) => transform.Position = transform.Position.SetX(x);
    public static void SetY(this Transform transform, float y) => transform.Position = transform.Position.SetY(y);
    public static void SetZ(this Transform transform, float z) => transform.Position = transform.Position.SetZ(z);

    public static void AddX(this Transform transform, float x) => transform.Position += new Vector3(x, 0, 0);
    public static void AddY(this Transform transform, float y) => transform.Position += new Vector3(0, y, 0);
    public static void AddZ(this Transform transform, float z) => transform.Position += new Vector3(0, 0, z);

    public static void SetLocalRotationX(this Transform transform, float x) =>
        transform.LocalEulerAngles = transform.LocalEulerAngles.SetX(x);
    public static void SetLocalRotationY(this Transform transform, float y) =>
        transform.LocalEulerAngles = transform.LocalEulerAngles.SetY(y);
    public static void SetLocalRotationZ(this Transform transform, float z) =>
        transform.LocalEulerAngles = transform.LocalEulerAngles.SetZ(z);

    /// <summary>Resets the local position and rotation, and sets the local scale to 1.</summary>
    public static void Reset(this Transform t)
    {
        t.LocalPosition = Vector3.Zero;
        t.LocalRotation = Quaternion.Identity;
        t.LocalScale = Vector3.One;
    }

    /// <summary>Converts a point from the local space of this object to that of another one.</summary>
    public static Vector3 TransformPoint(this Transform t, Vector3 position, Transform dest) =>
        dest.InverseTransformPoint(t.TransformPoint(position));

    /// <summary>
    /// Returns the direction towards which a child of `parent` must be rotated to appear to face the given direction. The two differ if
    /// `parent` or one of its ancestors has a negative scale, which mirrors the child.
    /// </summary>
    public static Vector3 Unmirror(this Transform? parent, Vector3 direction)
    {
        if (parent is null) return direction;
        direction = parent.Parent.Unmirror(direction);
        var scale = parent.LocalScale;
        if (scale is { x: >= 0, y: >= 0, z: >= 0 }) return direction;

        // Flip the direction along the local axes that have a negative scale.
        var signs = System.Numerics.Vector3.CopySign(Vector3.One, scale);
        var localDirection = parent.Rotation.Inverse * direction;
        return parent.Rotation * Vector3.Scale(signs, localDirection);
    }

    public static Transform CopyLocalFrom(this Transform destination, Transform source)
    {
        destination.LocalPosition = source.LocalPosition;
        destination.SetLocalRotation(source.LocalRotation, source.LocalEulerAngles);
        destination.LocalScale = source.LocalScale;
        return destination;
    }

    /// <summary>Copies the world position and rotation, but the local scale.</summary>
    public static Transform CopyWorldFrom(this Transform destination, Transform source)
    {
        destination.SetPositionAndRotation(source.Position, source.Rotation);
        destination.LocalScale = source.LocalScale;
        return destination;
    }
}
