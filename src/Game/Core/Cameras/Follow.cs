using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>Chase camera that follows its target at a fixed offset and with a fixed viewing direction.</summary>
public sealed class Follow : Component
{
    /// <summary>Height above the camera at which the ray that looks for the ground starts.</summary>
    private const float GroundRayHeight = 1000;

    /// <summary>If null, the camera stays at the last target position.</summary>
    public Transform? Following;

    /// <summary>With SmoothFollow, the fraction of the remaining distance that the camera covers per second.</summary>
    public float FollowSpeed;

    /// <summary>
    /// Directions in which targetPosition may follow. The names for x and y are reversed: positiveX allows x to decrease. They are kept for
    /// compatibility.
    /// </summary>
    public bool positiveX = true, negativeX = true, positiveY = true, negativeY = true, positiveZ = true, negativeZ = true;

    /// <summary>Offset of the camera from the target. The camera looks in the opposite direction.</summary>
    public Vector3 Offset;
    public bool SmoothFollow = true;

    /// <summary>Additional offset that has no effect on the viewing direction.</summary>
    public Vector3 AfterOffset;
    public float OffsetMultiplier = 1;

    /// <summary>The point that the camera follows. Other code may move it while Following is null.</summary>
    public Vector3 targetPosition;

    /// <summary>Keeps the camera at least safeZone above the ground. If the camera would have to rise for that, it stops.</summary>
    public bool enableSafeZone;
    public float safeZone;

    /// <summary>Raised in each frame after the camera has moved.</summary>
    public event Action? OnPositionUpdate;

    /// <summary>Moves the camera to its goal immediately, even with SmoothFollow.</summary>
    public void Snap() => Move(1);

    protected override void AfterUpdate() => Move(SmoothFollow ? Clock.Delta * FollowSpeed : 1);

    /// <param name="t">Fraction of the remaining distance to move.</param>
    private void Move(float t)
    {
        if (Following is { IsAlive: true } followed) UpdateTargetPosition(followed.Position);

        // With Slerp, the camera moves on a slight arc around the world's origin instead of a straight line. Kept for compatibility.
        var offset = Offset * OffsetMultiplier;
        if (KeepAboveGround(targetPosition + offset + AfterOffset) is { } goal)
            Transform.Position = Vector3.Slerp(Transform.Position, goal, t);
        Transform.Rotation = Quaternion.LookRotation(-offset.Normalized);
        OnPositionUpdate?.Invoke();
    }

    /// <summary>Moves targetPosition to the followed object, but only in the allowed directions.</summary>
    private void UpdateTargetPosition(Vector3 followed)
    {
        // For x and y, the flags have reversed names: positiveX lets x decrease. Those for z are right.
        ref var target = ref targetPosition;
        if (positiveX && target.x >= followed.x) target.x = followed.x;
        if (negativeX && target.x <= followed.x) target.x = followed.x;
        if (positiveY && target.y >= followed.y) target.y = followed.y;
        if (negativeY && target.y <= followed.y) target.y = followed.y;
        if (positiveZ && target.z <= followed.z) target.z = followed.z;
        if (negativeZ && target.z >= followed.z) target.z = followed.z;
    }

    /// <summary>Raises the goal if it's too close to the ground. Returns null if the camera has to stay where it is.</summary>
    private Vector3? KeepAboveGround(Vector3 goal)
    {
        if (!enableSafeZone) return goal;
        var isTooLow = Casts.Ray(goal + Vector3.Up * GroundRayHeight, Vector3.Down, out var ground, safeZone + GroundRayHeight);
        if (!isTooLow) return goal;

        // The ray also hits roofs and walls that are higher than the camera. Stay in place instead of climbing on top of them.
        var minHeight = ground.Point.y + safeZone;
        return minHeight < Transform.Position.y ? goal.SetY(minHeight) : null;
    }
}
