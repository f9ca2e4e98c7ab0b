using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>One place where a ball touches, or is about to touch, something during an inner step.</summary>
internal struct BallContact
{
    public Ball Ball;
    public Solid Other;

    /// <summary>The other ball; null if the other solid is something else.</summary>
    public Ball? OtherBall;

    /// <summary>From the ball's centre to the point.</summary>
    public Vector3 Offset;

    /// <summary>From the other solid towards the ball.</summary>
    public Vector3 Normal;

    /// <summary>How far the ball may still move against the normal; negative when it overlaps.</summary>
    public float Gap;

    /// <summary>Whether the point lies on a flat side, not on an edge or corner.</summary>
    public bool IsOnFace;

    /// <summary>The velocity of the ground at the point; zero unless the ground moves.</summary>
    public Vector3 GroundVelocity;

    /// <summary>The velocity of the other solid relative to the ball, before any contact was solved.</summary>
    public Vector3 ApproachVelocity;

    public Grip Grip;

    /// <summary>The speed at which the ball has to leave again.</summary>
    public float ReboundSpeed;

    /// <summary>The impulses given so far: along the normal, and along the surface.</summary>
    public float Pressure;
    public Vector3 Friction;

    /// <summary>For getting out of an overlap: the speed that the ball needs, and the impulse given so far.</summary>
    public float PushWanted;
    public float PushGiven;

    /// <summary>The solver's count when this contact was last solved. It is solved again as soon as one of its balls has changed.</summary>
    public long SolvedAt;

    public readonly bool IsDue => Ball.ChangedAt > SolvedAt || OtherBall?.ChangedAt > SolvedAt;

    public readonly float InverseMass => Ball.InverseMass + (OtherBall?.InverseMass ?? 0);
}
