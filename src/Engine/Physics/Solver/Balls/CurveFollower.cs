using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Leads balls round curves that are made of flat pieces. At each bend, a ball would lose the part of its speed that points into the next
/// piece. Over the many small bends of a tube that would add up, although a truly round tube costs no speed.
/// </summary>
internal static class CurveFollower
{
    /// <summary>The cosine of the sharpest bend that still counts as part of a curve: 16 degrees, a tube of 23 sides.</summary>
    private const float MinBendCosine = 0.961f;

    /// <summary>The sine of the same angle, between the ball's way and the next piece.</summary>
    private const float MaxEntrySine = 0.276f;

    private const float MinTurnSpeed = 0.001f;

    /// <summary>Turns the velocity of each ball that rolls from one piece of a curve onto the next.</summary>
    public static void TurnBalls(Span<BallContact> contacts, float duration)
    {
        foreach (ref var contact in contacts)
        {
            var ball = contact.Ball;
            if (!contact.IsOnFace || Vector3.Dot(ball.LastGroundNormal, contact.Normal) < MinBendCosine) continue;

            // Only the velocity at the end of the last inner step counts. The forces of this step also push the ball into the
            // ground, and that push must not become speed.
            var arrival = ball.LastLinear - contact.GroundVelocity;
            var closingSpeed = -Vector3.Dot(arrival, contact.Normal);
            var isOutOfReach = closingSpeed < MinTurnSpeed || closingSpeed * duration < contact.Gap;
            if (isOutOfReach || closingSpeed > MaxEntrySine * arrival.Length()) continue;

            // The velocity is only turned into the new plane, so a ball that rolls along the bend keeps its direction.
            var departure = Vector3.Normalize(arrival + contact.Normal * closingSpeed) * arrival.Length();
            var bend = RotationBetween(arrival, departure);
            ball.Linear += departure - arrival;
            ball.Angular = Vector3.Transform(ball.Angular, bend);

            // The turned velocity no longer takes the ball down to the piece, so a push does.
            ball.PushVelocity = contact.Normal * (-Math.Max(contact.Gap, 0) / duration);
            ball.LastGroundNormal = contact.Normal;
            ball.LastLinear = contact.GroundVelocity + departure;
            contact.ApproachVelocity = contact.GroundVelocity - ball.Linear;
        }
    }

    /// <summary>Remembers the ground that carries each ball most.</summary>
    public static void RememberGround(ReadOnlySpan<BallContact> contacts, List<Ball> balls)
    {
        foreach (var ball in balls) ball.LastGroundNormal = Vector3.Zero;

        Ball? lastBall = null;
        var highestPressure = 0f;
        foreach (ref readonly var contact in contacts)
        {
            if (contact.Ball != lastBall) highestPressure = 0;
            lastBall = contact.Ball;
            if (contact.OtherBall != null || contact.Pressure <= highestPressure) continue;
            highestPressure = contact.Pressure;
            contact.Ball.LastGroundNormal = contact.Normal;
        }
    }

    /// <summary>
    /// The shortest rotation that takes one vector into another of the same length. A quaternion holds half the angle, which is what adding
    /// the squared length to the dot product gives.
    /// </summary>
    private static Quaternion RotationBetween(Vector3 from, Vector3 to) =>
        Quaternion.Normalize(new Quaternion(Vector3.Cross(from, to), from.LengthSquared() + Vector3.Dot(from, to)));
}
