using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Makes ground carry what stands on it, although other code only sets the ground's pose. During a step, the ground travels from its last
/// pose to the new one, so that the solver sees a velocity.
/// </summary>
internal sealed class GroundMotion(Solid solid)
{
    /// <summary>In units per second. Ground that would have to move faster jumps to its new pose and carries nothing along.</summary>
    public const float FastestCarry = 60;

    /// <summary>
    /// In radians per step. Wider turns count as jumps, so that a platform that snaps back by a quarter turn doesn't sweep the marbles off.
    /// </summary>
    private const float WidestTurn = 1;

    private Vector3 settledPosition = solid.Position;
    private Quaternion settledOrientation = solid.Orientation;
    private Vector3 wantedPosition = solid.Position;
    private Quaternion wantedOrientation = solid.Orientation;

    public Solid Solid => solid;
    public Vector3 Velocity { get; private set; }
    public Vector3 AngularVelocity { get; private set; }

    /// <summary>How fast its fastest point moves.</summary>
    public float Speed { get; private set; }

    /// <summary>A new pose was written since the last step.</summary>
    public bool Written { get; private set; }

    /// <summary>Whether it is on the list of moving ground. Searching the list would take too long when a thousand blocks move.</summary>
    public bool IsUnderway { get; set; }

    /// <summary>Represents the ground in the physics library. Made when a crate or shard first touches the ground while it moves.</summary>
    public Jitter2.Dynamics.RigidBody? Anchor;

    /// <summary>Casts see the new pose at once.</summary>
    public void MoveTo(Vector3 position, Quaternion orientation)
    {
        wantedPosition = position;
        wantedOrientation = orientation;
        solid.SetPose(position, orientation);
        Written = true;
    }

    /// <summary>Starts the ground's way through the step. Returns false if it jumps instead and carries nothing along.</summary>
    public bool SetOff(float duration)
    {
        var movement = wantedPosition - settledPosition;
        var rotation = RotationBetween(settledOrientation, wantedOrientation);
        if (movement.Length() > FastestCarry * duration || rotation.Length() > WidestTurn)
        {
            settledPosition = wantedPosition;
            settledOrientation = wantedOrientation;
            Rest();
            return false;
        }

        // For casts, the ground is already at its new pose. It goes back to travel there.
        solid.SetPose(settledPosition, settledOrientation);
        Velocity = movement / duration;
        AngularVelocity = rotation / duration;
        Speed = (movement.Length() + rotation.Length() * solid.Form.Reach) / duration;
        return true;
    }

    /// <summary>
    /// Moves the ground to a fraction of its way, 0 to 1. At 1 it gets exactly the written pose, so that
    /// rounding doesn't add up over a long ride.
    /// </summary>
    public void Travel(float fraction)
    {
        if (fraction >= 1)
        {
            solid.SetPose(wantedPosition, wantedOrientation);
        }
        else
        {
            var position = Vector3.Lerp(settledPosition, wantedPosition, fraction);
            var orientation = Quaternion.Slerp(settledOrientation, wantedOrientation, fraction);
            solid.SetPose(position, orientation);
        }

        if (Anchor != null) LooseContacts.SetMotion(Anchor, solid.Position, solid.Orientation, Velocity, AngularVelocity);
    }

    public void Arrive()
    {
        settledPosition = wantedPosition;
        settledOrientation = wantedOrientation;
        Written = false;
    }

    public void Rest()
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
