using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Lets balls roll through curves made of flat pieces without losing speed. At each bend, a collision would remove the part of the velocity
/// that points into the next piece. Over the many bends of a tube, this would add up, although a truly round tube costs no speed.
/// </summary>
internal static class CurveFollower
{
    /// <summary>Cosine of the sharpest bend that still counts as a curve: 16 degrees, as in a tube with 23 sides.</summary>
    private const float MinBendCosine = 0.961f;

    /// <summary>Sine of the steepest angle, also 16 degrees, at which a ball can roll onto the next piece instead of hitting it.</summary>
    private const float MaxEntrySine = 0.276f;

    private const float MinClosingSpeed = 0.001f;

    /// <summary>Redirects each ball that rolls from one piece of a curve onto the next, so that it keeps its speed.</summary>
    public static void RedirectBalls(Span<BallContact> contacts, float duration)
    {
        foreach (ref var contact in contacts)
        {
            var ball = contact.Ball;
            var isSharpBend = Vector3.Dot(ball.GroundNormal, contact.Normal) < MinBendCosine;
            if (!contact.IsOnFace || isSharpBend) continue;

            // Use the velocity from the end of the previous substep. The current one already includes gravity, which would be turned into
            // extra speed.
            var oldVelocity = ball.PreviousLinear - contact.GroundVelocity;
            var speed = oldVelocity.Length();
            var closingSpeed = -Vector3.Dot(oldVelocity, contact.Normal);
            var isOutOfReach = closingSpeed < MinClosingSpeed || closingSpeed * duration < contact.Gap;
            var isTooSteep = closingSpeed > MaxEntrySine * speed;
            if (isOutOfReach || isTooSteep) continue;

            // Project the velocity onto the new piece, and restore its length. Only add the change to the current velocity, so that gravity
            // stays included.
            var newVelocity = Vector3.Normalize(oldVelocity + contact.Normal * closingSpeed) * speed;
            ball.Linear += newVelocity - oldVelocity;
            ball.Angular = Vector3.Transform(ball.Angular, RotationBetween(oldVelocity, newVelocity));

            // The new velocity is parallel to the piece, so it takes a push to close the gap.
            ball.PushVelocity = contact.Normal * (-Math.Max(contact.Gap, 0) / duration);

            // The ball may reach more than one piece in a substep. The next contact continues from here.
            ball.GroundNormal = contact.Normal;
            ball.PreviousLinear = contact.GroundVelocity + newVelocity;
            contact.ApproachVelocity = contact.GroundVelocity - ball.Linear;
        }
    }

    /// <summary>Sets <see cref="Ball.GroundNormal"/> to the normal of the ground contact with the highest pressure.</summary>
    public static void UpdateGroundNormals(ReadOnlySpan<BallContact> contacts, List<Ball> balls)
    {
        foreach (var ball in balls) ball.GroundNormal = Vector3.Zero;

        Ball? previousBall = null;
        var highestPressure = 0f;
        foreach (ref readonly var contact in contacts)
        {
            if (contact.Ball != previousBall) highestPressure = 0;
            previousBall = contact.Ball;
            if (contact.OtherBall != null || contact.Pressure <= highestPressure) continue;
            highestPressure = contact.Pressure;
            contact.Ball.GroundNormal = contact.Normal;
        }
    }

    /// <summary>Returns the shortest rotation between two vectors of the same length.</summary>
    private static Quaternion RotationBetween(Vector3 from, Vector3 to)
    {
        // Quaternions store half of the angle. The cross and dot product give the full angle, and adding the squared length halves it.
        return Quaternion.Normalize(new Quaternion(Vector3.Cross(from, to), from.LengthSquared() + Vector3.Dot(from, to)));
    }
}
