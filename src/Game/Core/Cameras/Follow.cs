using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>The chase camera: follows its target at a fixed offset, and never changes the direction in which it looks.</summary>
public sealed class Follow : Component
{
    /// <summary>How far above the camera's new position the search for the ground begins.</summary>
    private const float SearchHeight = 1000;

    /// <summary>If null, the camera keeps to the point where its target was last.</summary>
    public Transform? Following;

    /// <summary>With SmoothFollow, the fraction of the remaining way that the camera covers per second.</summary>
    public float FollowSpeed;

    /// <summary>
    /// In which directions the target point follows. For x and y, "positive" allows movement towards smaller values, for z towards larger
    /// ones. Stored cameras rely on this.
    /// </summary>
    public bool positiveX = true, negativeX = true, positiveY = true, negativeY = true, positiveZ = true, negativeZ = true;

    /// <summary>From the target point to the camera. It also gives the direction in which the camera looks.</summary>
    public Vector3 Offset;
    public bool SmoothFollow = true;

    /// <summary>Moves the camera without changing the direction in which it looks.</summary>
    public Vector3 AfterOffset;
    public float OffsetMultiplier = 1;

    /// <summary>The point that the camera keeps in view. While Following is null, other code may move this point.</summary>
    public Vector3 targetPosition;

    /// <summary>Keeps the camera at least safeZone above the ground. If it would have to rise for that, it stays where it is.</summary>
    public bool enableSafeZone;
    public float safeZone;

    /// <summary>Raised in each frame after the camera has moved.</summary>
    public event Action? OnPositionUpdate;

    /// <summary>Moves the camera to its place at once, even with SmoothFollow.</summary>
    public void Snap() => Move(1);

    protected override void AfterUpdate() => Move(SmoothFollow ? Clock.Delta * FollowSpeed : 1);

    /// <summary>Moves the camera towards its place above and behind the target point.</summary>
    /// <param name="t">The fraction of the remaining way that the camera moves now.</param>
    private void Move(float t)
    {
        if (Following is { IsAlive: true } followed) Track(followed.Position);

        var offset = Offset * OffsetMultiplier;
        if (KeepAboveGround(targetPosition + offset + AfterOffset) is { } goal)
            Transform.Position = Vector3.Slerp(Transform.Position, goal, t);
        Transform.Rotation = Quaternion.LookRotation(-offset.Normalized);
        OnPositionUpdate?.Invoke();
    }

    /// <summary>Moves the target point to the followed object, but only in the directions that are allowed.</summary>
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

    /// <summary>The wanted position, raised if it's too near to the ground, or null if the camera has to stay where it is.</summary>
    private Vector3? KeepAboveGround(Vector3 wantedPosition)
    {
        if (!enableSafeZone) return wantedPosition;
        var isTooLow = Casts.Ray(wantedPosition + Vector3.Up * SearchHeight, Vector3.Down, out var ground, safeZone + SearchHeight);
        if (!isTooLow) return wantedPosition;

        var lowest = ground.Point.y + safeZone;
        return lowest < Transform.Position.y ? wantedPosition.SetY(lowest) : null;
    }
}
