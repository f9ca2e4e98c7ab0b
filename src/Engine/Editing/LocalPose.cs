using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Editing;

/// <summary>Position, rotation and scale of an object relative to its parent.</summary>
/// <param name="Angles">The rotation as Euler angles, the way the author sees them.</param>
internal readonly record struct LocalPose(Vector3 Position, Quaternion Rotation, Vector3 Angles, Vector3 Scale)
{
    public static LocalPose Of(Transform transform) =>
        new(transform.LocalPosition, transform.LocalRotation, transform.LocalEulerAngles, transform.LocalScale);

    /// <summary>Writes only the values that this kind of gizmo changes, so that others that were typed in the meantime stay.</summary>
    public void ApplyTo(Transform transform, GizmoKind kind)
    {
        if (kind is GizmoKind.Translation or GizmoKind.VolumeScale) transform.LocalPosition = Position;
        if (kind is GizmoKind.Rotation) transform.SetLocalRotation(Rotation, Angles);
        if (kind is GizmoKind.Scale or GizmoKind.VolumeScale) transform.LocalScale = Scale;
    }

    public bool IsCloseTo(LocalPose other) => Position == other.Position && Rotation == other.Rotation && Scale == other.Scale;
}
