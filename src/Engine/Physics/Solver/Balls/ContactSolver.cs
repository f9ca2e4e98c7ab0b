using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds the velocities with which balls touch without sinking in, slip no more than friction allows, and bounce.</summary>
internal static class ContactSolver
{
    private const int MaxRounds = 20;
    private const int RoundsWithoutFriction = 4;
    private const int MaxPushRounds = 8;

    /// <summary>If a contact changes a velocity by less than this, the ball's other contacts needn't be solved again.</summary>
    private const float MinChange = 1e-4f;

    /// <summary>Slower impacts don't bounce. Even a ball at rest gets a speed of 1 in each step, from its weight alone.</summary>
    private const float MinBounceSpeed = 2;

    /// <summary>
    /// Overlaps up to the allowed depth are left alone. Of the excess, <see cref="PushFraction"/> is removed in each inner step.
    /// </summary>
    private const float AllowedDepth = 0.0002f;
    private const float AllowedBallDepth = 0.002f;
    private const float PushFraction = 0.3f;

    /// <summary>
    /// The highest speeds out of the ground and out of another ball. The latter is low, so that balls that start overlapped part gently.
    /// </summary>
    private const float MaxPushSpeed = 10;
    private const float MaxBallPushSpeed = 1.5f;

    /// <summary>
    /// An impulse along the surface of a solid sphere also spins the sphere. So the touched point gains this many times the speed that the
    /// centre gains.
    /// </summary>
    private const float SurfaceGain = 1 + 1 / Ball.InertiaFactor;

    /// <summary>
    /// Grows with every contact that is solved, so that each contact can tell whether its balls have changed since it was last solved.
    /// </summary>
    private static long solveCount;

    /// <summary>
    /// Changes the balls' speeds so that none sinks into a surface or slips too much. To be called before the balls move. Each may come as
    /// close to a surface as the gap between them allows.
    /// </summary>
    /// <param name="elapsed">The time from the start of the step to the start of this inner step.</param>
    public static void Solve(Span<BallContact> contacts, float elapsed, float duration)
    {
        foreach (ref var contact in contacts)
        {
            var closingSpeed = Vector3.Dot(contact.ApproachVelocity, contact.Normal);
            var bounces = closingSpeed > MinBounceSpeed && contact.Grip.Bounce > 0;
            contact.ReboundSpeed = bounces ? FindReboundSpeed(contact, closingSpeed, elapsed, duration) : 0;
        }

        // A contact that changes a ball's velocity makes the ball's other contacts due again, until all agree.
        MarkChanged(contacts);
        var busy = true;
        for (var round = 0; busy && round < MaxRounds; round++)
        {
            busy = false;
            foreach (ref var contact in contacts)
            {
                if (!contact.IsDue) continue;
                busy = true;
                MarkSolved(ref contact);
                var change = SolvePressure(ref contact, LowestPartingSpeed(contact, duration)) + SolveFriction(ref contact);
                if (change > MinChange) MarkChanged(contact);
            }
        }

        // In a corner, the friction on two sides can contradict each other without end. The last rounds leave friction out, because not
        // sinking in is more important than not slipping.
        for (var round = 0; busy && round < RoundsWithoutFriction; round++)
            foreach (ref var contact in contacts) SolvePressure(ref contact, LowestPartingSpeed(contact, duration));

        LimitSpeeds(contacts);
        SolveOverlaps(contacts, duration);
    }

    /// <summary>
    /// Forces change the velocities once a step, so during the step a ball has the speed that it should have in the middle.
    /// A bounce needs the true speed at the moment of the hit, and its result is turned back into such a mean speed.
    /// Otherwise each bounce would lose height.
    /// </summary>
    private static float FindReboundSpeed(in BallContact contact, float closingSpeed, float elapsed, float duration)
    {
        const float middleOfStep = PhysicsWorld.StepLength / 2;
        var acceleration = Vector3.Dot((contact.OtherBall?.Acceleration ?? Vector3.Zero) - contact.Ball.Acceleration, contact.Normal);
        var hitTime = elapsed + Math.Clamp(contact.Gap / closingSpeed, 0, duration);
        var speed = (closingSpeed + acceleration * (hitTime - middleOfStep)) * contact.Grip.Bounce;
        return Math.Max(0, speed + acceleration * (elapsed + duration - middleOfStep));
    }

    /// <summary>Called after the balls have moved: those that have reached a surface now rest on it or bounce off.</summary>
    public static void SolveRebounds(Span<BallContact> contacts)
    {
        MarkChanged(contacts);
        var busy = true;
        for (var round = 0; busy && round < MaxRounds; round++)
        {
            busy = false;
            foreach (ref var contact in contacts)
            {
                if (contact.Pressure == 0 || !contact.IsDue) continue;
                busy = true;
                MarkSolved(ref contact);
                var change = SolvePressure(ref contact, contact.ReboundSpeed) + SolveFriction(ref contact);
                if (change > MinChange) MarkChanged(contact);
            }
        }

        LimitSpeeds(contacts);
    }

    /// <summary>
    /// Limits the speed that moving ground can give to a ball. Otherwise a swinging arm that squeezes a ball against
    /// the floor would shoot it out of the level.
    /// </summary>
    private static void LimitSpeeds(Span<BallContact> contacts)
    {
        foreach (ref readonly var contact in contacts)
        {
            if (contact.GroundVelocity == Vector3.Zero) continue;
            var speed = contact.Ball.Linear.Length();
            var speedLimit = Math.Max(GroundMotion.MaxCarrySpeed, (contact.GroundVelocity - contact.ApproachVelocity).Length());
            if (speed <= speedLimit) continue;

            // The spin is reduced as well, because the floor would turn it into speed again.
            contact.Ball.Linear *= speedLimit / speed;
            contact.Ball.Angular *= speedLimit / speed;
        }
    }

    private static void MarkChanged(Span<BallContact> contacts)
    {
        solveCount++;
        foreach (ref readonly var contact in contacts) MarkChanged(contact);
    }

    /// <summary>Marks the contact's balls as changed, so that all their contacts are solved again.</summary>
    private static void MarkChanged(in BallContact contact)
    {
        contact.Ball.ChangedAt = solveCount;
        if (contact.OtherBall != null) contact.OtherBall.ChangedAt = solveCount;
    }

    private static void MarkSolved(ref BallContact contact) => contact.SolvedAt = ++solveCount;

    /// <summary>Gives a contact the pressure and friction that it will probably need.</summary>
    public static void WarmStart(ref BallContact contact, float pressure, Vector3 friction)
    {
        SetPressure(ref contact, pressure);
        friction -= contact.Normal * Vector3.Dot(friction, contact.Normal);
        SetFriction(ref contact, friction);
    }

    /// <summary>Negative while there is a gap, because the ball may close the gap within the inner step.</summary>
    private static float LowestPartingSpeed(in BallContact contact, float duration) => -Math.Max(contact.Gap, 0) / duration;

    /// <summary>
    /// Makes the ball leave the surface with at least the given speed. If that is negative, the ball may still come closer.
    /// Returns by how much the speed has changed.
    /// </summary>
    private static float SolvePressure(ref BallContact contact, float partingSpeed)
    {
        var otherVelocity = contact.OtherBall?.Linear ?? contact.GroundVelocity;
        var speed = Vector3.Dot(contact.Ball.Linear - otherVelocity, contact.Normal);
        var before = contact.Pressure;
        SetPressure(ref contact, Math.Max(0, before + (partingSpeed - speed) / contact.InverseMass));
        return Math.Abs(contact.Pressure - before) * contact.InverseMass;
    }

    private static void SetPressure(ref BallContact contact, float pressure)
    {
        var impulse = contact.Normal * (pressure - contact.Pressure);
        contact.Pressure = pressure;
        contact.Ball.Linear += impulse * contact.Ball.InverseMass;
        if (contact.OtherBall is { } other) other.Linear -= impulse * other.InverseMass;
    }

    /// <summary>
    /// Stops the slip between the surfaces, or as much of it as the pressure allows. Returns by how much the speed has changed.
    /// </summary>
    private static float SolveFriction(ref BallContact contact)
    {
        var ball = contact.Ball;
        var other = contact.OtherBall;
        var normal = contact.Normal;
        var surfaceVelocity = ball.Linear - Vector3.Cross(ball.Angular, normal) * ball.Radius;
        var otherSurfaceVelocity = other == null
            ? contact.GroundVelocity
            : other.Linear + Vector3.Cross(other.Angular, normal) * other.Radius;
        var slip = surfaceVelocity - otherSurfaceVelocity;
        slip -= normal * Vector3.Dot(slip, normal);

        var before = contact.Friction;
        var wanted = before - slip / (contact.InverseMass * SurfaceGain);
        var strength = wanted.Length();
        var slides = strength > contact.Grip.Static * contact.Pressure;
        if (slides) wanted *= contact.Grip.Dynamic * contact.Pressure / strength;
        SetFriction(ref contact, wanted);
        return (wanted - before).Length() * contact.InverseMass;
    }

    /// <summary>Changes the friction of a contact, and passes the difference on to its balls, which it moves and spins.</summary>
    private static void SetFriction(ref BallContact contact, Vector3 friction)
    {
        var impulse = friction - contact.Friction;
        var spin = Vector3.Cross(impulse, contact.Normal) / Ball.InertiaFactor;
        contact.Friction = friction;

        var ball = contact.Ball;
        ball.Linear += impulse * ball.InverseMass;
        ball.Angular += spin * (ball.InverseMass / ball.Radius);
        if (contact.OtherBall is not { } other) return;
        other.Linear -= impulse * other.InverseMass;
        other.Angular += spin * (other.InverseMass / other.Radius);
    }

    /// <summary>Finds the extra motion that leads out of overlaps without pushing balls into something else.</summary>
    private static void SolveOverlaps(Span<BallContact> contacts, float duration)
    {
        var hasOverlap = false;
        foreach (ref var contact in contacts)
        {
            var fastest = contact.OtherBall == null ? MaxPushSpeed : MaxBallPushSpeed;
            var allowedDepth = contact.OtherBall == null ? AllowedDepth : AllowedBallDepth;
            contact.PushWanted = Math.Clamp((-contact.Gap - allowedDepth) * PushFraction / duration, 0, fastest);
            if (contact.PushWanted > 0) hasOverlap = true;
        }

        if (!hasOverlap) return;
        MarkChanged(contacts);
        var busy = true;
        for (var round = 0; busy && round < MaxPushRounds; round++)
        {
            busy = false;
            foreach (ref var contact in contacts)
            {
                if (!contact.IsDue) continue;
                busy = true;
                MarkSolved(ref contact);
                if (SolvePush(ref contact) > MinChange) MarkChanged(contact);
            }
        }
    }

    /// <summary>Gives the ball the speed that it needs to get out. Returns by how much the speed has changed.</summary>
    private static float SolvePush(ref BallContact contact)
    {
        var ball = contact.Ball;
        var other = contact.OtherBall;
        var speed = Vector3.Dot(ball.PushVelocity - (other?.PushVelocity ?? Vector3.Zero), contact.Normal);
        var before = contact.PushGiven;
        contact.PushGiven = Math.Max(0, before + (contact.PushWanted - speed) / contact.InverseMass);
        var impulse = contact.Normal * (contact.PushGiven - before);
        ball.PushVelocity += impulse * ball.InverseMass;
        if (other != null) other.PushVelocity -= impulse * other.InverseMass;
        return Math.Abs(contact.PushGiven - before) * contact.InverseMass;
    }
}
