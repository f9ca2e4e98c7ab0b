using System.Numerics;
using Jitter2;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A crate, shard or other thing that falls and tumbles; the library solves its contacts.</summary>
internal sealed class LooseBody : MovingBody
{
    private JSymmetricMatrix inertia;
    private BodyConstraints constraints;

    public LooseBody(int id, BodySettings settings, World world) : base(id, settings)
    {
        Body = world.CreateRigidBody();

        // Pull, drag and spin limit are ours: the library adds forces one step late and has no limit on spin.
        Body.AffectedByGravity = false;
        Body.Damping = (0, 0);
        Weigh();
    }

    public RigidBody Body { get; }

    /// <summary>Half of the thickness of its thinnest part: flying farther in one go it could pass through a wall.</summary>
    public float Thickness { get; private set; }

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

    protected override Vector3 Ease(Vector3 torque) => JVector.Transform(torque, Body.Data.InverseInertiaWorld.ToMatrix());

    /// <summary>The parts changed: finds the mass centre anew without moving the body.</summary>
    public void Weigh()
    {
        var origin = Origin;
        MassOf.Parts(Parts, out var centre, out inertia);
        Centre = centre;
        Thickness = float.PositiveInfinity;
        foreach (var part in Parts)
        {
            var size = part.Solid.Form.Max - part.Solid.Form.Min;
            if (!part.Solid.IsTrigger) Thickness = MathF.Min(Thickness, MathF.Min(size.X, MathF.Min(size.Y, size.Z)) / 2);
        }

        SetMass();
        Body.Position = origin + Vector3.Transform(centre, Orientation);
    }

    private void SetMass() => Body.SetMassInertia(JSymmetricMatrix.Multiply(inertia, Settings.Mass), Settings.Mass);

    public override void Place(Vector3 origin, Quaternion orientation)
    {
        Body.Orientation = orientation;
        Body.Position = origin + Vector3.Transform(Centre, orientation);
        MoveParts();
    }

    /// <summary>Brings the solids to where the library has moved the body.</summary>
    public void MoveParts()
    {
        var (origin, orientation) = (Origin, Orientation);
        foreach (var part in Parts)
            part.Solid.SetPose(origin + Vector3.Transform(part.Place, orientation), orientation * part.Turn);
    }

    public void Wake() => Body.SetActivationState(true);

    public override void ApplyForces(float time)
    {
        if (Body.Mass != Settings.Mass) SetMass();
        if (constraints != Settings.Constraints) Lock();

        // Its weight alone does not wake a crate that has come to rest.
        if (!Body.IsActive && !PulledAnew)
        {
            ForgetForces();
            return;
        }

        if (!Body.IsActive) Wake();
        base.ApplyForces(time);
    }

    private void Lock()
    {
        constraints = Settings.Constraints;
        var ways = Free(constraints, BodyConstraints.FreezePositionX, BodyConstraints.FreezePositionY, BodyConstraints.FreezePositionZ);
        var turns = Free(constraints, BodyConstraints.FreezeRotationX, BodyConstraints.FreezeRotationY, BodyConstraints.FreezeRotationZ);
        Body.AllowedMotion =
            (ways.X > 0 ? MotionAxes.LinearX : 0) | (ways.Y > 0 ? MotionAxes.LinearY : 0) | (ways.Z > 0 ? MotionAxes.LinearZ : 0) |
            (turns.X > 0 ? MotionAxes.AngularX : 0) | (turns.Y > 0 ? MotionAxes.AngularY : 0) | (turns.Z > 0 ? MotionAxes.AngularZ : 0);
    }
}
