using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds the velocities with which balls touch without sinking in, slip no more than friction allows, and bounce.</summary>
internal static class ContactSolver
{
    private const int MostRounds = 20;

    /// <summary>A round that changes no velocity by more ends the search.</summary>
    private const float Settled = 1e-5f;

    /// <summary>Slower meetings don't bounce. The pull alone gives a ball at rest a speed of 1 in each step.</summary>
    private const float SlowestBounce = 2;

    /// <summary>Overlaps up to this depth are left alone, larger ones lose this part of their depth in an inner step.</summary>
    private const float AllowedDepth = 0.0002f;
    private const float PushPart = 0.3f;

    /// <summary>The fastest ways out of ground and out of another ball. Balls that start overlapped part gently.</summary>
    private const float FastestPush = 10;
    private const float FastestBallPush = 1.5f;

    /// <summary>The solid sphere: how much easier a push at the rim moves the surface than a push through the centre moves the ball.</summary>
    private const float RimEase = 1 + 1 / 0.4f;

    /// <summary>Before the balls move: each may come as close as its gap allows.</summary>
    /// <param name="elapsed">How much of the step lies behind this inner step of the given length.</param>
    public static void Solve(Span<BallContact> contacts, float elapsed, float time)
    {
        foreach (ref var contact in contacts)
        {
            var closing = Vector3.Dot(contact.Before, contact.Normal);
            contact.Rebound = closing > SlowestBounce && contact.Grip.Bounce > 0 ? Rebound(contact, closing, elapsed, time) : 0;
        }

        for (var round = 0; round < MostRounds; round++)
        {
            var change = 0f;
            foreach (ref var contact in contacts)
            {
                change = Math.Max(change, Press(ref contact, -Math.Max(contact.Gap, 0) / time));
                change = Math.Max(change, Rub(ref contact));
            }

            if (change < Settled) break;
        }

        GetFree(contacts, time);
    }

    /// <summary>
    /// Pull changes velocities once a step, as if the ball had the speed of the step's middle all the time. Before it bounces its
    /// true speed at the moment of the hit is found, and afterwards turned back into such a mean, or each bounce would lose height.
    /// </summary>
    private static float Rebound(in BallContact contact, float closing, float elapsed, float time)
    {
        const float middle = PhysicsWorld.StepLength / 2;
        var pull = Vector3.Dot((contact.OtherBall?.Pull ?? Vector3.Zero) - contact.Ball.Pull, contact.Normal);
        var hit = elapsed + Math.Clamp(contact.Gap / closing, 0, time);
        var speed = (closing + pull * (hit - middle)) * contact.Grip.Bounce;
        return Math.Max(0, speed + pull * (elapsed + time - middle));
    }

    /// <summary>After the move: what has arrived at a surface now rests on it or leaves it again.</summary>
    public static void Settle(Span<BallContact> contacts)
    {
        for (var round = 0; round < MostRounds; round++)
        {
            var change = 0f;
            foreach (ref var contact in contacts)
            {
                if (contact.Pressure == 0) continue;
                change = Math.Max(change, Press(ref contact, contact.Rebound));
                change = Math.Max(change, Rub(ref contact));
            }

            if (change < Settled) break;
        }
    }

    /// <summary>Makes the ball part at least with the given speed; a negative one lets it come closer.</summary>
    private static float Press(ref BallContact contact, float parting)
    {
        var ball = contact.Ball;
        var other = contact.OtherBall;
        var speed = Vector3.Dot(ball.Linear - (other?.Linear ?? contact.GroundVelocity), contact.Normal);
        var before = contact.Pressure;
        contact.Pressure = Math.Max(0, before + (parting - speed) / contact.InverseMass);

        var impulse = contact.Normal * (contact.Pressure - before);
        ball.Linear += impulse * ball.InverseMass;
        if (other != null) other.Linear -= impulse * other.InverseMass;
        return Math.Abs(contact.Pressure - before) * contact.InverseMass;
    }

    /// <summary>Stops the slip between the surfaces, or as much of it as the pressure allows.</summary>
    private static float Rub(ref BallContact contact)
    {
        var ball = contact.Ball;
        var other = contact.OtherBall;
        var normal = contact.Normal;
        var slip = ball.Linear - Vector3.Cross(ball.Angular, normal) * ball.Radius
            - (other == null ? contact.GroundVelocity : other.Linear + Vector3.Cross(other.Angular, normal) * other.Radius);
        slip -= normal * Vector3.Dot(slip, normal);

        var before = contact.Friction;
        var wanted = before - slip / (contact.InverseMass * RimEase);
        var length = wanted.Length();
        if (length > contact.Grip.Static * contact.Pressure) wanted *= contact.Grip.Dynamic * contact.Pressure / length;
        contact.Friction = wanted;

        var impulse = wanted - before;
        var spin = Vector3.Cross(impulse, normal) / 0.4f;
        ball.Linear += impulse * ball.InverseMass;
        ball.Angular += spin * (ball.InverseMass / ball.Radius);
        if (other != null)
        {
            other.Linear -= impulse * other.InverseMass;
            other.Angular += spin * (other.InverseMass / other.Radius);
        }

        return impulse.Length() * contact.InverseMass;
    }

    /// <summary>Finds the extra motion that leads out of overlaps without pushing balls into something else.</summary>
    private static void GetFree(Span<BallContact> contacts, float time)
    {
        var any = false;
        foreach (ref var contact in contacts)
        {
            var fastest = contact.OtherBall == null ? FastestPush : FastestBallPush;
            contact.PushWanted = Math.Clamp((-contact.Gap - AllowedDepth) * PushPart / time, 0, fastest);
            any |= contact.PushWanted > 0;
        }

        for (var round = 0; any && round < MostRounds; round++)
        {
            foreach (ref var contact in contacts)
            {
                var ball = contact.Ball;
                var other = contact.OtherBall;
                var speed = Vector3.Dot(ball.Push - (other?.Push ?? Vector3.Zero), contact.Normal);
                var before = contact.PushGiven;
                contact.PushGiven = Math.Max(0, before + (contact.PushWanted - speed) / contact.InverseMass);
                var impulse = contact.Normal * (contact.PushGiven - before);
                ball.Push += impulse * ball.InverseMass;
                if (other != null) other.Push -= impulse * other.InverseMass;
            }
        }
    }
}
