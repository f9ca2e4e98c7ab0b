using Rollendra.Engine.Physics;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>A volume in which balls start or respawn. Needs a trigger collider on the same object.</summary>
public sealed class Checkpoint : Component
{
    protected override void OnTriggerStay(Collider other) =>
        other.GetComponent<CheckpointManager>()?.RegisterCheckpoint(this, PositionInCheckpoint(other.Bounds));

    /// <summary>The nearest position at which the bounds lie wholly inside the volume.</summary>
    public Vector3 PositionInCheckpoint(Bounds bounds)
    {
        var volume = GetComponent<Collider>()!.Bounds;
        var position = bounds.center;
        for (var axis = 0; axis < 3; axis++)
            position[axis] = ClampPosition(bounds.center[axis], bounds.extents[axis], volume.center[axis], volume.extents[axis]);
        return position;
    }

    /// <summary>The position of a ball that lies in the middle of the volume's floor.</summary>
    public Vector3 GetCenterPositionInCheckpoint(Collider ball)
    {
        var volume = GetComponent<Collider>()!.Bounds;
        return new Vector3(volume.center.x, volume.Min.y + ball.Bounds.extents.y, volume.center.z);
    }

    /// <summary>
    /// Clamps a ball's center on one axis to keep the ball inside the volume. If the ball sticks out on both sides, it is aligned with the
    /// lower one.
    /// </summary>
    private static float ClampPosition(float thisPosition, float thisExtents, float otherPosition, float otherExtents)
    {
        if (thisPosition - thisExtents < otherPosition - otherExtents) return otherPosition - otherExtents + thisExtents;
        if (thisPosition + thisExtents > otherPosition + otherExtents) return otherPosition + otherExtents - thisExtents;
        return thisPosition;
    }
}
