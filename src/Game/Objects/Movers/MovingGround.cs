using Matrix4x4 = System.Numerics.Matrix4x4;

namespace Rollendra.Game.Objects;

/// <summary>
/// A coordinate space that moves with the parent of an object, for objects that follow a path of their own on moving parents. It equals
/// world space until the parent moves. Until then, conversions return exactly the same numbers, because replays depend on them.
/// </summary>
public readonly struct MovingGround(Transform? parent)
{
    private readonly Matrix4x4 initialToWorld = parent?.ToWorld ?? Matrix4x4.Identity;
    private readonly Quaternion initialRotation = parent?.Rotation ?? Quaternion.Identity;

    /// <summary>
    /// Creates the space for an object's current parent. Objects released by an emitter are its children but don't move along with it, so
    /// they use the emitter's parent.
    /// </summary>
    public static MovingGround Of(Transform item)
    {
        var wasEmitted = item.Parent?.GetComponent<Emitter>() is not null;
        return new(wasEmitted ? item.Parent!.Parent : item.Parent);
    }

    private bool HasMoved => parent is not null && parent.ToWorld != initialToWorld;
    private bool HasTurned => parent is not null && !parent.Rotation.Equals(initialRotation);

    /// <summary>Converts a position from this space to world space.</summary>
    public Vector3 ToWorld(Vector3 position)
    {
        if (!HasMoved || !Matrix4x4.Invert(initialToWorld, out var worldToInitial)) return position;
        Vector3 localPosition = System.Numerics.Vector3.Transform(position, worldToInitial);
        return parent!.TransformPoint(localPosition);
    }

    /// <summary>Converts the offset between two positions from this space to world space.</summary>
    public Vector3 OffsetToWorld(Vector3 offset) => HasMoved ? ToWorld(offset) - ToWorld(Vector3.Zero) : offset;

    /// <summary>Converts a rotation from this space to world space.</summary>
    public Quaternion RotationToWorld(Quaternion rotation) => HasTurned ? parent!.Rotation * initialRotation.Inverse * rotation : rotation;

    /// <summary>Converts a position from world space to this space.</summary>
    public Vector3 FromWorld(Vector3 position)
    {
        if (!HasMoved) return position;
        var localPosition = parent!.InverseTransformPoint(position);
        return System.Numerics.Vector3.Transform(localPosition, initialToWorld);
    }

    /// <summary>Converts a rotation from world space to this space.</summary>
    public Quaternion RotationFromWorld(Quaternion rotation) =>
        HasTurned ? initialRotation * parent!.Rotation.Inverse * rotation : rotation;
}
