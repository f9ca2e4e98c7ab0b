using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Slows rolling balls down until they stop. Also keeps resting balls in place on a platform that starts to move or turn: without rolling
/// friction, they would roll on it.
/// </summary>
internal static class RollingFriction
{
    /// <summary>Friction slows a rolling solid sphere down by only 5/7 of force / mass, because it also has to reduce the spin.</summary>
    private const float RollingSphereFactor = 5 / 7f;

    /// <summary>Slows down each ball relative to the ground that carries it.</summary>
    public static void Apply(Span<BallContact> contacts)
    {
        foreach (ref readonly var contact in contacts)
        {
            var ball = contact.Ball;
            var friction = ball.Settings.RollingFriction;

            // The ground normal is that of the contact with the highest pressure. Other contacts don't slow the ball down.
            var carriesBall = contact.OtherBall == null && contact.Pressure != 0 && contact.Normal == ball.GroundNormal;
            if (friction == 0 || !carriesBall) continue;

            var rollingVelocity = ball.Linear - contact.GroundVelocity;
            rollingVelocity -= contact.Normal * Vector3.Dot(rollingVelocity, contact.Normal);
            var speed = rollingVelocity.Length();
            if (speed == 0) continue;

            var coefficient = Math.Min(friction, contact.Grip.Static);
            var fraction = Math.Min(1, coefficient * RollingSphereFactor * contact.Pressure * ball.InverseMass / speed);
            ball.Linear -= rollingVelocity * fraction;
            ball.Angular = Vector3.Lerp(ball.Angular, contact.Other.AngularVelocity, fraction);
        }
    }
}
