using System.Numerics;
using Jitter2.Dynamics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A marble. Its contacts with ground and other marbles are solved here, not by the library.</summary>
internal sealed class Ball(int id, BodySettings settings, Solid solid) : MovingBody(id, settings)
{
    private Vector3 position;
    private Quaternion orientation = Quaternion.Identity;

    /// <summary>The current motion; fields, since the solver changes them many times in each inner step.</summary>
    public Vector3 Linear, Angular;

    /// <summary>Moves the ball out of what it overlaps during one inner step, then is forgotten: getting free gives no speed.</summary>
    public Vector3 Push;

    /// <summary>Where the centre last was outside of all solids.</summary>
    public Vector3 LastFree;

    /// <summary>The velocity and the normal of the ground with which the last inner step ended; no normal in the air.</summary>
    public Vector3 LastLinear, LastSupport;

    /// <summary>What a push changes; 0 for a ball whose place is locked on all axes.</summary>
    public float InverseMass { get; private set; } = 1 / settings.Mass;

    /// <summary>1 for each free axis, 0 for a locked one.</summary>
    private Vector3 freeWays = Vector3.One, freeTurns = Vector3.One;
    private bool locked;

    public Solid Solid => solid;

    public float Radius { get; private set; } = ((BallForm)solid.Form).Radius;

    /// <summary>Touched anything in the last step.</summary>
    public bool Touching;

    /// <summary>Its stand-in for the library, made when the ball first meets a crate or shard.</summary>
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

    /// <summary>Rolling resistance, in effect: a ball in the air keeps its spin, or every landing would cost speed.</summary>
    protected override float SpinDrag => Touching ? Settings.AngularDrag : 0;

    protected override Vector3 Ease(Vector3 torque) => torque / (0.4f * Settings.Mass * Radius * Radius);

    /// <summary>The collider changed its size or its place on the body.</summary>
    public void Reshape(Vector3 centre)
    {
        var origin = Origin;
        Centre = centre;
        Radius = ((BallForm)solid.Form).Radius;
        position = origin + Vector3.Transform(centre, orientation);
    }

    public override void Place(Vector3 origin, Quaternion turn)
    {
        orientation = turn;
        position = LastFree = origin + Vector3.Transform(Centre, turn);
        LastSupport = Vector3.Zero;
        solid.SetPose(position, turn);
    }

    public override void ApplyForces(float time)
    {
        base.ApplyForces(time);
        var constraints = Settings.Constraints;
        locked = constraints != BodyConstraints.None;
        freeWays = Free(constraints, BodyConstraints.FreezePositionX, BodyConstraints.FreezePositionY, BodyConstraints.FreezePositionZ);
        freeTurns = Free(constraints, BodyConstraints.FreezeRotationX, BodyConstraints.FreezeRotationY, BodyConstraints.FreezeRotationZ);
        InverseMass = freeWays == Vector3.Zero ? 0 : 1 / Settings.Mass;
        HoldLocked();
    }

    public void HoldLocked()
    {
        if (!locked) return;
        Linear *= freeWays;
        Push *= freeWays;
        Angular *= freeTurns;
    }

    public void Move(float time)
    {
        position += (Linear + Push) * time;
        orientation = Turned(orientation, Angular, time);
        solid.SetPose(position, orientation);
    }

    public static Quaternion Turned(Quaternion from, Vector3 spin, float time)
    {
        var speed = spin.Length();
        if (speed < 1e-6f) return from;
        return Quaternion.Normalize(Quaternion.CreateFromAxisAngle(spin / speed, speed * time) * from);
    }
}
