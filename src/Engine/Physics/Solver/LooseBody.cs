using System.Numerics;
using Jitter2;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Any dynamic body except marbles, for example a crate or a shard of a broken object. Jitter solves its contacts.</summary>
internal sealed class LooseBody : MovingBody
{
    private JSymmetricMatrix inertia;
    private BodyConstraints appliedConstraints;

    public LooseBody(int id, BodySettings settings, World world) : base(id, settings)
    {
        JitterBody = world.CreateRigidBody();

        // This class applies forces, drag and the spin limit itself, because Jitter adds forces one step late and has no spin limit.
        JitterBody.AffectedByGravity = false;
        JitterBody.Damping = (0, 0);
        UpdateFromParts();
    }

    /// <summary>The body in Jitter's world.</summary>
    public RigidBody JitterBody { get; }

    public bool IsAwake => JitterBody.IsActive;

    /// <summary>Half the thickness of the thinnest part. A body that moves farther than this in one substep can tunnel.</summary>
    public float HalfThickness { get; private set; }

    /// <summary>Centre of mass before the current substep.</summary>
    public Vector3 LastPosition;

    /// <summary>Bodies connected to this one by a joint. Contacts with them are ignored, because limbs overlap at their joints.</summary>
    public HashSet<LooseBody> JointedTo { get; } = [];

    public override Vector3 Position => JitterBody.Data.Position;
    public override Quaternion Orientation => JitterBody.Data.Orientation;

    public override Vector3 Velocity
    {
        get => JitterBody.Data.Velocity;
        set
        {
            JitterBody.Data.Velocity = value;
            if (!IsAwake && value != Vector3.Zero) Wake();
        }
    }

    public override Vector3 AngularVelocity
    {
        get => JitterBody.Data.AngularVelocity;
        set
        {
            JitterBody.Data.AngularVelocity = value;
            if (!IsAwake && value != Vector3.Zero) Wake();
        }
    }

    protected override Vector3 AngularAccelerationBy(Vector3 torque) =>
        JVector.Transform(torque, JitterBody.Data.InverseInertiaWorld.ToMatrix());

    /// <summary>Updates everything that depends on the shapes of the parts: centre of mass, inertia and thickness.</summary>
    public void UpdateFromParts()
    {
        var origin = Origin;
        MassProperties.Compute(Parts, out var center, out inertia);
        Center = center;
        HalfThickness = float.PositiveInfinity;
        foreach (var part in Parts)
        {
            var size = part.Solid.Shape.Max - part.Solid.Shape.Min;
            var thinnestSide = MathF.Min(size.X, MathF.Min(size.Y, size.Z));
            if (!part.Solid.IsTrigger) HalfThickness = MathF.Min(HalfThickness, thinnestSide / 2);
        }

        SetMass();

        // Jitter's position is the centre of mass. It changes with the parts, while the origin stays where it is.
        JitterBody.Position = origin + Vector3.Transform(center, Orientation);
    }

    private void SetMass()
    {
        // Lighter bodies keep the inertia of this mass, so that they aren't too easy to turn.
        var massForInertia = MathF.Max(Settings.Mass, 0.01f);
        JitterBody.SetMassInertia(JSymmetricMatrix.Multiply(inertia, massForInertia), Settings.Mass);
    }

    public override void Place(Vector3 origin, Quaternion orientation)
    {
        JitterBody.Orientation = orientation;
        JitterBody.Position = origin + Vector3.Transform(Center, orientation);
    }

    /// <summary>Moves the solids to the pose that Jitter has given the body.</summary>
    public void MoveParts()
    {
        var (origin, orientation) = (Origin, Orientation);
        foreach (var part in Parts)
            part.Solid.SetPose(origin + Vector3.Transform(part.Position, orientation), orientation * part.Rotation);
    }

    public void Wake() => JitterBody.SetActivationState(true);

    /// <summary>Prepares the body for a step, and wakes it if the forces on it have changed.</summary>
    public void ApplyForces(float duration)
    {
        if (JitterBody.Mass != Settings.Mass) SetMass();

        // Constant forces such as gravity don't wake a body that has come to rest.
        if (!IsAwake && !HasNewForces)
        {
            JitterBody.Data.Velocity = JitterBody.Data.AngularVelocity = default;
            ClearForces();
            return;
        }

        if (!IsAwake) Wake();

        // Leave out the acceleration here, because each substep adds its share in ApplyAcceleration.
        ApplyForces(duration, accelerationDuration: 0);
        if (appliedConstraints != Settings.Constraints) LockAxes();
    }

    /// <summary>If the body has tunnelled through thin ground, moves it back to the surface that it should have hit.</summary>
    public void UndoTunnelling(Caster casts)
    {
        if (Vector3.DistanceSquared(LastPosition, Position) < HalfThickness * HalfThickness) return;
        if (!casts.FindGround(LastPosition, Position, out var point, out var normal)) return;

        // At slightly less than half its thickness from the surface, the body overlaps it and gets a contact.
        JitterBody.Position = point + normal * (HalfThickness * 0.9f);
    }

    /// <summary>
    /// Applies the acceleration for one substep. Jitter starts each substep with the contact impulses of the previous one, so stacks only
    /// come to rest if every substep adds the same velocity.
    /// </summary>
    public void ApplyAcceleration(float duration)
    {
        if (IsAwake) JitterBody.Data.Velocity += Acceleration * FreeAxes * duration;
    }

    private void LockAxes()
    {
        appliedConstraints = Settings.Constraints;
        JitterBody.AllowedMotion =
            (FreeAxes.X > 0 ? MotionAxes.LinearX : 0)
            | (FreeAxes.Y > 0 ? MotionAxes.LinearY : 0)
            | (FreeAxes.Z > 0 ? MotionAxes.LinearZ : 0)
            | (FreeRotations.X > 0 ? MotionAxes.AngularX : 0)
            | (FreeRotations.Y > 0 ? MotionAxes.AngularY : 0)
            | (FreeRotations.Z > 0 ? MotionAxes.AngularZ : 0);
    }
}
