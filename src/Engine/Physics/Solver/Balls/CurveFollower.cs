using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Leads balls round curves that are made of flat pieces. At each bend, a ball would lose the part of its speed that points into the next
/// piece. Over the many small bends of a tube that would add up, although a truly round tube costs no speed.
/// </summary>
internal static class CurveFollower
{
    /// <summary>The cosine of the sharpest bend that still counts as part of a curve: 16 degrees, a tube of 23 sides.</summary>
    private const float SharpestBend = 0.961f;

    /// <summary>The sine of the same angle, between the ball's way and the next piece.</summary>
    private const float SteepestEntry = 0.276f;

    private const float SlowestTurn = 0.001f;

    public static void Turn(Span<BallContact> contacts, float time)
    {
        foreach (ref var contact in contacts)
        {
            var ball = contact.Ball;
            if (!contact.Face || Vector3.Dot(ball.LastSupport, contact.Normal) < SharpestBend) continue;

            // Only the velocity at the end of the last inner step counts. The forces of this step also push the ball into the
            // ground, and that push must not become speed.
            var coming = ball.LastLinear - contact.GroundVelocity;
            var closing = -Vector3.Dot(coming, contact.Normal);
            if (closing < SlowestTurn || closing * time < contact.Gap || closing > SteepestEntry * coming.Length()) continue;

            // The velocity is only turned into the new plane, so a ball that rolls along the bend keeps its direction.
            var along = Vector3.Normalize(coming + contact.Normal * closing) * coming.Length();
            var bend = Between(coming, along);
            ball.Linear += along - coming;
            ball.Angular = Vector3.Transform(ball.Angular, bend);
            ball.Push = contact.Normal * (-Math.Max(contact.Gap, 0) / time);
            ball.LastSupport = contact.Normal;
            ball.LastLinear = contact.GroundVelocity + along;
            contact.Before = contact.GroundVelocity - ball.Linear;
        }
    }

    /// <summary>Remembers the ground that carries each ball most.</summary>
    public static void Remember(ReadOnlySpan<BallContact> contacts, List<Ball> balls)
    {
        foreach (var ball in balls) ball.LastSupport = Vector3.Zero;

        Ball? last = null;
        var most = 0f;
        foreach (ref readonly var contact in contacts)
        {
            if (contact.Ball != last) most = 0;
            last = contact.Ball;
            if (contact.OtherBall != null || contact.Pressure <= most) continue;
            most = contact.Pressure;
            contact.Ball.LastSupport = contact.Normal;
        }
    }

    /// <summary>The shortest rotation that takes one vector into another of the same length.</summary>
    private static Quaternion Between(Vector3 from, Vector3 to) =>
        Quaternion.Normalize(new Quaternion(Vector3.Cross(from, to), from.LengthSquared() + Vector3.Dot(from, to)));
}
