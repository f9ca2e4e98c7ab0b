using Matrix4x4 = System.Numerics.Matrix4x4;

namespace Rollendra.Game.Objects;

/// <summary>
/// The parent of an object that moves by itself. The parent may move too, so the object stores each position as if the parent had never
/// moved, and <see cref="Carry"/> converts it to the current one. While the parent stands still, both are the same to the last digit,
/// because stored races depend on that.
/// </summary>
public readonly struct MovingGround(Transform? parent)
{
    private readonly Matrix4x4 firstToWorld = parent?.ToWorld ?? Matrix4x4.Identity;
    private readonly Quaternion firstRotation = parent?.Rotation ?? Quaternion.Identity;

    /// <summary>
    /// The ground of an object. What an emitter has released is the emitter's child, but doesn't move along with it, so there the emitter's
    /// own parent is the ground.
    /// </summary>
    public static MovingGround Of(Transform item)
    {
        var wasEmitted = item.Parent?.GetComponent<Emitter>() is not null;
        return new(wasEmitted ? item.Parent!.Parent : item.Parent);
    }

    private bool HasMoved => parent is not null && parent.ToWorld != firstToWorld;
    private bool HasTurned => parent is not null && !parent.Rotation.Equals(firstRotation);

    /// <summary>Moves a stored position along with the parent, to where it is now.</summary>
    public Vector3 Carry(Vector3 position)
    {
        if (!HasMoved || !Matrix4x4.Invert(firstToWorld, out var worldToFirst)) return position;
        Vector3 onParent = System.Numerics.Vector3.Transform(position, worldToFirst);
        return parent!.TransformPoint(onParent);
    }

    /// <summary>Does the same with the offset between two positions.</summary>
    public Vector3 CarryOffset(Vector3 offset) => HasMoved ? Carry(offset) - Carry(Vector3.Zero) : offset;

    /// <summary>Does the same with a rotation.</summary>
    public Quaternion CarryRotation(Quaternion rotation) => HasTurned ? parent!.Rotation * firstRotation.Inverse * rotation : rotation;

    /// <summary>The reverse of <see cref="Carry"/>: where a current position would be if the parent had never moved.</summary>
    public Vector3 UndoCarry(Vector3 position)
    {
        if (!HasMoved) return position;
        var onParent = parent!.InverseTransformPoint(position);
        return System.Numerics.Vector3.Transform(onParent, firstToWorld);
    }

    /// <summary>The reverse of <see cref="CarryRotation"/>.</summary>
    public Quaternion UndoCarryRotation(Quaternion rotation) => HasTurned ? firstRotation * parent!.Rotation.Inverse * rotation : rotation;
}
