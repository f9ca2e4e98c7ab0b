using System.Numerics;
using Jitter2;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Everything solid in a scene, moved on in steps of equal length.</summary>
public sealed class PhysicsWorld : IDisposable
{
    public const float StepLength = 0.02f;

    /// <summary>In radii: how far a ball may travel in one inner step. Its centre then never gets past a surface unseen.</summary>
    private const float LongestTravel = 0.8f;
    private const int FewestInnerSteps = 2;

    private readonly World world = new() { Gravity = JVector.Zero };
    private readonly ContactFinder finder;
    private readonly TouchLog touches = new();
    private readonly List<Ball> balls = [];
    private readonly List<LooseBody> looseBodies = [];
    private readonly List<Ground> underway = [];
    private readonly List<Ground> movingGround = [];
    private readonly List<TriggerVolume> triggers = [];
    private int lastId;

    /// <param name="repeatable">The same calls then give the same numbers in every run.</param>
    public PhysicsWorld(bool repeatable = false)
    {
        world.SolveMode = repeatable ? SolveMode.Deterministic : SolveMode.Regular;
        world.DynamicTree.Filter = LibrarySolves;
        finder = new ContactFinder(world.DynamicTree);
        Casts = new Caster(world.DynamicTree, FastestGround);
    }

    public Caster Casts { get; }

    /// <summary>Balls, ground and their pairs are ours; the library need not even remember that they are close.</summary>
    private static bool LibrarySolves(IDynamicTreeProxy a, IDynamicTreeProxy b)
    {
        var first = ((RigidBodyShape)a).RigidBody;
        var second = ((RigidBodyShape)b).RigidBody;
        return first != second && (first.Tag is LooseBody || second.Tag is LooseBody);
    }

    public Ground AddBox(Vector3 centre, Vector3 size, Quaternion? orientation = null, Surface? surface = null, string name = "") =>
        AddGround([new BoxShape(size)], centre, orientation, surface, name);

    public Ground AddMesh(TriangleMesh mesh, Vector3 position = default, Quaternion? orientation = null, Surface? surface = null, string name = "") =>
        AddGround(TriangleShape.CreateAllShapes(mesh), position, orientation, surface, name);

    private Ground AddGround(IEnumerable<RigidBodyShape> shapes, Vector3 position, Quaternion? orientation, Surface? surface, string name)
    {
        var parts = shapes.ToArray();
        var farthest = parts.Max(part => Vector3.Max(Vector3.Abs(part.WorldBoundingBox.Min), Vector3.Abs(part.WorldBoundingBox.Max)).Length());
        var body = world.CreateRigidBody();
        body.Position = position;
        body.Orientation = orientation ?? Quaternion.Identity;
        var ground = new Ground(body, ++lastId, farthest, underway) { Name = name, Surface = surface ?? new Surface() };
        body.AddShapes(parts, MassInertiaUpdateMode.Preserve);

        // Last, because every other change wakes the body, and waking ground is looked at in each step.
        body.MotionType = MotionType.Static;
        return ground;
    }

    public Ball AddBall(Vector3 position, float radius = 0.41f, float mass = 1, string name = "")
    {
        var body = world.CreateRigidBody();
        body.Position = position;
        var ball = new Ball(body, ++lastId, radius) { Name = name };
        body.AddShape(new SphereShape(radius));
        body.SetMassInertia(mass);
        balls.Add(ball);
        return ball;
    }

    public LooseBody AddCrate(Vector3 position, Vector3 size, float mass = 1, string name = "")
    {
        var body = world.CreateRigidBody();
        body.Position = position;
        var crate = new LooseBody(body, ++lastId) { Name = name };
        body.AddShape(new BoxShape(size));
        body.SetMassInertia(mass);
        looseBodies.Add(crate);
        return crate;
    }

    public TriggerVolume AddTriggerBox(Vector3 centre, Vector3 size, Quaternion? orientation = null) =>
        Add(new TriggerVolume(new BoxShape(size), centre, orientation ?? Quaternion.Identity));

    public TriggerVolume AddTriggerSphere(Vector3 centre, float radius) =>
        Add(new TriggerVolume(new SphereShape(radius), centre, Quaternion.Identity));

    private TriggerVolume Add(TriggerVolume trigger)
    {
        triggers.Add(trigger);
        return trigger;
    }

    public void Remove(TriggerVolume trigger) => triggers.Remove(trigger);

    public void Remove(Collider collider)
    {
        if (collider.Removed) return;

        collider.Removed = true;
        switch (collider)
        {
            case Ball ball: balls.Remove(ball); break;
            case LooseBody loose: looseBodies.Remove(loose); break;
            case Ground ground: underway.Remove(ground); movingGround.Remove(ground); break;
        }

        world.Remove(collider.Body);
    }

    /// <summary>One step: forces, inner steps, then the messages about what happened.</summary>
    public void Step()
    {
        SetGroundOff();
        foreach (var ball in balls) ball.ApplyForces(StepLength);
        foreach (var body in looseBodies) body.ApplyForces(StepLength);
        foreach (var ball in balls) ball.Touching = false;

        var count = CountInnerSteps();
        for (var i = 0; i < count; i++) InnerStep(StepLength / count);

        LetGroundArrive();
        foreach (var body in looseBodies) LookForTriggers(body);
        foreach (var ground in movingGround) LookForTriggers(ground);
        for (var i = 0; i < triggers.Count; i++) triggers[i].Deliver();
        touches.Deliver();
    }

    private void InnerStep(float time)
    {
        finder.Find(balls, time, FastestGround());
        var contacts = finder.Contacts;

        foreach (var ball in balls) ball.ReadMotion();
        CurveFollower.Turn(contacts, time);
        ContactSolver.Solve(contacts, time);
        CurveFollower.Remember(contacts, balls);
        RollingFriction.Apply(contacts);
        touches.Note(contacts);
        foreach (var ball in balls) ball.SetOff();

        foreach (var body in looseBodies) RefreshSurfaces(body);
        world.Step(time, multiThread: false);
        foreach (var body in looseBodies) touches.Note(body);

        foreach (var ball in balls) ball.Arrive();
        ContactSolver.Settle(contacts);
        foreach (var ball in balls)
        {
            ball.WriteMotion();
            LookForTriggers(ball);
        }
    }

    /// <summary>The library fixes friction when a pair first touches; written again each time, a changed surface counts at once.</summary>
    private static void RefreshSurfaces(LooseBody body)
    {
        body.RememberVelocity();
        foreach (var arbiter in body.Body.Contacts)
        {
            if (arbiter.Body1.Tag is not Collider first || arbiter.Body2.Tag is not Collider second) continue;
            var grip = Grip.Between(first.Surface, second.Surface);
            ref var data = ref arbiter.Handle.Data;
            data.Friction = grip.Static;
            data.Restitution = grip.Bounce;
        }
    }

    private int CountInnerSteps()
    {
        var count = FewestInnerSteps;
        var ground = FastestGround();
        foreach (var ball in balls)
        {
            var travel = (ball.Velocity.Length() + ground) * StepLength;
            count = Math.Max(count, (int)MathF.Ceiling(travel / (LongestTravel * ball.Radius)));
        }

        return count;
    }

    private float FastestGround()
    {
        var fastest = 0f;
        foreach (var ground in underway) fastest = Math.Max(fastest, ground.Speed);
        return fastest;
    }

    private void SetGroundOff()
    {
        foreach (var ground in underway)
        {
            if (ground.Written) ground.SetOff(StepLength);
            else ground.Rest();
        }
    }

    private void LetGroundArrive()
    {
        for (var i = underway.Count - 1; i >= 0; i--)
        {
            var ground = underway[i];
            if (!movingGround.Contains(ground)) movingGround.Add(ground);
            if (ground.Written) ground.Arrive();
            else underway.RemoveAt(i);
        }
    }

    private void LookForTriggers(Collider visitor)
    {
        foreach (var trigger in triggers) trigger.Look(visitor);
    }

    public void Dispose() => world.Dispose();
}
