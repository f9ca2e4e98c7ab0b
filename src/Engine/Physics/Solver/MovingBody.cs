using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A ball or crate: something with mass that forces can move.</summary>
internal abstract class MovingBody(int id, BodySettings settings)
{
    /// <summary>
    /// The speed limit along each axis. Nothing in a level gets half as fast, and higher speeds would need more and more inner steps.
    /// </summary>
    private const float Fastest = 1000;

    private Vector3 acceleration;
    private Vector3 spinAcceleration;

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

    /// <summary>The acceleration by all forces of this step.</summary>
    public Vector3 Pull { get; private set; }

    public abstract void Place(Vector3 origin, Quaternion orientation);

    /// <summary>Turns a torque into an angular acceleration.</summary>
    protected abstract Vector3 Ease(Vector3 torque);

    public void AddForce(Vector3 push, ForceMode mode)
    {
        if (mode is ForceMode.Force or ForceMode.Impulse) push /= Settings.Mass;
        if (mode is ForceMode.Impulse or ForceMode.VelocityChange) Velocity += push;
        else acceleration += push;
    }

    public void AddTorque(Vector3 push, ForceMode mode)
    {
        if (mode is ForceMode.Force or ForceMode.Impulse) push = Ease(push);
        if (mode is ForceMode.Impulse or ForceMode.VelocityChange) AngularVelocity += push;
        else spinAcceleration += push;
    }

    /// <summary>1 for each free axis of the world, 0 for a locked one.</summary>
    protected Vector3 FreeWays { get; private set; } = Vector3.One;
    protected Vector3 FreeTurns { get; private set; } = Vector3.One;

    /// <summary>Turns the forces of a step into velocity.</summary>
    /// <param name="fall">The time for which the pull is applied now; 0 if the inner steps apply it.</param>
    protected void ApplyForces(float time, float fall)
    {
        var locked = Settings.Constraints;
        FreeWays = Free(locked, BodyConstraints.FreezePositionX, BodyConstraints.FreezePositionY, BodyConstraints.FreezePositionZ);
        FreeTurns = Free(locked, BodyConstraints.FreezeRotationX, BodyConstraints.FreezeRotationY, BodyConstraints.FreezeRotationZ);

        var most = new Vector3(Fastest / time);
        Pull = Vector3.Clamp(acceleration, -most, most);
        var velocity = (Velocity + Pull * fall) * Math.Max(0, 1 - Settings.Drag * time) * FreeWays;
        Velocity = Vector3.Clamp(velocity, new Vector3(-Fastest), new Vector3(Fastest));

        var spin = (AngularVelocity + spinAcceleration * time) * Math.Max(0, 1 - SpinDrag * time) * FreeTurns;
        var speed = spin.Length();
        AngularVelocity = speed > Settings.MaxSpin ? spin * (Settings.MaxSpin / speed) : spin;

        ForgetForces();
    }

    private static Vector3 Free(BodyConstraints locked, BodyConstraints x, BodyConstraints y, BodyConstraints z) =>
        locked == BodyConstraints.None ? Vector3.One : new(locked.HasFlag(x) ? 0 : 1, locked.HasFlag(y) ? 0 : 1, locked.HasFlag(z) ? 0 : 1);

    /// <summary>Whether the forces differ from those of the last step in which the body was awake.</summary>
    protected bool PulledAnew => (acceleration - Pull).LengthSquared() > 1e-6f || spinAcceleration != Vector3.Zero;

    protected void ForgetForces() => acceleration = spinAcceleration = Vector3.Zero;

    protected virtual float SpinDrag => Settings.AngularDrag;

    /// <summary>Takes over the pose, velocities and forces of the body that this one replaces because its colliders have changed.</summary>
    public void GoOnFrom(MovingBody before)
    {
        Place(before.Origin, before.Orientation);
        Velocity = before.Velocity;
        AngularVelocity = before.AngularVelocity;
        acceleration = before.acceleration;
        spinAcceleration = before.spinAcceleration;
    }
}
