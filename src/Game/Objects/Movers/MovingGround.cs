using Matrix4x4 = System.Numerics.Matrix4x4;

namespace Rollendra.Game.Objects;

/// <summary>
/// The parent of something that finds its own way; it may be a ferry. Places are measured in the world as it was at first, and carried
/// along when the parent has moved. While it stands still they stay the same to the last digit: stored races depend on that.
/// </summary>
public readonly struct MovingGround(Transform? parent)
{
    private readonly Matrix4x4 first = parent?.ToWorld ?? Matrix4x4.Identity;
    private readonly Quaternion firstTurn = parent?.Rotation ?? Quaternion.Identity;

    /// <summary>What an emitter has released hangs on it, but goes its own way when that moves on.</summary>
    public static MovingGround Of(Transform thing) =>
        new(thing.Parent is { } parent && parent.GetComponent<Emitter>() is not null ? parent.Parent : thing.Parent);

    private bool HasMoved => parent is not null && parent.ToWorld != first;
    private bool HasTurned => parent is not null && !parent.Rotation.Equals(firstTurn);

    /// <summary>Where a place is now.</summary>
    public Vector3 Carry(Vector3 place) =>
        HasMoved && Matrix4x4.Invert(first, out var back) ? parent!.TransformPoint(System.Numerics.Vector3.Transform(place, back)) : place;

    public Vector3 CarryWay(Vector3 way) => HasMoved ? Carry(way) - Carry(Vector3.Zero) : way;

    public Quaternion CarryTurn(Quaternion turn) => HasTurned ? parent!.Rotation * firstTurn.Inverse * turn : turn;

    /// <summary>The place that has been carried to this one.</summary>
    public Vector3 Trace(Vector3 place) =>
        HasMoved ? System.Numerics.Vector3.Transform(parent!.InverseTransformPoint(place), first) : place;

    public Quaternion TraceTurn(Quaternion turn) => HasTurned ? firstTurn * parent!.Rotation.Inverse * turn : turn;
}
