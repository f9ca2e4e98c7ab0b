using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Brings the velocity of a rolling ball closer to that of the ground below it. So a rolling ball comes to a full stop, and one at rest
/// keeps its place on a platform that starts to move or turn. Otherwise only the ball's spin drag would carry it along, too late.
/// </summary>
internal static class RollingFriction
{
    /// <summary>
    /// A rolling solid sphere slows down by this fraction of what the braking force alone would do, because its spin has to slow down too.
    /// </summary>
    private const float SpeedFraction = 5 / 7f;

    /// <summary>Brakes the balls that rest or roll on ground.</summary>
    public static void Apply(Span<BallContact> contacts)
    {
        foreach (ref readonly var contact in contacts)
        {
            var ball = contact.Ball;
            var friction = ball.Settings.RollingFriction;
            var carriesBall = contact.OtherBall == null && contact.Pressure != 0 && contact.Normal == ball.LastGroundNormal;
            if (friction == 0 || !carriesBall) continue;

            var rollingVelocity = ball.Linear - contact.GroundVelocity;
            rollingVelocity -= contact.Normal * Vector3.Dot(rollingVelocity, contact.Normal);
            var speed = rollingVelocity.Length();
            if (speed == 0) continue;

            var braking = Math.Min(friction, contact.Grip.Static);
            var fraction = Math.Min(1, braking * SpeedFraction * contact.Pressure * ball.InverseMass / speed);
            ball.Linear -= rollingVelocity * fraction;
            ball.Angular = Vector3.Lerp(ball.Angular, contact.Other.AngularVelocity, fraction);
        }
    }
}
