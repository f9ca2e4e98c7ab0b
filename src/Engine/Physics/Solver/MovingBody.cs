using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A dynamic body: either a <see cref="Ball"/> or a <see cref="LooseBody"/>.</summary>
internal abstract class MovingBody(int id, BodySettings settings)
{
    /// <summary>Maximum speed along each axis. Faster bodies would need too many substeps. Levels stay below half of it.</summary>
    private const float SpeedLimit = 1000;

    /// <summary>Accelerations by the forces and torques that were added for the next step.</summary>
    private Vector3 pendingAcceleration;
    private Vector3 pendingSpinAcceleration;

    public readonly int Id = id;

    public BodySettings Settings { get; } = settings;

    /// <summary>The solids that move with the body, including triggers.</summary>
    public List<Part> Parts { get; } = [];

    /// <summary>Centre of mass relative to <see cref="Origin"/>, in the body's local space.</summary>
    public Vector3 Center { get; protected set; }

    /// <summary>Centre of mass in world space.</summary>
    public abstract Vector3 Position { get; }
    public abstract Quaternion Orientation { get; }
    public abstract Vector3 Velocity { get; set; }
    public abstract Vector3 AngularVelocity { get; set; }

    /// <summary>Position of the scene object in world space.</summary>
    public Vector3 Origin => Position - Vector3.Transform(Center, Orientation);

    /// <summary>Acceleration by all forces of the current step.</summary>
    public Vector3 Acceleration { get; private set; }

    public abstract void Place(Vector3 origin, Quaternion orientation);

    protected abstract Vector3 AngularAccelerationBy(Vector3 torque);

    public void AddForce(Vector3 force, ForceMode mode)
    {
        var dependsOnMass = mode is ForceMode.Force or ForceMode.Impulse;
        var change = dependsOnMass ? force / Settings.Mass : force;
        if (mode is ForceMode.Impulse or ForceMode.VelocityChange) Velocity += change;
        else pendingAcceleration += change;
    }

    public void AddTorque(Vector3 torque, ForceMode mode)
    {
        var dependsOnMass = mode is ForceMode.Force or ForceMode.Impulse;
        var change = dependsOnMass ? AngularAccelerationBy(torque) : torque;
        if (mode is ForceMode.Impulse or ForceMode.VelocityChange) AngularVelocity += change;
        else pendingSpinAcceleration += change;
    }

    /// <summary>1 for each world axis along which the body can move, 0 for locked axes.</summary>
    protected Vector3 FreeAxes { get; private set; } = Vector3.One;
    protected Vector3 FreeRotations { get; private set; } = Vector3.One;

    /// <summary>Applies the pending forces, drag and speed limits to the velocities.</summary>
    /// <param name="accelerationDuration">How long <see cref="Acceleration"/> acts now. 0 if the substeps apply it instead.</param>
    protected void ApplyForces(float duration, float accelerationDuration)
    {
        var locked = Settings.Constraints;
        FreeAxes = FreeOf(locked, BodyConstraints.FreezePositionX, BodyConstraints.FreezePositionY, BodyConstraints.FreezePositionZ);
        FreeRotations = FreeOf(locked, BodyConstraints.FreezeRotationX, BodyConstraints.FreezeRotationY, BodyConstraints.FreezeRotationZ);

        var maxAcceleration = new Vector3(SpeedLimit / duration);
        Acceleration = Vector3.Clamp(pendingAcceleration, -maxAcceleration, maxAcceleration);
        var slowdown = Math.Max(0, 1 - Settings.Drag * duration);
        var velocity = (Velocity + Acceleration * accelerationDuration) * slowdown * FreeAxes;
        Velocity = Vector3.Clamp(velocity, new Vector3(-SpeedLimit), new Vector3(SpeedLimit));

        var spinSlowdown = Math.Max(0, 1 - SpinDrag * duration);
        var spin = (AngularVelocity + pendingSpinAcceleration * duration) * spinSlowdown * FreeRotations;
        var spinSpeed = spin.Length();
        AngularVelocity = spinSpeed > Settings.MaxSpin ? spin * (Settings.MaxSpin / spinSpeed) : spin;

        ClearForces();
    }

    private static Vector3 FreeOf(BodyConstraints locked, BodyConstraints x, BodyConstraints y, BodyConstraints z) =>
        locked == BodyConstraints.None ? Vector3.One : new(locked.HasFlag(x) ? 0 : 1, locked.HasFlag(y) ? 0 : 1, locked.HasFlag(z) ? 0 : 1);

    /// <summary>Whether the acceleration has changed since the body was last awake, or there is any torque.</summary>
    protected bool HasNewForces => (pendingAcceleration - Acceleration).LengthSquared() > 1e-6f || pendingSpinAcceleration != Vector3.Zero;

    protected void ClearForces() => pendingAcceleration = pendingSpinAcceleration = Vector3.Zero;

    protected virtual float SpinDrag => Settings.AngularDrag;

    /// <summary>Copies the pose, velocities and pending forces of the body that this one replaces.</summary>
    public void ContinueFrom(MovingBody previous)
    {
        Place(previous.Origin, previous.Orientation);
        Velocity = previous.Velocity;
        AngularVelocity = previous.AngularVelocity;
        pendingAcceleration = previous.pendingAcceleration;
        pendingSpinAcceleration = previous.pendingSpinAcceleration;
    }
}
