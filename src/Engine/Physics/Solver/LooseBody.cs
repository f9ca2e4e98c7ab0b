using System.Numerics;
using Jitter2;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A crate, shard or other thing that falls and tumbles. The physics library solves its contacts.</summary>
internal sealed class LooseBody : MovingBody
{
    private JSymmetricMatrix inertia;
    private BodyConstraints appliedConstraints;

    public LooseBody(int id, BodySettings settings, World world) : base(id, settings)
    {
        Body = world.CreateRigidBody();

        // Forces, drag and the spin limit are applied by this class, because the library adds forces one step late and has no spin limit.
        Body.AffectedByGravity = false;
        Body.Damping = (0, 0);
        UpdateMass();
    }

    public RigidBody Body { get; }

    /// <summary>
    /// Half of the thickness of its thinnest part. If the body moved farther than this at once, it could pass through a wall.
    /// </summary>
    public float HalfThickness { get; private set; }

    /// <summary>Where the mass centre was before the current inner step.</summary>
    public Vector3 LastPosition;

    /// <summary>The bodies that joints tie to this one. Contacts with them are ignored, because limbs overlap at their joints.</summary>
    public HashSet<LooseBody> JointedTo { get; } = [];

    public override Vector3 Position => Body.Data.Position;
    public override Quaternion Orientation => Body.Data.Orientation;

    public override Vector3 Velocity
    {
        get => Body.Data.Velocity;
        set
        {
            Body.Data.Velocity = value;
            if (!Body.IsActive && value != Vector3.Zero) Wake();
        }
    }

    public override Vector3 AngularVelocity
    {
        get => Body.Data.AngularVelocity;
        set
        {
            Body.Data.AngularVelocity = value;
            if (!Body.IsActive && value != Vector3.Zero) Wake();
        }
    }

    protected override Vector3 AngularAccelerationBy(Vector3 torque) => JVector.Transform(torque, Body.Data.InverseInertiaWorld.ToMatrix());

    /// <summary>Called when the parts have changed: finds the new mass centre without moving the body.</summary>
    public void UpdateMass()
    {
        var origin = Origin;
        MassProperties.Parts(Parts, out var center, out inertia);
        Center = center;
        HalfThickness = float.PositiveInfinity;
        foreach (var part in Parts)
        {
            var size = part.Solid.Shape.Max - part.Solid.Shape.Min;
            var thinnestSide = MathF.Min(size.X, MathF.Min(size.Y, size.Z));
            if (!part.Solid.IsTrigger) HalfThickness = MathF.Min(HalfThickness, thinnestSide / 2);
        }

        SetMass();
        Body.Position = origin + Vector3.Transform(center, Orientation);
    }

    private void SetMass()
    {
        // The library refuses bodies that are too easy to turn.
        var massToTurn = MathF.Max(Settings.Mass, 0.01f);
        Body.SetMassInertia(JSymmetricMatrix.Multiply(inertia, massToTurn), Settings.Mass);
    }

    public override void Place(Vector3 origin, Quaternion orientation)
    {
        Body.Orientation = orientation;
        Body.Position = origin + Vector3.Transform(Center, orientation);
    }

    /// <summary>Brings the solids to where the library has moved the body.</summary>
    public void MoveParts()
    {
        var (origin, orientation) = (Origin, Orientation);
        foreach (var part in Parts)
            part.Solid.SetPose(origin + Vector3.Transform(part.Position, orientation), orientation * part.Rotation);
    }

    public void Wake() => Body.SetActivationState(true);

    /// <summary>Turns the forces of a step into velocity, and wakes a sleeping body if there are any.</summary>
    public void ApplyForces(float duration)
    {
        if (Body.Mass != Settings.Mass) SetMass();

        // Its weight alone does not wake a crate that has come to rest.
        if (!Body.IsActive && !HasNewForces)
        {
            Body.Data.Velocity = Body.Data.AngularVelocity = default;
            ForgetForces();
            return;
        }

        if (!Body.IsActive) Wake();
        ApplyForces(duration, accelerationDuration: 0);
        if (appliedConstraints != Settings.Constraints) LockAxes();
    }

    /// <summary>
    /// If the body has flown through thin ground, brings it back to where it met the ground, so that it hits the ground after all.
    /// </summary>
    public void StayOutside(Caster casts)
    {
        if (Vector3.DistanceSquared(LastPosition, Position) < HalfThickness * HalfThickness) return;
        if (!casts.FindGround(LastPosition, Position, out var point, out var normal)) return;

        // A little less than half its thickness above the ground, it surely touches it.
        Body.Position = point + normal * (HalfThickness * 0.9f);
    }

    /// <summary>
    /// Called in every inner step. The library starts each one with the pressures of the last, so piles only lie still if the bodies are
    /// accelerated equally in each.
    /// </summary>
    public void ApplyAcceleration(float duration)
    {
        if (Body.IsActive) Body.Data.Velocity += Acceleration * FreeAxes * duration;
    }

    private void LockAxes()
    {
        appliedConstraints = Settings.Constraints;
        Body.AllowedMotion =
            (FreeAxes.X > 0 ? MotionAxes.LinearX : 0)
            | (FreeAxes.Y > 0 ? MotionAxes.LinearY : 0)
            | (FreeAxes.Z > 0 ? MotionAxes.LinearZ : 0)
            | (FreeRotations.X > 0 ? MotionAxes.AngularX : 0)
            | (FreeRotations.Y > 0 ? MotionAxes.AngularY : 0)
            | (FreeRotations.Z > 0 ? MotionAxes.AngularZ : 0);
    }
}
