using System.Numerics;
using Jitter2.Dynamics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A marble. Its contacts with the ground and other marbles are solved by <see cref="ContactSolver"/> instead of Jitter.</summary>
internal sealed class Ball(int id, BodySettings settings, Solid solid) : MovingBody(id, settings)
{
    /// <summary>A solid sphere has the inertia 2/5 * mass * radius².</summary>
    public const float InertiaFactor = 0.4f;

    private Vector3 position;
    private Quaternion orientation = Quaternion.Identity;

    /// <summary>Current velocity and angular velocity. Fields, because the solver changes them many times per substep.</summary>
    public Vector3 Linear, Angular;

    /// <summary>Extra velocity that resolves overlaps. It is reset in every substep, so that the ball gains no speed from it.</summary>
    public Vector3 PushVelocity;

    /// <summary>Time on the clock of <see cref="ContactSolver"/> at which a contact last changed the ball's velocity.</summary>
    public long ChangedAtTick;

    /// <summary>The ball's range of entries in each <see cref="PressureMemory"/>.</summary>
    public readonly (int From, int To)[] PressureRanges = new (int, int)[2];

    /// <summary>The last position at which the centre was outside of all solids.</summary>
    public Vector3 LastFreePosition;

    /// <summary>The velocity at the end of the previous substep.</summary>
    public Vector3 PreviousLinear;

    /// <summary>Normal of the ground that the ball pressed on hardest in the last solved substep. Zero in the air.</summary>
    public Vector3 GroundNormal;

    /// <summary>0 if the position is locked on all axes, so that no impulse moves the ball.</summary>
    public float InverseMass { get; private set; } = 1 / settings.Mass;

    public Solid Solid => solid;

    public float Radius { get; private set; } = ((BallShape)solid.Shape).Radius;

    /// <summary>Whether the ball touched anything in the last step.</summary>
    public bool Touching;

    /// <summary>Represents the ball in Jitter. Null until the ball touches a <see cref="LooseBody"/>.</summary>
    public RigidBody? JitterProxy;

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

    /// <summary>No spin drag in the air. A ball that lands with less spin would lose speed.</summary>
    protected override float SpinDrag => Touching ? Settings.AngularDrag : 0;

    protected override Vector3 AngularAccelerationBy(Vector3 torque) => torque / (InertiaFactor * Settings.Mass * Radius * Radius);

    /// <summary>Updates radius and centre when the collider has changed. The body's origin stays where it is.</summary>
    public void UpdateFromCollider(Vector3 center)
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
        GroundNormal = Vector3.Zero;
        solid.SetPose(position, orientation);
    }

    /// <summary>
    /// Applies the forces once per step, not in each substep, so that a trajectory preview with one point per step is exact.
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
