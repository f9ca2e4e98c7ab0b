using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Solves the contacts of balls with sequential impulses: normal impulses against penetration, friction and bounces. A contact is skipped
/// until the velocity of one of its balls has changed.
/// </summary>
internal static class ContactSolver
{
    private const int MaxIterations = 20;
    private const int IterationsWithoutFriction = 4;
    private const int MaxPushIterations = 8;

    /// <summary>If a contact changes a velocity by less than this, the ball's other contacts needn't be solved again.</summary>
    private const float MinChange = 1e-4f;

    /// <summary>Slower impacts don't bounce. Gravity alone gives a resting ball a speed of 1 in each step.</summary>
    private const float MinBounceSpeed = 2;

    /// <summary>Overlaps with the ground up to this depth aren't corrected.</summary>
    private const float AllowedDepth = 0.0002f;

    /// <summary>Overlaps of two balls up to this depth aren't corrected.</summary>
    private const float AllowedBallDepth = 0.002f;

    /// <summary>How much of the remaining overlap is corrected in each substep.</summary>
    private const float PushFraction = 0.3f;

    /// <summary>Maximum speed at which a ball is pushed out of the ground.</summary>
    private const float MaxPushSpeed = 10;

    /// <summary>Maximum speed at which two balls are pushed apart. Low, so that balls that spawn inside each other part gently.</summary>
    private const float MaxBallPushSpeed = 1.5f;

    /// <summary>
    /// Friction not only moves a ball but also spins it. So it changes the velocity at the contact point this many times as much as the
    /// velocity of the ball's centre.
    /// </summary>
    private const float FrictionResponse = 1 + 1 / Ball.InertiaFactor;

    /// <summary>
    /// A logical clock that advances with every solved contact. <see cref="BallContact.NeedsSolving"/> compares the times at which balls
    /// were changed and contacts were solved.
    /// </summary>
    private static long tick;

    /// <summary>
    /// Changes the velocities so that no ball will penetrate a surface or slip more than friction allows. Must be called before the balls
    /// move. A ball that is still above a surface may close the gap.
    /// </summary>
    /// <param name="elapsed">Time from the start of the step to the start of this substep.</param>
    public static void Solve(Span<BallContact> contacts, float elapsed, float duration)
    {
        foreach (ref var contact in contacts)
        {
            var closingSpeed = Vector3.Dot(contact.ApproachVelocity, contact.Normal);
            var bounces = closingSpeed > MinBounceSpeed && contact.Grip.Bounce > 0;
            contact.ReboundSpeed = bounces ? FindReboundSpeed(contact, closingSpeed, elapsed, duration) : 0;
        }

        MarkAllBallsChanged(contacts);
        var hasConverged = false;
        for (var iteration = 0; !hasConverged && iteration < MaxIterations; iteration++)
        {
            hasConverged = true;
            foreach (ref var contact in contacts)
            {
                if (!contact.NeedsSolving) continue;
                hasConverged = false;
                MarkSolved(ref contact);
                var change = SolvePressure(ref contact, MinSeparationSpeed(contact, duration)) + SolveFriction(ref contact);
                if (change > MinChange) MarkBallsChanged(contact);
            }
        }

        // In a corner, the friction on two sides may never converge. Finish without friction, because penetration is worse than slip.
        for (var iteration = 0; !hasConverged && iteration < IterationsWithoutFriction; iteration++)
            foreach (ref var contact in contacts) SolvePressure(ref contact, MinSeparationSpeed(contact, duration));

        LimitSpeeds(contacts);
        SolveOverlaps(contacts, duration);
    }

    /// <summary>
    /// Returns the speed after a bounce. During a step, a ball moves at its average speed, which it really has in the middle of the step.
    /// But the bounce has to use the speed at the time of the impact, or it would lose height.
    /// </summary>
    private static float FindReboundSpeed(in BallContact contact, float closingSpeed, float elapsed, float duration)
    {
        const float middleOfStep = PhysicsWorld.StepLength / 2;
        var otherAcceleration = contact.OtherBall?.Acceleration ?? Vector3.Zero;
        var closingAcceleration = Vector3.Dot(otherAcceleration - contact.Ball.Acceleration, contact.Normal);
        var impactTime = elapsed + Math.Clamp(contact.Gap / closingSpeed, 0, duration);
        var impactSpeed = closingSpeed + closingAcceleration * (impactTime - middleOfStep);
        var reboundSpeed = impactSpeed * contact.Grip.Bounce;

        // The ball leaves the surface at the end of the substep. Convert its speed at that time back to the average speed.
        var reboundTime = elapsed + duration;
        return Math.Max(0, reboundSpeed + closingAcceleration * (reboundTime - middleOfStep));
    }

    /// <summary>Makes balls that have reached a surface bounce or rest on it. Must be called after the balls have moved.</summary>
    public static void SolveRebounds(Span<BallContact> contacts)
    {
        MarkAllBallsChanged(contacts);
        var hasConverged = false;
        for (var iteration = 0; !hasConverged && iteration < MaxIterations; iteration++)
        {
            hasConverged = true;
            foreach (ref var contact in contacts)
            {
                if (contact.Pressure == 0 || !contact.NeedsSolving) continue;
                hasConverged = false;
                MarkSolved(ref contact);
                var change = SolvePressure(ref contact, contact.ReboundSpeed) + SolveFriction(ref contact);
                if (change > MinChange) MarkBallsChanged(contact);
            }
        }

        LimitSpeeds(contacts);
    }

    /// <summary>
    /// Limits the speed that moving ground can give to a ball. Otherwise, a swinging arm that squeezes a ball against the floor would shoot
    /// it out of the level.
    /// </summary>
    private static void LimitSpeeds(Span<BallContact> contacts)
    {
        foreach (ref readonly var contact in contacts)
        {
            if (contact.GroundVelocity == Vector3.Zero) continue;

            // The approach velocity is the ground's velocity minus that of the ball.
            var ballVelocityBefore = contact.GroundVelocity - contact.ApproachVelocity;
            var speedLimit = Math.Max(GroundMotion.MaxCarrySpeed, ballVelocityBefore.Length());
            var speed = contact.Ball.Linear.Length();
            if (speed <= speedLimit) continue;

            // Reduce the spin as well, because friction would turn it into speed again.
            contact.Ball.Linear *= speedLimit / speed;
            contact.Ball.Angular *= speedLimit / speed;
        }
    }

    /// <summary>Makes all contacts need solving.</summary>
    private static void MarkAllBallsChanged(Span<BallContact> contacts)
    {
        tick++;
        foreach (ref readonly var contact in contacts) MarkBallsChanged(contact);
    }

    /// <summary>Marks the balls of a contact as changed, so that their other contacts are solved again.</summary>
    private static void MarkBallsChanged(in BallContact contact)
    {
        contact.Ball.ChangedAtTick = tick;
        if (contact.OtherBall != null) contact.OtherBall.ChangedAtTick = tick;
    }

    private static void MarkSolved(ref BallContact contact) => contact.SolvedAtTick = ++tick;

    /// <summary>Applies the impulses of an earlier substep as a first guess, so that the solver converges faster.</summary>
    public static void WarmStart(ref BallContact contact, float pressure, Vector3 friction)
    {
        SetPressure(ref contact, pressure);

        // The normal may have changed slightly. Friction has to stay parallel to the surface.
        friction -= contact.Normal * Vector3.Dot(friction, contact.Normal);
        SetFriction(ref contact, friction);
    }

    /// <summary>
    /// Returns 0 if the ball touches the surface, so that it can't get any closer. If there is a gap, returns a negative speed: the ball
    /// may approach just fast enough to close it within the substep.
    /// </summary>
    private static float MinSeparationSpeed(in BallContact contact, float duration) => -Math.Max(contact.Gap, 0) / duration;

    /// <summary>
    /// Makes the ball move away from the surface with at least the given speed. If it is negative, the ball may approach the surface that
    /// fast. Returns the change in speed.
    /// </summary>
    private static float SolvePressure(ref BallContact contact, float minSeparationSpeed)
    {
        var otherVelocity = contact.OtherBall?.Linear ?? contact.GroundVelocity;
        var separationSpeed = Vector3.Dot(contact.Ball.Linear - otherVelocity, contact.Normal);
        var oldPressure = contact.Pressure;
        SetPressure(ref contact, Math.Max(0, oldPressure + (minSeparationSpeed - separationSpeed) / contact.InverseMass));
        return Math.Abs(contact.Pressure - oldPressure) * contact.InverseMass;
    }

    /// <summary>Sets the accumulated normal impulse, and applies the difference to the balls.</summary>
    private static void SetPressure(ref BallContact contact, float pressure)
    {
        var impulse = contact.Normal * (pressure - contact.Pressure);
        contact.Pressure = pressure;
        contact.Ball.Linear += impulse * contact.Ball.InverseMass;
        if (contact.OtherBall is { } other) other.Linear -= impulse * other.InverseMass;
    }

    /// <summary>Stops the slip between the surfaces, or reduces it as far as the pressure allows. Returns the change in speed.</summary>
    private static float SolveFriction(ref BallContact contact)
    {
        var ball = contact.Ball;
        var other = contact.OtherBall;
        var normal = contact.Normal;

        // Compare the velocities at the contact point. The normal points from there to the centre of this ball, but away from that of the
        // other ball, so the spin has the opposite sign there.
        var surfaceVelocity = ball.Linear - Vector3.Cross(ball.Angular, normal) * ball.Radius;
        var otherSurfaceVelocity = other == null
            ? contact.GroundVelocity
            : other.Linear + Vector3.Cross(other.Angular, normal) * other.Radius;
        var slip = surfaceVelocity - otherSurfaceVelocity;
        slip -= normal * Vector3.Dot(slip, normal);

        // Start with the impulse that would stop the slip completely.
        var oldFriction = contact.Friction;
        var friction = oldFriction - slip / (contact.InverseMass * FrictionResponse);
        var strength = friction.Length();
        var slides = strength > contact.Grip.Static * contact.Pressure;
        if (slides) friction *= contact.Grip.Dynamic * contact.Pressure / strength;
        SetFriction(ref contact, friction);
        return (friction - oldFriction).Length() * contact.InverseMass;
    }

    /// <summary>Sets the accumulated friction impulse, and applies the difference to the velocity and spin of the balls.</summary>
    private static void SetFriction(ref BallContact contact, Vector3 friction)
    {
        var impulse = friction - contact.Friction;
        var spin = Vector3.Cross(impulse, contact.Normal) / Ball.InertiaFactor;
        contact.Friction = friction;

        var ball = contact.Ball;
        ball.Linear += impulse * ball.InverseMass;
        ball.Angular += spin * (ball.InverseMass / ball.Radius);
        if (contact.OtherBall is not { } other) return;

        // The other ball gets the opposite impulse, but also on its opposite side. So it spins in the same direction.
        other.Linear -= impulse * other.InverseMass;
        other.Angular += spin * (other.InverseMass / other.Radius);
    }

    /// <summary>Sets <see cref="Ball.PushVelocity"/> so that overlaps shrink, without pushing balls into something else.</summary>
    private static void SolveOverlaps(Span<BallContact> contacts, float duration)
    {
        var hasOverlap = false;
        foreach (ref var contact in contacts)
        {
            var maxSpeed = contact.OtherBall == null ? MaxPushSpeed : MaxBallPushSpeed;
            var allowedDepth = contact.OtherBall == null ? AllowedDepth : AllowedBallDepth;
            contact.PushSpeed = Math.Clamp((-contact.Gap - allowedDepth) * PushFraction / duration, 0, maxSpeed);
            if (contact.PushSpeed > 0) hasOverlap = true;
        }

        if (!hasOverlap) return;
        MarkAllBallsChanged(contacts);
        var hasConverged = false;
        for (var iteration = 0; !hasConverged && iteration < MaxPushIterations; iteration++)
        {
            hasConverged = true;
            foreach (ref var contact in contacts)
            {
                if (!contact.NeedsSolving) continue;
                hasConverged = false;
                MarkSolved(ref contact);
                if (SolvePush(ref contact) > MinChange) MarkBallsChanged(contact);
            }
        }
    }

    /// <summary>Gives the ball at least the push speed that the contact asks for. Returns the change in speed.</summary>
    private static float SolvePush(ref BallContact contact)
    {
        var ball = contact.Ball;
        var other = contact.OtherBall;
        var speed = Vector3.Dot(ball.PushVelocity - (other?.PushVelocity ?? Vector3.Zero), contact.Normal);
        var oldImpulse = contact.PushImpulse;
        contact.PushImpulse = Math.Max(0, oldImpulse + (contact.PushSpeed - speed) / contact.InverseMass);
        var change = contact.Normal * (contact.PushImpulse - oldImpulse);
        ball.PushVelocity += change * ball.InverseMass;
        if (other != null) other.PushVelocity -= change * other.InverseMass;
        return Math.Abs(contact.PushImpulse - oldImpulse) * contact.InverseMass;
    }
}
