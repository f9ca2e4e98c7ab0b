using System.Numerics;
using Jitter2;
using Jitter2.Dynamics.Constraints;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Simulates all colliders and bodies in steps of fixed length. Marbles have their own solver. Jitter solves the rest.</summary>
internal sealed class PhysicsWorld : IDisposable
{
    public const float StepLength = App.Clock.StepLength;

    /// <summary>Maximum distance a ball may travel in one substep, in radii. Below 1, its centre can't tunnel through a surface.</summary>
    private const float MaxTravelInRadii = 0.8f;
    private const int MinSubsteps = 2;

    /// <summary>Levels can move ground at any speed. If it would need more substeps than this, it may tunnel through a ball.</summary>
    private const int MaxSubsteps = 64;

    /// <summary>Budget per step for the number of balls times the number of substeps, since each substep moves all balls.</summary>
    private const int MaxBallSubsteps = 4000;

    /// <summary>
    /// Maximum number of solids near balls that are tested in a substep. Each ball gets an equal share. Only hundreds of balls in one heap
    /// exceed it.
    /// </summary>
    private const int MaxNeighboursOfAllBalls = 32_000;

    private readonly World world = new() { Gravity = JVector.Zero };
    private readonly SolidIndex solids = new();
    private readonly SolidIndex triggers = new();
    private readonly ContactFinder finder;
    private readonly LooseContacts looseContacts;
    private readonly PressureMemory firstSubstepMemory = new(0);
    private readonly PressureMemory laterSubstepMemory = new(1);
    private readonly TouchLog touches = new();
    private readonly TriggerVisits visits;
    private readonly List<Ball> balls = [];
    private readonly List<LooseBody> looseBodies = [];
    private readonly MovingGround ground;
    private readonly List<Solid> changedSolids = [];
    private int lastId;
    private int step;

    public PhysicsWorld(bool deterministic)
    {
        world.SolveMode = deterministic ? SolveMode.Deterministic : SolveMode.Regular;
        ground = new MovingGround(world, solids);
        finder = new ContactFinder(solids);
        looseContacts = new LooseContacts(world, solids, touches, looseBodies);
        visits = new TriggerVisits(solids, triggers);
        Casts = new Caster(solids, triggers);
    }

    public Caster Casts { get; }

    private int MaxNeighbours => MaxNeighboursOfAllBalls / Math.Max(balls.Count, 1);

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
        looseContacts.Remove(solid);
        ground.Remove(solid);
    }

    /// <summary>Replaces the shape of a solid. Contacts and trigger overlaps that persist get no exit and enter callbacks.</summary>
    public void Reshape(Solid solid, CollisionShape shape)
    {
        solid.Shape = shape;
        solid.FitTreeBox();
        TreeOf(solid).Update(solid);
        looseContacts.Remove(solid);
        MarkChanged(solid);
    }

    /// <summary>Sets the rigidbody that a solid belongs to, and updates whether the solid can be touched.</summary>
    public void SetRigidbody(Solid solid, Rigidbody? rigidbody)
    {
        var isTouchable = rigidbody is null || rigidbody.DetectCollisions;
        if (ReferenceEquals(solid.Rigidbody, rigidbody) && solid.Touchable == isTouchable) return;
        solid.Rigidbody = rigidbody;
        solid.Touchable = isTouchable;
        looseContacts.Remove(solid);
        MarkChanged(solid);
    }

    /// <summary>Moves static or kinematic ground. Casts see the new pose immediately, bodies on it follow in the next step.</summary>
    public void Move(Solid solid, Vector3 position, Quaternion orientation)
    {
        // Until its first step, a solid is still being placed in the level. It teleports then, without carrying anything along.
        if (solid.IsTrigger || !solid.IsPlaced) solid.SetPose(position, orientation);
        else ground.Move(solid, position, orientation);
        UpdateTree(solid);
        MarkChanged(solid);
    }

    /// <summary>Makes the next step check again which triggers the solid overlaps.</summary>
    public void MarkChanged(Solid solid)
    {
        if (solid.NeedsTriggerCheck) return;
        solid.NeedsTriggerCheck = true;
        changedSolids.Add(solid);
    }

    private void UpdateTree(Solid solid)
    {
        // The parts of a body can include removed solids until the body is rebuilt.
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

    public LooseBody AddLooseBody(BodySettings settings)
    {
        var looseBody = new LooseBody(++lastId, settings, world);
        looseBodies.Add(looseBody);
        return looseBody;
    }

    /// <summary>Teleports a body. It hits nothing on the way.</summary>
    public void Place(MovingBody body, Vector3 origin, Quaternion orientation)
    {
        body.Place(origin, orientation);
        foreach (var part in body.Parts)
        {
            part.Solid.SetPose(origin + Vector3.Transform(part.Position, orientation), orientation * part.Rotation);
            UpdateTree(part.Solid);
        }
    }

    /// <summary>Connects two bodies with a ball joint at the given position.</summary>
    /// <param name="maxDegrees">How far the joint may bend from its current angle.</param>
    public void Tie(LooseBody one, LooseBody other, Vector3 position, float maxDegrees)
    {
        Untie(one, other);
        one.JointedTo.Add(other);
        other.JointedTo.Add(one);
        world.CreateConstraint<BallSocket>(one.JitterBody, other.JitterBody).Initialize(position);

        var toOne = one.Position - position;
        var isLimited = maxDegrees < 180 && toOne.LengthSquared() > 1e-6f;
        if (!isLimited) return;

        // Jitter rejects a cone limit of 0 degrees.
        var limit = AngularLimit.FromDegree(0, MathF.Max(maxDegrees, 1));
        world.CreateConstraint<ConeLimit>(one.JitterBody, other.JitterBody).Initialize(Vector3.Normalize(toOne), limit);
    }

    public void Untie(LooseBody one, LooseBody other)
    {
        var areTied = one.JointedTo.Contains(other) && other.JointedTo.Contains(one);
        if (!areTied) return;
        one.JointedTo.Remove(other);
        other.JointedTo.Remove(one);
        var otherBody = other.JitterBody;
        var joints = one.JitterBody.Constraints.Where(joint => joint.Body1 == otherBody || joint.Body2 == otherBody).ToArray();
        foreach (var joint in joints) world.Remove(joint);
    }

    /// <summary>Removes a body but not its solids. They stop moving and count as ground from now on.</summary>
    public void Remove(MovingBody body)
    {
        foreach (var part in body.Parts)
        {
            if (part.Solid.Body != body) continue;
            part.Solid.Body = null;

            // The solid takes its next pose from the transform. It has to teleport there, without carrying or pushing other bodies.
            part.Solid.IsPlaced = false;
        }

        if (body is Ball ball)
        {
            balls.Remove(ball);
            if (ball.JitterProxy != null) world.Remove(ball.JitterProxy);
        }
        else if (body is LooseBody looseBody)
        {
            foreach (var other in looseBody.JointedTo) other.JointedTo.Remove(looseBody);
            looseBodies.Remove(looseBody);
            world.Remove(looseBody.JitterBody);
        }
    }

    /// <summary>Applies all forces and runs the substeps. Callbacks are deferred until <see cref="SendMessages"/>.</summary>
    public void Step()
    {
        step++;
        ground.BeginStep(looseBodies, looseContacts);
        foreach (var ball in balls)
        {
            ball.ApplyForces(StepLength);
            ball.Touching = false;
        }

        foreach (var looseBody in looseBodies) looseBody.ApplyForces(StepLength);

        var substepCount = CountSubsteps();
        for (var i = 0; i < substepCount; i++) RunSubstep(i, substepCount);

        ground.EndStep();
        CheckTriggersOfBodies();
        ProcessChangedSolids();
    }

    public void SendMessages()
    {
        visits.SendMessages(step);
        touches.SendMessages();
    }

    private void RunSubstep(int index, int count)
    {
        var duration = StepLength / count;
        finder.Find(balls, duration, MaxNeighbours);
        var contacts = finder.Contacts;
        foreach (var looseBody in looseBodies) looseBody.ApplyAcceleration(duration);
        if (looseBodies.Count > 0) looseContacts.RegisterAll();

        foreach (var ball in balls) ball.PushVelocity = Vector3.Zero;
        CurveFollower.RedirectBalls(contacts, duration);

        // Balls get the forces of the whole step in the first substep. Its contact impulses are larger, so they are cached separately.
        var memory = index == 0 ? firstSubstepMemory : laterSubstepMemory;
        memory.WarmStart(contacts);
        ContactSolver.Solve(contacts, index * duration, duration);
        memory.Store(contacts, balls);
        CurveFollower.UpdateGroundNormals(contacts, balls);
        RollingFriction.Apply(contacts);
        touches.Record(contacts);

        // Move everything with the solved velocities.
        foreach (var ball in balls) ball.StopLockedMotion();
        if (looseBodies.Count > 0) MoveLooseBodies(duration);
        ground.MoveToFraction((index + 1f) / count);
        foreach (var ball in balls)
        {
            ball.Move(duration);
            UpdateTree(ball.Solid);
        }

        // Balls bounce after they have moved, so that they really reach the surface.
        ContactSolver.SolveRebounds(contacts);
        foreach (var ball in balls)
        {
            ball.StopLockedMotion();
            ball.PreviousLinear = ball.Linear;
            visits.Check(ball, step, MaxNeighbours);
        }
    }

    /// <summary>Lets Jitter move the loose bodies. Balls that touch them take part as proxies, so that both push each other.</summary>
    private void MoveLooseBodies(float duration)
    {
        foreach (var ball in balls)
        {
            if (ball.JitterProxy == null) continue;
            LooseContacts.SetMotion(ball.JitterProxy, ball.Position, ball.Orientation, ball.Linear, ball.Angular);
        }

        foreach (var looseBody in looseBodies) looseBody.LastPosition = looseBody.Position;
        world.Step(duration, multiThread: false);
        foreach (var ball in balls)
        {
            if (ball.JitterProxy == null) continue;
            ball.Linear = ball.JitterProxy.Data.Velocity;
            ball.Angular = ball.JitterProxy.Data.AngularVelocity;
        }

        foreach (var looseBody in looseBodies)
        {
            if (!looseBody.IsAwake) continue;
            looseBody.UndoTunnelling(Casts);
            looseBody.MoveParts();
            foreach (var part in looseBody.Parts) UpdateTree(part.Solid);
        }
    }

    /// <summary>Returns how many substeps this step needs so that no ball tunnels through a surface, clamped to the budget.</summary>
    private int CountSubsteps()
    {
        var count = MinSubsteps;
        foreach (var ball in balls)
        {
            var travel = (ball.Linear.Length() + ground.FindTopSpeedNear(ball)) * StepLength;
            count = Math.Max(count, (int)MathF.Ceiling(travel / (MaxTravelInRadii * ball.Radius)));
        }

        var affordableCount = MaxBallSubsteps / Math.Max(balls.Count, 1);
        return Math.Min(count, Math.Clamp(affordableCount, MinSubsteps, MaxSubsteps));
    }

    /// <summary>Updates the trigger overlaps of loose bodies and of triggers on balls. Each substep checks the balls themselves.</summary>
    private void CheckTriggersOfBodies()
    {
        foreach (var ball in balls)
            foreach (var part in ball.Parts)
                if (part.Solid != ball.Solid) MoveAttachedTrigger(ball, part);
        foreach (var looseBody in looseBodies)
        {
            if (!looseBody.IsAwake) continue;
            foreach (var part in looseBody.Parts) visits.Check(part.Solid, step);
        }
    }

    /// <summary>Updates the trigger overlaps of new, moved and changed solids. From now on, they carry bodies when they move.</summary>
    private void ProcessChangedSolids()
    {
        foreach (var solid in changedSolids)
        {
            solid.NeedsTriggerCheck = false;
            solid.IsPlaced = true;
            if (!solid.Removed && (solid.IsTrigger || solid.Rigidbody is not null)) visits.Check(solid, step);
        }

        changedSolids.Clear();
    }

    /// <summary>Moves a trigger that is attached to a ball, and updates its overlaps.</summary>
    private void MoveAttachedTrigger(Ball ball, in Part part)
    {
        part.Solid.SetPose(ball.Origin + Vector3.Transform(part.Position, ball.Orientation), ball.Orientation * part.Rotation);
        UpdateTree(part.Solid);
        visits.Check(part.Solid, step);
    }

    public void Dispose() => world.Dispose();
}
