using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A ball or crate: something with mass that forces can move.</summary>
internal abstract class MovingBody(int id, BodySettings settings)
{
    /// <summary>
    /// The speed limit along each axis. Nothing in a level gets half as fast, and higher speeds would need more and more inner steps.
    /// </summary>
    private const float SpeedLimit = 1000;

    private Vector3 nextAcceleration;
    private Vector3 nextSpinAcceleration;

    public readonly int Id = id;

    public BodySettings Settings { get; } = settings;

    /// <summary>Everything that moves with the body, triggers included.</summary>
    public List<Part> Parts { get; } = [];

    /// <summary>The mass centre relative to <see cref="Origin"/>, in the body's own space.</summary>
    public Vector3 Center { get; protected set; }

    /// <summary>Where the mass centre is.</summary>
    public abstract Vector3 Position { get; }
    public abstract Quaternion Orientation { get; }
    public abstract Vector3 Velocity { get; set; }
    public abstract Vector3 AngularVelocity { get; set; }

    public Vector3 Origin => Position - Vector3.Transform(Center, Orientation);

    /// <summary>By all forces of this step.</summary>
    public Vector3 Acceleration { get; private set; }

    public abstract void Place(Vector3 origin, Quaternion orientation);

    protected abstract Vector3 AngularAccelerationBy(Vector3 torque);

    public void AddForce(Vector3 force, ForceMode mode)
    {
        var dependsOnMass = mode is ForceMode.Force or ForceMode.Impulse;
        var change = dependsOnMass ? force / Settings.Mass : force;
        if (mode is ForceMode.Impulse or ForceMode.VelocityChange) Velocity += change;
        else nextAcceleration += change;
    }

    public void AddTorque(Vector3 torque, ForceMode mode)
    {
        var dependsOnMass = mode is ForceMode.Force or ForceMode.Impulse;
        var change = dependsOnMass ? AngularAccelerationBy(torque) : torque;
        if (mode is ForceMode.Impulse or ForceMode.VelocityChange) AngularVelocity += change;
        else nextSpinAcceleration += change;
    }

    /// <summary>1 for each free axis of the world, 0 for a locked one.</summary>
    protected Vector3 FreeAxes { get; private set; } = Vector3.One;
    protected Vector3 FreeRotations { get; private set; } = Vector3.One;

    /// <summary>Turns the forces of a step into velocity.</summary>
    /// <param name="accelerationDuration">The time for which <see cref="Acceleration"/> acts now; 0 if the inner steps apply it.</param>
    protected void ApplyForces(float duration, float accelerationDuration)
    {
        var locked = Settings.Constraints;
        FreeAxes = FreeOf(locked, BodyConstraints.FreezePositionX, BodyConstraints.FreezePositionY, BodyConstraints.FreezePositionZ);
        FreeRotations = FreeOf(locked, BodyConstraints.FreezeRotationX, BodyConstraints.FreezeRotationY, BodyConstraints.FreezeRotationZ);

        var maxAcceleration = new Vector3(SpeedLimit / duration);
        Acceleration = Vector3.Clamp(nextAcceleration, -maxAcceleration, maxAcceleration);
        var slowdown = Math.Max(0, 1 - Settings.Drag * duration);
        var velocity = (Velocity + Acceleration * accelerationDuration) * slowdown * FreeAxes;
        Velocity = Vector3.Clamp(velocity, new Vector3(-SpeedLimit), new Vector3(SpeedLimit));

        var spinSlowdown = Math.Max(0, 1 - SpinDrag * duration);
        var spin = (AngularVelocity + nextSpinAcceleration * duration) * spinSlowdown * FreeRotations;
        var spinSpeed = spin.Length();
        AngularVelocity = spinSpeed > Settings.MaxSpin ? spin * (Settings.MaxSpin / spinSpeed) : spin;

        ForgetForces();
    }

    private static Vector3 FreeOf(BodyConstraints locked, BodyConstraints x, BodyConstraints y, BodyConstraints z) =>
        locked == BodyConstraints.None ? Vector3.One : new(locked.HasFlag(x) ? 0 : 1, locked.HasFlag(y) ? 0 : 1, locked.HasFlag(z) ? 0 : 1);

    /// <summary>Whether the forces differ from those of the last step in which the body was awake.</summary>
    protected bool HasNewForces => (nextAcceleration - Acceleration).LengthSquared() > 1e-6f || nextSpinAcceleration != Vector3.Zero;

    protected void ForgetForces() => nextAcceleration = nextSpinAcceleration = Vector3.Zero;

    protected virtual float SpinDrag => Settings.AngularDrag;

    /// <summary>Takes over the pose, velocities and forces of the body that this one replaces because its colliders have changed.</summary>
    public void ContinueFrom(MovingBody previous)
    {
        Place(previous.Origin, previous.Orientation);
        Velocity = previous.Velocity;
        AngularVelocity = previous.AngularVelocity;
        nextAcceleration = previous.nextAcceleration;
        nextSpinAcceleration = previous.nextSpinAcceleration;
    }
}
