using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Synchronises the scene's colliders and bodies with the solver's world.</summary>
internal static class PhysicsScene
{
    /// <summary>A kinematic body that moves farther than this in one step is drawn at its new place at once, not on the way.</summary>
    public const float MaxGlide = 1.2f;

    private static readonly List<Collider> changedColliders = [];
    private static readonly List<Rigidbody> bodies = [];
    private static readonly List<Rigidbody> bodiesToBuild = [];
    private static readonly List<ConstantForce> constantForces = [];
    private static readonly List<BallJoint> joints = [];
    private static PhysicsWorld? world;

    /// <summary>Whether the same calls give the same numbers in every run. To be set before the first collider wakes.</summary>
    public static bool Repeatable { get; set; }

    /// <summary>Whether bodies are drawn between the poses of two steps. Not needed if every frame is exactly one step long.</summary>
    public static bool DrawsBetweenSteps { get; set; } = true;

    public static Caster Casts
    {
        get
        {
            Sync();
            return World.Casts;
        }
    }

    private static PhysicsWorld World => world ??= new PhysicsWorld(Repeatable);

    public static void QueueRefresh(Collider collider) => changedColliders.Add(collider);

    public static void QueueBuild(Rigidbody body)
    {
        if (body.IsQueuedForBuild) return;
        body.IsQueuedForBuild = true;
        bodiesToBuild.Add(body);
    }

    public static void Add(Rigidbody body) => bodies.Add(body);
    public static void Remove(Rigidbody body) => bodies.Remove(body);
    public static void Add(ConstantForce force) => constantForces.Add(force);
    public static void Remove(ConstantForce force) => constantForces.Remove(force);
    public static void Add(BallJoint joint) => joints.Add(joint);
    public static void Remove(BallJoint joint) => joints.Remove(joint);
    public static void Untie(LooseBody one, LooseBody other) => world?.Untie(one, other);
    public static void Remove(Solid solid) => world?.Remove(solid);
    public static void Remove(MovingBody body) => world?.Remove(body);
    public static void Place(MovingBody body, Vector3 position, Quaternion rotation) => World.Place(body, position, rotation);

    /// <summary>Tells the solver of everything that was made, moved or changed since the last time.</summary>
    public static void Sync()
    {
        for (var i = 0; i < changedColliders.Count; i++) TryUpdate(changedColliders[i], static collider => collider.Refresh(World));
        changedColliders.Clear();
        for (var i = 0; i < bodiesToBuild.Count; i++)
        {
            var isBuilt = TryUpdate(bodiesToBuild[i], static body => body.Build(World));
            if (!isBuilt) bodiesToBuild[i].IsKinematic = true;
        }

        bodiesToBuild.Clear();
        foreach (var joint in joints) TryUpdate(joint, static joint => joint.Refresh(World));
    }

    /// <summary>One mesh or body that can't be used must not stop all physics.</summary>
    private static bool TryUpdate<T>(T component, Action<T> update) where T : Component
    {
        try
        {
            update(component);
            return true;
        }
        catch (Exception error)
        {
            EngineLog.Exception(error, component);
            return false;
        }
    }

    /// <summary>Call this before the first step of a frame: it moves the bodies from interpolated poses back to the true ones.</summary>
    public static void BeginSteps()
    {
        foreach (var body in bodies) body.RestoreTruePose();
    }

    /// <summary>One step of the solver, then trigger messages, then collision messages.</summary>
    public static void Step()
    {
        Sync();
        for (var i = 0; i < constantForces.Count; i++) constantForces[i].Apply();
        foreach (var body in bodies) body.BeginStep();
        World.Step();
        foreach (var body in bodies) body.EndStep();
        World.SendMessages();
    }

    /// <summary>Puts the bodies where they are to be drawn in this frame.</summary>
    public static void Show()
    {
        foreach (var body in bodies) body.Show(DrawsBetweenSteps ? Clock.Blend : 1);
    }

    public static void Clear()
    {
        changedColliders.Clear();
        bodies.Clear();
        bodiesToBuild.Clear();
        constantForces.Clear();
        joints.Clear();
        world?.Dispose();
        world = null;
    }
}
