using System.Numerics;
using Jitter2.Dynamics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A marble. Its contacts with ground and other marbles are solved here, not by the physics library.</summary>
internal sealed class Ball(int id, BodySettings settings, Solid solid) : MovingBody(id, settings)
{
    /// <summary>A solid sphere has the inertia 2/5 * mass * radius².</summary>
    public const float InertiaFactor = 0.4f;

    private Vector3 position;
    private Quaternion orientation = Quaternion.Identity;

    /// <summary>The current velocities. They are fields, because the solver changes them many times in each inner step.</summary>
    public Vector3 Linear, Angular;

    /// <summary>
    /// An extra velocity that moves the ball out of what it overlaps. It only lasts for one inner step, so
    /// that the ball gains no speed from it.
    /// </summary>
    public Vector3 PushVelocity;

    /// <summary>The count of the <see cref="ContactSolver"/> when a contact last changed the ball's velocity.</summary>
    public long ChangedAt;

    /// <summary>
    /// The ball's range in the two <see cref="PressureMemory"/> lists: that of the first inner step, and that of all later ones.
    /// </summary>
    public readonly (int From, int To)[] PressureRanges = new (int, int)[2];

    /// <summary>Where the centre last was outside of all solids.</summary>
    public Vector3 LastFreePosition;

    /// <summary>
    /// The ball's velocity and the normal of the ground below it at the end of the last inner step. In the air, the normal is zero.
    /// </summary>
    public Vector3 LastLinear, LastGroundNormal;

    /// <summary>0 for a ball whose position is locked on all axes, so that no push moves it.</summary>
    public float InverseMass { get; private set; } = 1 / settings.Mass;

    public Solid Solid => solid;

    public float Radius { get; private set; } = ((BallShape)solid.Shape).Radius;

    /// <summary>Whether the ball touched anything in the last step.</summary>
    public bool Touching;

    /// <summary>The body that represents the ball in the physics library, made when the ball first meets a crate or shard.</summary>
    public RigidBody? StandIn;

    public override Vector3 Position => position;
    public override Quaternion Orientation => orientation;

    public override Vector3 Velocity
    {
        get => Linear;
        set => Linear = value;
    }

    public override Vector3 AngularVelocity
    {
        get => Angular;
        set => Angular = value;
    }

    /// <summary>
    /// Brakes the spin only while the ball touches something. In the air a ball keeps its spin; otherwise every landing would cost speed.
    /// </summary>
    protected override float SpinDrag => Touching ? Settings.AngularDrag : 0;

    protected override Vector3 AngularAccelerationBy(Vector3 torque) => torque / (InertiaFactor * Settings.Mass * Radius * Radius);

    /// <summary>Called when the collider has changed its size or its position on the body. The body's origin stays where it is.</summary>
    public void Reshape(Vector3 center)
    {
        var origin = Origin;
        Center = center;
        Radius = ((BallShape)solid.Shape).Radius;
        position = origin + Vector3.Transform(center, orientation);
    }

    public override void Place(Vector3 origin, Quaternion orientation)
    {
        this.orientation = orientation;
        position = LastFreePosition = origin + Vector3.Transform(Center, orientation);
        LastGroundNormal = Vector3.Zero;
        solid.SetPose(position, orientation);
    }

    /// <summary>
    /// Applies the forces once a step, before the inner steps. So a preview with one point per step shows exactly how the ball will fly.
    /// </summary>
    public void ApplyForces(float duration)
    {
        ApplyForces(duration, accelerationDuration: duration);
        InverseMass = FreeAxes == Vector3.Zero ? 0 : 1 / Settings.Mass;
    }

    public void StopLockedMotion()
    {
        if (Settings.Constraints == BodyConstraints.None) return;
        Linear *= FreeAxes;
        PushVelocity *= FreeAxes;
        Angular *= FreeRotations;
    }

    public void Move(float duration)
    {
        position += (Linear + PushVelocity) * duration;
        orientation = Rotate(orientation, Angular, duration);
        solid.SetPose(position, orientation);
    }

    public static Quaternion Rotate(Quaternion from, Vector3 spin, float duration)
    {
        var speed = spin.Length();
        if (speed < 1e-6f) return from;
        return Quaternion.Normalize(Quaternion.CreateFromAxisAngle(spin / speed, speed * duration) * from);
    }
}
