using Rollendra.Engine.Physics;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>A volume in which balls can be placed and to which they come back. It needs a trigger collider beside it.</summary>
public sealed class Checkpoint : Component
{
    protected override void OnTriggerStay(Collider other) =>
        other.GetComponent<CheckpointManager>()?.RegisterCheckpoint(this, PositionInCheckpoint(other.Bounds));

    /// <summary>Where something of that size has to be, to be wholly inside.</summary>
    public Vector3 PositionInCheckpoint(Bounds bounds)
    {
        var volume = GetComponent<Collider>()!.Bounds;
        var position = bounds.center;
        for (var axis = 0; axis < 3; axis++)
            position[axis] = ClampPosition(bounds.center[axis], bounds.extents[axis], volume.center[axis], volume.extents[axis]);
        return position;
    }

    /// <summary>The middle of the floor, for a ball that lies on it.</summary>
    public Vector3 GetCenterPositionInCheckpoint(Collider ball)
    {
        var volume = GetComponent<Collider>()!.Bounds;
        return new Vector3(volume.center.x, volume.Min.y + ball.Bounds.extents.y, volume.center.z);
    }

    /// <summary>What is too large for the volume lies at its lower side.</summary>
    private static float ClampPosition(float thisPosition, float thisExtents, float otherPosition, float otherExtents)
    {
        if (thisPosition - thisExtents < otherPosition - otherExtents) return otherPosition - otherExtents + thisExtents;
        if (thisPosition + thisExtents > otherPosition + otherExtents) return otherPosition + otherExtents - thisExtents;
        return thisPosition;
    }
}
