using System.Numerics;
using Jitter2.Dynamics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A marble. Its contacts with ground and other marbles are solved here, not by the library.</summary>
public sealed class Ball : MovingBody
{
    /// <summary>Velocities while contacts are solved; written back to the body before it moves.</summary>
    internal Vector3 Linear, Angular;

    /// <summary>Moves the ball out of what it overlaps during one inner step, then is forgotten: getting free gives no speed.</summary>
    internal Vector3 Push;

    /// <summary>Where the centre last was outside of all solids.</summary>
    internal Vector3 LastFree;

    /// <summary>The velocity and the normal of the ground with which the last inner step ended; no normal in the air.</summary>
    internal Vector3 LastLinear, LastSupport;

    internal Ball(RigidBody body, int id, float radius) : base(body, id)
    {
        Radius = radius;
        MaxSpin = float.PositiveInfinity;
        Surface = Surface.Marble();
        LastFree = Position;
        body.DeactivationTime = TimeSpan.MaxValue;
    }

    public float Radius { get; }

    /// <summary>The part of its weight with which level ground brakes the rolling ball.</summary>
    public float RollingFriction { get; set; }

    /// <summary>Touched anything in the last step.</summary>
    public bool Touching { get; internal set; }

    /// <summary>Held by other code, like a ball on a catapult's arm: it pushes others but nothing moves it.</summary>
    public bool Held { get; set; }

    internal float InverseMass => Held ? 0 : 1 / Mass;

    /// <summary>Rolling resistance, in effect: a ball in the air keeps its spin, or every landing would cost speed.</summary>
    private protected override float SpinDrag => Touching ? AngularDrag : 0;

    /// <summary>Puts the ball somewhere else; nothing between the two places is hit.</summary>
    public void Place(Vector3 position)
    {
        Body.Position = position;
        LastFree = position;
        LastSupport = Vector3.Zero;
    }

    internal override void ApplyForces(float time)
    {
        if (!Held) base.ApplyForces(time);
    }

    internal void ReadMotion()
    {
        RememberVelocity();
        ref var data = ref Body.Data;
        Linear = data.Velocity;
        Angular = data.AngularVelocity;
        Push = Vector3.Zero;
    }

    /// <summary>Hands the library the velocity to move with; a held ball stays where its holder puts it.</summary>
    internal void SetOff()
    {
        ref var data = ref Body.Data;
        data.Velocity = Held ? Vector3.Zero : Linear + Push;
        data.AngularVelocity = Held ? Vector3.Zero : Angular;
    }

    /// <summary>Takes back the push out of overlaps and keeps what crates and shards did to the ball meanwhile.</summary>
    internal void Arrive()
    {
        if (Held) return;

        ref var data = ref Body.Data;
        Linear = (Vector3)data.Velocity - Push;
        Angular = data.AngularVelocity;
    }

    internal void WriteMotion()
    {
        ref var data = ref Body.Data;
        data.Velocity = LastLinear = Linear;
        data.AngularVelocity = Angular;
    }
}
