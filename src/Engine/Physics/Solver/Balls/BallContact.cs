using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A point where a ball touches something, or may touch it within the current substep.</summary>
internal struct BallContact
{
    public Ball Ball;
    public Solid Other;

    /// <summary>The other solid's ball. Null if the ball touches ground.</summary>
    public Ball? OtherBall;

    /// <summary>Contact point relative to the ball's centre.</summary>
    public Vector3 Offset;

    /// <summary>Points from the other solid towards the ball.</summary>
    public Vector3 Normal;

    /// <summary>Distance between the ball and the other solid along the normal. Negative if they overlap.</summary>
    public float Gap;

    /// <summary>Whether the point lies on a flat side, not on an edge or corner.</summary>
    public bool IsOnFace;

    /// <summary>Velocity of the ground at the contact point. Zero for static ground and other balls.</summary>
    public Vector3 GroundVelocity;

    /// <summary>Velocity of the other solid relative to the ball, before the contacts were solved.</summary>
    public Vector3 ApproachVelocity;

    public Grip Grip;

    /// <summary>Speed along the normal after a bounce. 0 if the ball doesn't bounce.</summary>
    public float ReboundSpeed;

    /// <summary>Accumulated impulse along the normal.</summary>
    public float Pressure;

    /// <summary>Accumulated impulse along the surface.</summary>
    public Vector3 Friction;

    /// <summary>Speed along the normal at which the ball has to leave an overlap.</summary>
    public float PushSpeed;

    /// <summary>Accumulated impulse on <see cref="Ball.PushVelocity"/>.</summary>
    public float PushImpulse;

    /// <summary>Time on the clock of <see cref="ContactSolver"/> at which this contact was last solved.</summary>
    public long SolvedAtTick;

    /// <summary>Whether the velocity of a ball has changed since this contact was last solved.</summary>
    public readonly bool NeedsSolving => Ball.ChangedAtTick > SolvedAtTick || OtherBall?.ChangedAtTick > SolvedAtTick;

    public readonly float InverseMass => Ball.InverseMass + (OtherBall?.InverseMass ?? 0);
}
