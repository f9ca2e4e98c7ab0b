using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Slows a rolling ball towards the motion of the ground below it. A ball comes to a full stop that way, and one at rest
/// stays where it is on a platform that sets off or turns; without it only its spin drag carries it along, too late.
/// </summary>
internal static class RollingFriction
{
    /// <summary>The share of a brake at the rim that a rolling solid sphere feels as a change of speed.</summary>
    private const float Share = 5 / 7f;

    public static void Apply(Span<BallContact> contacts)
    {
        foreach (ref readonly var contact in contacts)
        {
            var ball = contact.Ball;
            var friction = ball.Settings.RollingFriction;
            if (friction == 0 || contact.OtherBall != null || contact.Pressure == 0 || contact.Normal != ball.LastSupport) continue;

            var rolling = ball.Linear - contact.GroundVelocity;
            rolling -= contact.Normal * Vector3.Dot(rolling, contact.Normal);
            var speed = rolling.Length();
            if (speed == 0) continue;

            var grip = Math.Min(friction, contact.Grip.Static);
            var part = Math.Min(1, grip * Share * contact.Pressure * ball.InverseMass / speed);
            ball.Linear -= rolling * part;
            ball.Angular = Vector3.Lerp(ball.Angular, contact.Other.AngularVelocity, part);
        }
    }
}
