using Matrix4x4 = System.Numerics.Matrix4x4;

namespace Rollendra.Game.Objects;

/// <summary>
/// The parent of an object that moves by itself. The parent may move too, so the object stores each position as if the parent had never
/// moved, and <see cref="Carry"/> converts it to the current one. While the parent stands still, both are the same to the last digit,
/// because stored races depend on that.
/// </summary>
public readonly struct MovingGround(Transform? parent)
{
    private readonly Matrix4x4 first = parent?.ToWorld ?? Matrix4x4.Identity;
    private readonly Quaternion firstTurn = parent?.Rotation ?? Quaternion.Identity;

    /// <summary>
    /// The ground of an object. What an emitter has released is the emitter's child, but doesn't move along with it, so there the emitter's
    /// own parent is the ground.
    /// </summary>
    public static MovingGround Of(Transform thing) =>
        new(thing.Parent is { } parent && parent.GetComponent<Emitter>() is not null ? parent.Parent : thing.Parent);

    private bool HasMoved => parent is not null && parent.ToWorld != first;
    private bool HasTurned => parent is not null && !parent.Rotation.Equals(firstTurn);

    /// <summary>Converts a stored position to the current one.</summary>
    public Vector3 Carry(Vector3 place) =>
        HasMoved && Matrix4x4.Invert(first, out var back) ? parent!.TransformPoint(System.Numerics.Vector3.Transform(place, back)) : place;

    public Vector3 CarryWay(Vector3 way) => HasMoved ? Carry(way) - Carry(Vector3.Zero) : way;

    public Quaternion CarryTurn(Quaternion turn) => HasTurned ? parent!.Rotation * firstTurn.Inverse * turn : turn;

    /// <summary>The reverse of <see cref="Carry"/>: converts a current position to the one to store.</summary>
    public Vector3 Trace(Vector3 place) =>
        HasMoved ? System.Numerics.Vector3.Transform(parent!.InverseTransformPoint(place), first) : place;

    public Quaternion TraceTurn(Quaternion turn) => HasTurned ? firstTurn * parent!.Rotation.Inverse * turn : turn;
}
