using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Editing;

/// <summary>Place, turn and size of an object within its parent.</summary>
/// <param name="Angles">Those by which the author knows the turn.</param>
internal readonly record struct LocalPose(Vector3 Position, Quaternion Rotation, Vector3 Angles, Vector3 Scale)
{
    public static LocalPose Of(Transform transform) =>
        new(transform.LocalPosition, transform.LocalRotation, transform.LocalEulerAngles, transform.LocalScale);

    /// <summary>Writes only what such a gizmo changes, so that what was typed in the meantime stays.</summary>
    public void ApplyTo(Transform transform, GizmoKind kind)
    {
        if (kind is GizmoKind.Translation or GizmoKind.VolumeScale) transform.LocalPosition = Position;
        if (kind is GizmoKind.Rotation) transform.SetLocalRotation(Rotation, Angles);
        if (kind is GizmoKind.Scale or GizmoKind.VolumeScale) transform.LocalScale = Scale;
    }

    public bool IsCloseTo(LocalPose other) => Position == other.Position && Rotation == other.Rotation && Scale == other.Scale;
}
