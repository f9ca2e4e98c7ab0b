using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Makes a static or kinematic solid carry and push bodies when game code sets its pose. The solid travels from its previous pose to the
/// new one during the step, which gives it a velocity.
/// </summary>
internal sealed class GroundMotion(Solid solid)
{
    /// <summary>In units per second. Faster ground teleports to its new pose, without carrying anything along.</summary>
    public const float MaxCarrySpeed = 60;

    /// <summary>
    /// In radians per step. Larger rotations are teleports, so that a platform that snaps back by 90 degrees doesn't sweep marbles off.
    /// </summary>
    private const float MaxTurn = 1;

    private Vector3 startPosition = solid.Position;
    private Quaternion startOrientation = solid.Orientation;
    private Vector3 endPosition = solid.Position;
    private Quaternion endOrientation = solid.Orientation;

    public Solid Solid => solid;
    public Vector3 Velocity { get; private set; }
    public Vector3 AngularVelocity { get; private set; }

    /// <summary>Upper limit for the speed of any point of the ground, rotation included.</summary>
    public float Speed { get; private set; }

    /// <summary>Whether a new pose was set since the last step.</summary>
    public bool HasNewPose { get; private set; }

    /// <summary>Whether <see cref="MovingGround"/> lists this object. Searching its list would be slow with a thousand blocks.</summary>
    public bool IsListed { get; set; }

    /// <summary>Represents the ground in Jitter. Null until a loose body touches the ground after its first movement.</summary>
    public Jitter2.Dynamics.RigidBody? JitterProxy;

    /// <summary>Sets the pose that the ground will reach in the next step. Casts see it immediately.</summary>
    public void MoveTo(Vector3 position, Quaternion orientation)
    {
        endPosition = position;
        endOrientation = orientation;
        solid.SetPose(position, orientation);
        HasNewPose = true;
    }

    /// <summary>
    /// Moves the ground back to its previous pose, with the velocity that takes it to the new one during the step. Returns false if the
    /// distance or rotation is too large: the ground then teleports to the new pose.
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

        // MoveTo has already moved the solid to its new pose for the sake of casts.
        solid.SetPose(startPosition, startOrientation);
        Velocity = movement / duration;
        AngularVelocity = rotation / duration;
        Speed = (movement.Length() + rotation.Length() * solid.Shape.Reach) / duration;
        return true;
    }

    /// <summary>
    /// Moves the ground to where it is after the given fraction of the step. At 1 it gets exactly the new pose, so that rounding errors
    /// don't add up.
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

        if (JitterProxy != null) LooseContacts.SetMotion(JitterProxy, solid.Position, solid.Orientation, Velocity, AngularVelocity);
    }

    /// <summary>Completes the movement. The next one starts at the pose that the ground has now.</summary>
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
        if (JitterProxy != null) JitterProxy.Velocity = JitterProxy.AngularVelocity = default;
    }

    /// <summary>Returns the rotation as a vector: its direction is the axis, its length the angle in radians.</summary>
    private static Vector3 RotationBetween(Quaternion from, Quaternion to)
    {
        var rotation = to * Quaternion.Conjugate(from);

        // A quaternion and its negation are the same rotation. The one with a positive W has an angle below 180 degrees.
        if (rotation.W < 0) rotation = -rotation;
        var axis = new Vector3(rotation.X, rotation.Y, rotation.Z);
        var sine = axis.Length();
        return sine < 1e-9f ? Vector3.Zero : axis * (2 * MathF.Atan2(sine, rotation.W) / sine);
    }
}
