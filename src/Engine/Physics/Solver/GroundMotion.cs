using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Makes ground carry what stands on it, although other code only sets the ground's pose. During a step, the ground travels from its last
/// pose to the new one, so that the solver sees a velocity.
/// </summary>
internal sealed class GroundMotion(Solid solid)
{
    /// <summary>In units per second. Ground that would have to move faster jumps to its new pose and carries nothing along.</summary>
    public const float MaxCarrySpeed = 60;

    /// <summary>
    /// In radians per step. Wider turns count as jumps, so that a platform that snaps back by a quarter turn doesn't sweep the marbles off.
    /// </summary>
    private const float MaxTurn = 1;

    private Vector3 startPosition = solid.Position;
    private Quaternion startOrientation = solid.Orientation;
    private Vector3 endPosition = solid.Position;
    private Quaternion endOrientation = solid.Orientation;

    public Solid Solid => solid;
    public Vector3 Velocity { get; private set; }
    public Vector3 AngularVelocity { get; private set; }

    /// <summary>How fast the ground's fastest point moves.</summary>
    public float Speed { get; private set; }

    /// <summary>Whether a new pose was set since the last step.</summary>
    public bool HasNewPose { get; private set; }

    /// <summary>
    /// Whether this ground is on the list of moving ground. Searching the list would take too long when a thousand blocks move.
    /// </summary>
    public bool IsListed { get; set; }

    /// <summary>Represents the ground in the physics library. Made when a crate or shard first touches the ground while it moves.</summary>
    public Jitter2.Dynamics.RigidBody? Anchor;

    /// <summary>Sets the pose that the ground will reach in the next step. Casts see it at once.</summary>
    public void MoveTo(Vector3 position, Quaternion orientation)
    {
        endPosition = position;
        endOrientation = orientation;
        solid.SetPose(position, orientation);
        HasNewPose = true;
    }

    /// <summary>
    /// Puts the ground back to where the last step ended, and gives it the velocity that leads to its new pose. Returns false if it
    /// jumps there instead and carries nothing along.
    /// </summary>
    public bool BeginStep(float duration)
    {
        var movement = endPosition - startPosition;
        var rotation = RotationBetween(startOrientation, endOrientation);
        if (movement.Length() > MaxCarrySpeed * duration || rotation.Length() > MaxTurn)
        {
            startPosition = endPosition;
            startOrientation = endOrientation;
            Stop();
            return false;
        }

        // For casts, the ground is already at its new pose. It goes back to travel there.
        solid.SetPose(startPosition, startOrientation);
        Velocity = movement / duration;
        AngularVelocity = rotation / duration;
        Speed = (movement.Length() + rotation.Length() * solid.Shape.Reach) / duration;
        return true;
    }

    /// <summary>
    /// Moves the ground to a fraction of its way through this step, 0 to 1. At 1 it gets exactly its new pose, so that rounding doesn't add
    /// up over a long ride.
    /// </summary>
    public void MoveToFraction(float fraction)
    {
        if (fraction >= 1)
        {
            solid.SetPose(endPosition, endOrientation);
        }
        else
        {
            var position = Vector3.Lerp(startPosition, endPosition, fraction);
            var orientation = Quaternion.Slerp(startOrientation, endOrientation, fraction);
            solid.SetPose(position, orientation);
        }

        if (Anchor != null) LooseContacts.SetMotion(Anchor, solid.Position, solid.Orientation, Velocity, AngularVelocity);
    }

    /// <summary>Notes the pose that the ground has reached, as the start of its next way.</summary>
    public void EndStep()
    {
        startPosition = endPosition;
        startOrientation = endOrientation;
        HasNewPose = false;
    }

    public void Stop()
    {
        Velocity = AngularVelocity = default;
        Speed = 0;
        if (Anchor != null) Anchor.Velocity = Anchor.AngularVelocity = default;
    }

    /// <summary>Returns the axis of the rotation, its length being the angle in radians.</summary>
    private static Vector3 RotationBetween(Quaternion from, Quaternion to)
    {
        var rotation = to * Quaternion.Conjugate(from);

        // Both signs stand for the same rotation, but only a positive W gives the short way round.
        if (rotation.W < 0) rotation = -rotation;
        var axis = new Vector3(rotation.X, rotation.Y, rotation.Z);
        var sine = axis.Length();
        return sine < 1e-9f ? Vector3.Zero : axis * (2 * MathF.Atan2(sine, rotation.W) / sine);
    }
}
