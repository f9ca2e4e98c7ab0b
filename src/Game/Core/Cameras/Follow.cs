using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>The chase camera: keeps its distance from what it follows and looks along it, without turning towards it.</summary>
public sealed class Follow : Component
{
    /// <summary>How high above the ground the camera's own height is looked for.</summary>
    private const float FromAbove = 1000;

    /// <summary>None leaves the camera where its target point was last.</summary>
    public Transform? Following;

    /// <summary>The part of the way that a smooth camera makes in a second.</summary>
    public float FollowSpeed;

    /// <summary>Which movements the target point takes over; the two of z are the wrong way round, as stored cameras expect.</summary>
    public bool positiveX = true, negativeX = true, positiveY = true, negativeY = true, positiveZ = true, negativeZ = true;

    /// <summary>From the target point to the camera. It also gives the direction in which the camera looks.</summary>
    public Vector3 Offset;
    public bool SmoothFollow = true;

    /// <summary>Added to the place alone.</summary>
    public Vector3 AfterOffset;
    public float OffsetMultiplier = 1;

    /// <summary>What the camera keeps in view; others may move it while nothing is followed.</summary>
    public Vector3 targetPosition;

    /// <summary>Keeps the camera above the ground. Once it is too low, it stays where it is.</summary>
    public bool enableSafeZone;
    public float safeZone;

    /// <summary>Raised when the camera stands in its new place.</summary>
    public event Action? OnPositionUpdate;

    /// <summary>Puts the camera in its place at once, however smoothly it follows from there.</summary>
    public void Snap() => Move(1);

    protected override void AfterUpdate() => Move(SmoothFollow ? Clock.Delta * FollowSpeed : 1);

    /// <param name="t">The part of the way to its place.</param>
    private void Move(float t)
    {
        if (Following is { IsAlive: true } followed) Track(followed.Position);

        var offset = Offset * OffsetMultiplier;
        if (FindPlace(targetPosition + offset + AfterOffset) is { } place) Transform.Position = Vector3.Slerp(Transform.Position, place, t);
        Transform.Rotation = Quaternion.LookRotation(-offset.Normalized);
        OnPositionUpdate?.Invoke();
    }

    private void Track(Vector3 followed)
    {
        ref var target = ref targetPosition;
        if (positiveX && target.x >= followed.x) target.x = followed.x;
        if (negativeX && target.x <= followed.x) target.x = followed.x;
        if (positiveY && target.y >= followed.y) target.y = followed.y;
        if (negativeY && target.y <= followed.y) target.y = followed.y;
        if (positiveZ && target.z <= followed.z) target.z = followed.z;
        if (negativeZ && target.z >= followed.z) target.z = followed.z;
    }

    private Vector3? FindPlace(Vector3 wanted)
    {
        if (!enableSafeZone) return wanted;
        if (!Casts.Ray(wanted + Vector3.Up * FromAbove, Vector3.Down, out var ground, safeZone + FromAbove)) return wanted;

        var lowest = ground.Point.y + safeZone;
        return lowest < Transform.Position.y ? wanted.SetY(lowest) : null;
    }
}
