using System.Numerics;
using Jitter2.Dynamics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A collider with mass that forces can move.</summary>
public abstract class MovingBody : Collider
{
    private Vector3 acceleration;
    private Vector3 spinAcceleration;
    private Vector3 velocityBefore;

    private protected MovingBody(RigidBody body, int id) : base(body, id)
    {
        // Pull, drag and spin limit are ours: the library adds forces one step late and has no limit on spin.
        body.AffectedByGravity = false;
        body.Damping = (0, 0);
    }

    public float Mass => Body.Mass;

    /// <summary>Pulls in every step, like the weight of a ball.</summary>
    public Vector3 ConstantForce { get; set; }

    public float Drag { get; set; }

    public float AngularDrag { get; set; }

    /// <summary>The fastest spin in radians a second.</summary>
    public float MaxSpin { get; set; } = 7;

    public Vector3 Velocity
    {
        get => Body.Data.Velocity;
        set => Body.Velocity = Finite(value);
    }

    public Vector3 AngularVelocity
    {
        get => Body.Data.AngularVelocity;
        set => Body.AngularVelocity = Finite(value);
    }

    internal override Vector3 VelocityBefore => velocityBefore;

    internal void RememberVelocity() => velocityBefore = Body.Data.Velocity;

    public void AddForce(Vector3 push, ForceMode mode = ForceMode.Force)
    {
        if (mode is ForceMode.Force or ForceMode.Impulse) push /= Mass;
        if (mode is ForceMode.Impulse or ForceMode.VelocityChange) Velocity += push;
        else acceleration += Finite(push);
    }

    public void AddTorque(Vector3 push, ForceMode mode = ForceMode.Force)
    {
        if (mode is ForceMode.Force or ForceMode.Impulse) push = Vector3.TransformNormal(push, InverseInertia);
        if (mode is ForceMode.Impulse or ForceMode.VelocityChange) AngularVelocity += push;
        else spinAcceleration += Finite(push);
    }

    /// <summary>Turns all forces of a step into velocity, once and before the inner steps: flight then follows the plain one-step-a-point preview.</summary>
    internal virtual void ApplyForces(float time)
    {
        var velocity = Velocity + (acceleration + ConstantForce / Mass) * time;
        Velocity = velocity * Math.Max(0, 1 - Drag * time);

        var spin = (AngularVelocity + spinAcceleration * time) * Math.Max(0, 1 - SpinDrag * time);
        var speed = spin.Length();
        AngularVelocity = speed > MaxSpin ? spin * (MaxSpin / speed) : spin;

        acceleration = spinAcceleration = Vector3.Zero;
    }

    private protected virtual float SpinDrag => AngularDrag;

    private Matrix4x4 InverseInertia
    {
        get
        {
            var i = Body.Data.InverseInertiaWorld;
            return new Matrix4x4(i.M11, i.M21, i.M31, 0, i.M12, i.M22, i.M32, 0, i.M13, i.M23, i.M33, 0, 0, 0, 0, 1);
        }
    }

    /// <summary>One value that is not a number would spread to everything it touches; it stops here, where the culprit is on the stack.</summary>
    private static Vector3 Finite(Vector3 value) =>
        float.IsFinite(value.X + value.Y + value.Z) ? value : throw new ArgumentException($"Not a finite push or velocity: {value}.");
}
