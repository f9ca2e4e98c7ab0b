using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds the velocities with which balls touch without sinking in, slip no more than friction allows, and bounce.</summary>
internal static class ContactSolver
{
    private const int MostRounds = 20;
    private const int LastRounds = 4;
    private const int MostPushRounds = 8;

    /// <summary>If a contact changes a velocity by less than this, the ball's other contacts needn't be solved again.</summary>
    private const float Settled = 1e-4f;

    /// <summary>Slower impacts don't bounce. Even a ball at rest gets a speed of 1 in each step, from its weight alone.</summary>
    private const float SlowestBounce = 2;

    /// <summary>
    /// Overlaps up to the allowed depth are left alone. Of the excess, the fraction <see cref="PushPart"/> is removed in each inner step.
    /// </summary>
    private const float AllowedDepth = 0.0002f;
    private const float AllowedBallDepth = 0.002f;
    private const float PushPart = 0.3f;

    /// <summary>
    /// The highest speeds out of the ground and out of another ball. The latter is low, so that balls that start overlapped part gently.
    /// </summary>
    private const float FastestPush = 10;
    private const float FastestBallPush = 1.5f;

    /// <summary>
    /// An impulse along the surface of a solid sphere also spins the sphere. So the touched point gains this many times the speed that the
    /// centre gains.
    /// </summary>
    private const float RimEase = 1 + 1 / 0.4f;

    /// <summary>
    /// Grows with every contact that is solved, so that each contact can tell whether its balls have changed since it was last solved.
    /// </summary>
    private static long now;

    /// <summary>Called before the balls move. Each may come as close to a surface as the gap between them allows.</summary>
    /// <param name="elapsed">The time from the start of the step to the start of this inner step.</param>
    public static void Solve(Span<BallContact> contacts, float elapsed, float time)
    {
        foreach (ref var contact in contacts)
        {
            var closing = Vector3.Dot(contact.Before, contact.Normal);
            contact.Rebound = closing > SlowestBounce && contact.Grip.Bounce > 0 ? Rebound(contact, closing, elapsed, time) : 0;
        }

        Unsettle(contacts);
        var busy = true;
        for (var round = 0; busy && round < MostRounds; round++)
        {
            busy = false;
            foreach (ref var contact in contacts)
            {
                if (!contact.IsDue) continue;
                busy = true;
                Look(ref contact);
                if (Press(ref contact, -Math.Max(contact.Gap, 0) / time) + Rub(ref contact) > Settled) Unsettle(contact);
            }
        }

        // In a corner, the friction on two sides can contradict each other without end. The last rounds leave friction out, because not
        // sinking in is more important than not slipping.
        for (var round = 0; busy && round < LastRounds; round++)
            foreach (ref var contact in contacts) Press(ref contact, -Math.Max(contact.Gap, 0) / time);

        Tame(contacts);
        GetFree(contacts, time);
    }

    /// <summary>
    /// Forces change the velocities once a step, so during the step a ball has the speed that it should have in the middle.
    /// A bounce needs the true speed at the moment of the hit, and its result is turned back into such a mean speed.
    /// Otherwise each bounce would lose height.
    /// </summary>
    private static float Rebound(in BallContact contact, float closing, float elapsed, float time)
    {
        const float middle = PhysicsWorld.StepLength / 2;
        var pull = Vector3.Dot((contact.OtherBall?.Pull ?? Vector3.Zero) - contact.Ball.Pull, contact.Normal);
        var hit = elapsed + Math.Clamp(contact.Gap / closing, 0, time);
        var speed = (closing + pull * (hit - middle)) * contact.Grip.Bounce;
        return Math.Max(0, speed + pull * (elapsed + time - middle));
    }

    /// <summary>Called after the balls have moved: those that have reached a surface now rest on it or bounce off.</summary>
    public static void Settle(Span<BallContact> contacts)
    {
        Unsettle(contacts);
        for (var (round, busy) = (0, true); busy && round < MostRounds; round++)
        {
            busy = false;
            foreach (ref var contact in contacts)
            {
                if (contact.Pressure == 0 || !contact.IsDue) continue;
                busy = true;
                Look(ref contact);
                if (Press(ref contact, contact.Rebound) + Rub(ref contact) > Settled) Unsettle(contact);
            }
        }

        Tame(contacts);
    }

    /// <summary>
    /// Limits the speed that moving ground can give to a ball. Otherwise a swinging arm that squeezes a ball against
    /// the floor would shoot it out of the level.
    /// </summary>
    private static void Tame(Span<BallContact> contacts)
    {
        foreach (ref readonly var contact in contacts)
        {
            if (contact.GroundVelocity == Vector3.Zero) continue;
            var speed = contact.Ball.Linear.Length();
            var most = Math.Max(GroundMotion.FastestCarry, (contact.GroundVelocity - contact.Before).Length());
            if (speed <= most) continue;

            // The spin is reduced as well, because the floor would turn it into speed again.
            contact.Ball.Linear *= most / speed;
            contact.Ball.Angular *= most / speed;
        }
    }

    private static void Unsettle(Span<BallContact> contacts)
    {
        now++;
        foreach (ref readonly var contact in contacts) Unsettle(contact);
    }

    /// <summary>Marks the contact's balls as changed, so that all their contacts are solved again.</summary>
    private static void Unsettle(in BallContact contact)
    {
        contact.Ball.ChangedAt = now;
        if (contact.OtherBall != null) contact.OtherBall.ChangedAt = now;
    }

    private static void Look(ref BallContact contact) => contact.SolvedAt = ++now;

    /// <summary>Gives a contact the pressure and friction that it will probably need.</summary>
    public static void Begin(ref BallContact contact, float pressure, Vector3 friction)
    {
        Push(ref contact, pressure);
        friction -= contact.Normal * Vector3.Dot(friction, contact.Normal);
        Drag(ref contact, friction);
    }

    /// <summary>
    /// Makes the ball leave the surface with at least the given speed. If that is negative, the ball may still come closer.
    /// </summary>
    private static float Press(ref BallContact contact, float parting)
    {
        var speed = Vector3.Dot(contact.Ball.Linear - (contact.OtherBall?.Linear ?? contact.GroundVelocity), contact.Normal);
        var before = contact.Pressure;
        Push(ref contact, Math.Max(0, before + (parting - speed) / contact.InverseMass));
        return Math.Abs(contact.Pressure - before) * contact.InverseMass;
    }

    private static void Push(ref BallContact contact, float pressure)
    {
        var impulse = contact.Normal * (pressure - contact.Pressure);
        contact.Pressure = pressure;
        contact.Ball.Linear += impulse * contact.Ball.InverseMass;
        if (contact.OtherBall is { } other) other.Linear -= impulse * other.InverseMass;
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
        Drag(ref contact, wanted);
        return (wanted - before).Length() * contact.InverseMass;
    }

    private static void Drag(ref BallContact contact, Vector3 friction)
    {
        var impulse = friction - contact.Friction;
        var spin = Vector3.Cross(impulse, contact.Normal) / 0.4f;
        contact.Friction = friction;

        var ball = contact.Ball;
        ball.Linear += impulse * ball.InverseMass;
        ball.Angular += spin * (ball.InverseMass / ball.Radius);
        if (contact.OtherBall is not { } other) return;
        other.Linear -= impulse * other.InverseMass;
        other.Angular += spin * (other.InverseMass / other.Radius);
    }

    /// <summary>Finds the extra motion that leads out of overlaps without pushing balls into something else.</summary>
    private static void GetFree(Span<BallContact> contacts, float time)
    {
        var any = false;
        foreach (ref var contact in contacts)
        {
            var fastest = contact.OtherBall == null ? FastestPush : FastestBallPush;
            var allowed = contact.OtherBall == null ? AllowedDepth : AllowedBallDepth;
            contact.PushWanted = Math.Clamp((-contact.Gap - allowed) * PushPart / time, 0, fastest);
            any |= contact.PushWanted > 0;
        }

        if (!any) return;
        Unsettle(contacts);
        for (var (round, busy) = (0, true); busy && round < MostPushRounds; round++)
        {
            busy = false;
            foreach (ref var contact in contacts)
            {
                if (!contact.IsDue) continue;
                busy = true;
                Look(ref contact);
                if (Part(ref contact) > Settled) Unsettle(contact);
            }
        }
    }

    private static float Part(ref BallContact contact)
    {
        var ball = contact.Ball;
        var other = contact.OtherBall;
        var speed = Vector3.Dot(ball.Push - (other?.Push ?? Vector3.Zero), contact.Normal);
        var before = contact.PushGiven;
        contact.PushGiven = Math.Max(0, before + (contact.PushWanted - speed) / contact.InverseMass);
        var impulse = contact.Normal * (contact.PushGiven - before);
        ball.Push += impulse * ball.InverseMass;
        if (other != null) other.Push -= impulse * other.InverseMass;
        return Math.Abs(contact.PushGiven - before) * contact.InverseMass;
    }
}
