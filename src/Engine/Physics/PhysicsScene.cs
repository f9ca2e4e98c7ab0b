using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Synchronises the colliders and rigidbodies of all scenes with the <see cref="PhysicsWorld"/>.</summary>
internal static class PhysicsScene
{
    /// <summary>A kinematic body that moves farther than this in one step teleports: it is drawn without interpolation.</summary>
    public const float MaxInterpolatedDistance = 1.2f;

    private static readonly List<Collider> changedColliders = [];
    private static readonly List<Rigidbody> bodies = [];
    private static readonly List<Rigidbody> bodiesToBuild = [];
    private static readonly List<ConstantForce> constantForces = [];
    private static readonly List<BallJoint> joints = [];
    private static PhysicsWorld? world;

    /// <summary>Whether the simulation is deterministic. Has to be set before the first collider wakes.</summary>
    public static bool Deterministic { get; set; }

    /// <summary>Whether bodies are interpolated between two steps. Unnecessary if every frame is exactly one step long.</summary>
    public static bool InterpolatesBodies { get; set; } = true;

    public static Caster Casts
    {
        get
        {
            Sync();
            return World.Casts;
        }
    }

    private static PhysicsWorld World => world ??= new PhysicsWorld(Deterministic);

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

    /// <summary>Updates the solver with all colliders, bodies and joints that have changed since the last call.</summary>
    public static void Sync()
    {
        for (var i = 0; i < changedColliders.Count; i++) TryUpdate(changedColliders[i], static collider => collider.Refresh(World));
        changedColliders.Clear();
        for (var i = 0; i < bodiesToBuild.Count; i++)
        {
            // Without a solver body, the rigidbody can't move. As a kinematic one, its colliders at least become solid ground.
            var isBuilt = TryUpdate(bodiesToBuild[i], static body => body.Build(World));
            if (!isBuilt) bodiesToBuild[i].IsKinematic = true;
        }

        bodiesToBuild.Clear();
        foreach (var joint in joints) TryUpdate(joint, static joint => joint.Refresh(World));
    }

    /// <summary>Returns false if there was an exception. It is only logged: an invalid mesh must not stop the whole simulation.</summary>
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

    /// <summary>Has to be called before the first step of a frame. Replaces the interpolated poses by the simulated ones.</summary>
    public static void BeginSteps()
    {
        foreach (var body in bodies) body.RestoreSimulatedPose();
    }

    /// <summary>Runs one step of the solver, then the trigger callbacks, then the collision callbacks.</summary>
    public static void Step()
    {
        Sync();
        for (var i = 0; i < constantForces.Count; i++) constantForces[i].Apply();
        foreach (var body in bodies) body.BeginStep();
        World.Step();
        foreach (var body in bodies) body.EndStep();
        World.SendMessages();
    }

    /// <summary>Moves the transforms of all bodies to their interpolated poses for this frame.</summary>
    public static void Show()
    {
        foreach (var body in bodies) body.Show(InterpolatesBodies ? Clock.Blend : 1);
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
