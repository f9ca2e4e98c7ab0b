using System.Numerics;
using Jitter2;
using Jitter2.Dynamics.Constraints;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Everything solid in all scenes, moved on in steps of equal length.</summary>
internal sealed class PhysicsWorld : IDisposable
{
    public const float StepLength = App.Clock.StepLength;

    /// <summary>In radii: how far a ball may travel in one inner step. Its centre then never gets past a surface unseen.</summary>
    private const float MaxTravelInRadii = 0.8f;
    private const int MinInnerSteps = 2;

    /// <summary>
    /// Levels can move their ground at any speed. Ground that is too fast even for this many inner steps may pass through a ball.
    /// </summary>
    private const int MaxInnerSteps = 64;

    /// <summary>
    /// All balls share these limits equally. A few hundred balls side by side stay below them, but hundreds in one place, or in a heap of
    /// blocks or triggers, would need far more.
    /// </summary>
    private const int MaxInnerStepsInAll = 4000;
    private const int MaxNeighboursInAll = 32_000;

    private readonly World world = new() { Gravity = JVector.Zero };
    private readonly SolidIndex solids = new();
    private readonly SolidIndex triggers = new();
    private readonly ContactFinder finder;
    private readonly LooseContacts looseContacts;
    private readonly PressureMemory[] memories = [new(), new()];
    private readonly TouchLog touches = new();
    private readonly TriggerVisits visits;
    private readonly List<Ball> balls = [];
    private readonly List<LooseBody> crates = [];
    private readonly MovingGround ground;
    private readonly List<Solid> changedSolids = [];
    private int lastId;
    private int step;

    /// <param name="repeatable">Whether the same calls give the same numbers in every run.</param>
    public PhysicsWorld(bool repeatable)
    {
        world.SolveMode = repeatable ? SolveMode.Deterministic : SolveMode.Regular;
        ground = new MovingGround(world, solids);
        finder = new ContactFinder(solids);
        looseContacts = new LooseContacts(world, solids, touches, crates);
        visits = new TriggerVisits(solids, triggers);
        Casts = new Caster(solids, triggers);
    }

    public Caster Casts { get; }

    private int MaxNeighbours => MaxNeighboursInAll / Math.Max(balls.Count, 1);

    private SolidIndex TreeOf(Solid solid) => solid.IsTrigger ? triggers : solids;

    public Solid Add(Collider owner, CollisionShape shape, bool isTrigger, Vector3 position, Quaternion orientation)
    {
        var solid = new Solid(++lastId, owner, shape) { IsTrigger = isTrigger };
        solid.SetPose(position, orientation);
        solid.FitTreeBox();
        TreeOf(solid).Add(solid);
        MarkChanged(solid);
        return solid;
    }

    public void Remove(Solid solid)
    {
        if (solid.Removed) return;
        solid.Removed = true;
        TreeOf(solid).Remove(solid);
        looseContacts.Forget(solid);
        ground.Stop(solid);
    }

    /// <summary>Gives a solid another shape. No exit or enter is reported for solids and triggers that it still touches.</summary>
    public void Reshape(Solid solid, CollisionShape shape)
    {
        solid.Shape = shape;
        solid.FitTreeBox();
        TreeOf(solid).Update(solid);
        looseContacts.Forget(solid);
        MarkChanged(solid);
    }

    /// <summary>Sets to which body a solid belongs, and whether it can be touched.</summary>
    public void SetRigidbody(Solid solid, Rigidbody? rigidbody)
    {
        var isTouchable = rigidbody is null || rigidbody.DetectCollisions;
        if (ReferenceEquals(solid.Rigidbody, rigidbody) && solid.Touchable == isTouchable) return;
        solid.Rigidbody = rigidbody;
        solid.Touchable = isTouchable;
        looseContacts.Forget(solid);
        MarkChanged(solid);
    }

    /// <summary>Casts see the new pose at once; what stands on the ground is carried there during the next step.</summary>
    public void Move(Solid solid, Vector3 position, Quaternion orientation)
    {
        // A solid that no step has seen yet is still being put in its place, so it carries nothing along.
        if (solid.IsTrigger || !solid.Settled) solid.SetPose(position, orientation);
        else ground.Move(solid, position, orientation);
        UpdateTree(solid);
        MarkChanged(solid);
    }

    /// <summary>Notes that a solid has changed, so that the next step checks again which triggers it is in.</summary>
    public void MarkChanged(Solid solid)
    {
        if (solid.NeedsTriggerCheck) return;
        solid.NeedsTriggerCheck = true;
        changedSolids.Add(solid);
    }

    private void UpdateTree(Solid solid)
    {
        // Until a body is rebuilt, it also holds parts that were removed.
        if (solid.Removed) return;
        var hasGrown = solid.GrowTreeBox(solid.ExactBox);
        if (hasGrown) TreeOf(solid).Update(solid);
    }

    public Ball AddBall(Solid solid, BodySettings settings)
    {
        var ball = new Ball(++lastId, settings, solid);
        balls.Add(ball);
        return ball;
    }

    public LooseBody AddCrate(BodySettings settings)
    {
        var crate = new LooseBody(++lastId, settings, world);
        crates.Add(crate);
        return crate;
    }

    /// <summary>Puts a body somewhere else; nothing between the two places is hit.</summary>
    public void Place(MovingBody body, Vector3 origin, Quaternion orientation)
    {
        body.Place(origin, orientation);
        foreach (var part in body.Parts)
        {
            part.Solid.SetPose(origin + Vector3.Transform(part.Position, orientation), orientation * part.Rotation);
            UpdateTree(part.Solid);
        }
    }

    /// <summary>Ties two bodies together at a point.</summary>
    /// <param name="maxDegrees">How far the bodies may bend from their present angle to each other.</param>
    public void Tie(LooseBody one, LooseBody other, Vector3 position, float maxDegrees)
    {
        Untie(one, other);
        one.JointedTo.Add(other);
        other.JointedTo.Add(one);
        world.CreateConstraint<BallSocket>(one.Body, other.Body).Initialize(position);

        var toOne = one.Position - position;
        var isLimited = maxDegrees < 180 && toOne.LengthSquared() > 1e-6f;
        if (!isLimited) return;
        var limit = AngularLimit.FromDegree(0, MathF.Max(maxDegrees, 1));
        world.CreateConstraint<ConeLimit>(one.Body, other.Body).Initialize(Vector3.Normalize(toOne), limit);
    }

    public void Untie(LooseBody one, LooseBody other)
    {
        var areTied = one.JointedTo.Contains(other) && other.JointedTo.Contains(one);
        if (!areTied) return;
        one.JointedTo.Remove(other);
        other.JointedTo.Remove(one);
        foreach (var constraint in one.Body.Constraints.Where(tie => tie.Body1 == other.Body || tie.Body2 == other.Body).ToArray())
            world.Remove(constraint);
    }

    /// <summary>The body's parts stay and become ground, unless they are removed as well.</summary>
    public void Remove(MovingBody body)
    {
        foreach (var part in body.Parts)
        {
            if (part.Solid.Body != body) continue;
            part.Solid.Body = null;
            part.Solid.Settled = false;
        }

        if (body is Ball ball)
        {
            balls.Remove(ball);
            if (ball.StandIn != null) world.Remove(ball.StandIn);
        }
        else if (body is LooseBody crate)
        {
            foreach (var other in crate.JointedTo) other.JointedTo.Remove(crate);
            crates.Remove(crate);
            world.Remove(crate.Body);
        }
    }

    /// <summary>Applies the forces, then runs the inner steps. Messages wait until <see cref="SendMessages"/> is called.</summary>
    public void Step()
    {
        step++;
        ground.BeginStep(crates, looseContacts);
        foreach (var ball in balls)
        {
            ball.ApplyForces(StepLength);
            ball.Touching = false;
        }

        foreach (var crate in crates) crate.ApplyForces(StepLength);

        var count = CountInnerSteps();
        for (var i = 0; i < count; i++) InnerStep(i, count);

        ground.EndStep();
        CheckTriggers();
    }

    public void SendMessages()
    {
        visits.SendMessages(step);
        touches.SendMessages();
    }

    /// <summary>Moves everything on by one of the equal parts of a step.</summary>
    private void InnerStep(int number, int count)
    {
        var duration = StepLength / count;
        finder.Find(balls, duration, MaxNeighbours);
        var contacts = finder.Contacts;
        foreach (var crate in crates) crate.ApplyAcceleration(duration);
        if (crates.Count > 0) looseContacts.RegisterAll();

        foreach (var ball in balls) ball.PushVelocity = Vector3.Zero;
        CurveFollower.TurnBalls(contacts, duration);

        // The forces of the whole step act in its first inner step. Contacts press harder there, so their
        // pressures are remembered separately.
        var slot = number == 0 ? 0 : 1;
        memories[slot].Recall(contacts, slot);
        ContactSolver.Solve(contacts, number * duration, duration);
        memories[slot].Keep(contacts, balls, slot);
        CurveFollower.RememberGround(contacts, balls);
        RollingFriction.Apply(contacts);
        touches.Record(contacts);

        foreach (var ball in balls) ball.StopLockedMotion();
        if (crates.Count > 0) MoveCrates(duration);
        ground.MoveToFraction((number + 1f) / count);
        foreach (var ball in balls)
        {
            ball.Move(duration);
            UpdateTree(ball.Solid);
        }

        ContactSolver.SolveRebounds(contacts);
        foreach (var ball in balls)
        {
            ball.StopLockedMotion();
            ball.LastLinear = ball.Linear;
            visits.Check(ball, step, MaxNeighbours);
        }
    }

    /// <summary>
    /// Has the physics library move crates and shards. Balls that have met one take part with a body of the library, their stand-in, so
    /// that both push each other.
    /// </summary>
    private void MoveCrates(float duration)
    {
        foreach (var ball in balls)
        {
            if (ball.StandIn != null) LooseContacts.SetMotion(ball.StandIn, ball.Position, ball.Orientation, ball.Linear, ball.Angular);
        }

        foreach (var crate in crates) crate.LastPosition = crate.Position;
        world.Step(duration, multiThread: false);
        foreach (var ball in balls)
        {
            if (ball.StandIn == null) continue;
            ball.Linear = ball.StandIn.Data.Velocity;
            ball.Angular = ball.StandIn.Data.AngularVelocity;
        }

        foreach (var crate in crates)
        {
            if (!crate.Body.IsActive) continue;
            crate.StayOutside(Casts);
            crate.MoveParts();
            foreach (var part in crate.Parts) UpdateTree(part.Solid);
        }
    }

    /// <summary>
    /// Returns into how many inner steps this step is divided: enough that no ball passes a surface unnoticed, as far as the limits allow.
    /// </summary>
    private int CountInnerSteps()
    {
        var count = MinInnerSteps;
        foreach (var ball in balls)
        {
            var travel = (ball.Linear.Length() + ground.FindTopSpeedNear(ball)) * StepLength;
            count = Math.Max(count, (int)MathF.Ceiling(travel / (MaxTravelInRadii * ball.Radius)));
        }

        var equalShare = MaxInnerStepsInAll / Math.Max(balls.Count, 1);
        return Math.Min(count, Math.Clamp(equalShare, MinInnerSteps, MaxInnerSteps));
    }

    /// <summary>
    /// Checks which triggers everything is in that has moved or changed. Balls themselves are checked after each inner step.
    /// </summary>
    private void CheckTriggers()
    {
        foreach (var ball in balls)
            foreach (var part in ball.Parts)
                if (part.Solid != ball.Solid) MoveAttachedTrigger(ball, part);
        foreach (var crate in crates)
        {
            if (!crate.Body.IsActive) continue;
            foreach (var part in crate.Parts) visits.Check(part.Solid, step);
        }

        foreach (var solid in changedSolids)
        {
            solid.NeedsTriggerCheck = false;
            solid.Settled = true;
            if (!solid.Removed && (solid.IsTrigger || solid.Rigidbody is not null)) visits.Check(solid, step);
        }

        changedSolids.Clear();
    }

    /// <summary>Moves a trigger that is attached to a ball, and checks what it now overlaps.</summary>
    private void MoveAttachedTrigger(Ball ball, in Part part)
    {
        part.Solid.SetPose(ball.Origin + Vector3.Transform(part.Position, ball.Orientation), ball.Orientation * part.Rotation);
        UpdateTree(part.Solid);
        visits.Check(part.Solid, step);
    }

    public void Dispose() => world.Dispose();
}
