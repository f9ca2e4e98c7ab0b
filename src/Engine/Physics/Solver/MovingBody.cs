using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A ball or crate: something with mass that forces can move.</summary>
internal abstract class MovingBody(int id, BodySettings settings)
{
    private Vector3 acceleration;
    private Vector3 spinAcceleration;

    public readonly int Id = id;

    public BodySettings Settings { get; } = settings;

    /// <summary>Everything that moves with the body, triggers included.</summary>
    public List<Part> Parts { get; } = [];

    /// <summary>The mass centre as seen from the point that its owner calls the body's position.</summary>
    public Vector3 Centre { get; protected set; }

    /// <summary>Where the mass centre is.</summary>
    public abstract Vector3 Position { get; }
    public abstract Quaternion Orientation { get; }
    public abstract Vector3 Velocity { get; set; }
    public abstract Vector3 AngularVelocity { get; set; }

    public Vector3 Origin => Position - Vector3.Transform(Centre, Orientation);

    /// <summary>What all forces together added to the velocity in this step, for each second.</summary>
    public Vector3 Pull { get; private set; }

    /// <summary>Puts the body somewhere else; nothing between the two places is hit.</summary>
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

    /// <summary>Turns all forces of a step into velocity, once and before the inner steps: flight then follows the plain one-step-a-point preview.</summary>
    public virtual void ApplyForces(float time)
    {
        Pull = acceleration;
        Velocity = (Velocity + acceleration * time) * Math.Max(0, 1 - Settings.Drag * time);

        var spin = (AngularVelocity + spinAcceleration * time) * Math.Max(0, 1 - SpinDrag * time);
        var speed = spin.Length();
        AngularVelocity = speed > Settings.MaxSpin ? spin * (Settings.MaxSpin / speed) : spin;

        ForgetForces();
    }

    /// <summary>Other forces than in the last step that it took part in.</summary>
    protected bool PulledAnew => (acceleration - Pull).LengthSquared() > 1e-6f || spinAcceleration != Vector3.Zero;

    protected void ForgetForces() => acceleration = spinAcceleration = Vector3.Zero;

    protected virtual float SpinDrag => Settings.AngularDrag;

    /// <summary>Takes over the motion of the body that stood for the same thing before its colliders changed.</summary>
    public void GoOnFrom(MovingBody before)
    {
        Place(before.Origin, before.Orientation);
        Velocity = before.Velocity;
        AngularVelocity = before.AngularVelocity;
        acceleration = before.acceleration;
        spinAcceleration = before.spinAcceleration;
    }

    protected static Vector3 Free(BodyConstraints constraints, BodyConstraints x, BodyConstraints y, BodyConstraints z) =>
        new(constraints.HasFlag(x) ? 0 : 1, constraints.HasFlag(y) ? 0 : 1, constraints.HasFlag(z) ? 0 : 1);
}
