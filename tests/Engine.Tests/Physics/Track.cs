using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Tests.Physics;

/// <summary>A scene without a window, with the pieces of ground and the marbles that the cases need.</summary>
internal sealed class Track(float frameLength = Clock.StepLength) : IDisposable
{
    public const float Radius = 0.41f;
    public static readonly Vector3 Gravity = new(0, -50, 0);

    private readonly HeadlessHost host = new() { FrameLength = frameLength };

    public Collider Box(Vector3 center, Vector3 size, Quaternion? rotation = null, Surface? surface = null)
    {
        var item = new SceneObject("Box");
        item.Transform.SetPositionAndRotation(center, rotation ?? Quaternion.Identity);
        item.Transform.LocalScale = size;
        var box = item.AddComponent<BoxCollider>();
        if (surface != null) box.Surface = surface;
        return box;
    }

    /// <summary>A field of adjoining blocks of one unit. Their tops lie at height 0 or as high as the function says.</summary>
    public void Blocks(int fromX, int toX, int fromZ, int toZ, Func<int, int, float>? height = null, Surface? surface = null)
    {
        for (var x = fromX; x < toX; x++)
            for (var z = fromZ; z < toZ; z++)
                Box(new Vector3(x + 0.5f, (height?.Invoke(x, z) ?? 0) - 0.5f, z + 0.5f), Vector3.One, surface: surface);
    }

    public MeshCollider Mesh(Mesh mesh, Vector3 position = default, Quaternion? rotation = null)
    {
        var item = new SceneObject("Mesh");
        item.Transform.SetPositionAndRotation(position, rotation ?? Quaternion.Identity);
        var collider = item.AddComponent<MeshCollider>();
        collider.Mesh = mesh;
        return collider;
    }

    /// <summary>
    /// A marble like the game's: its collider of radius 1 is scaled down. It has no drag or rolling friction until a test sets them.
    /// </summary>
    public Rigidbody Ball(Vector3 center, bool hasGravity = true)
    {
        var item = new SceneObject("Ball");
        item.Transform.Position = center;
        item.Transform.LocalScale = Vector3.One * Radius;
        var sphere = item.AddComponent<SphereCollider>();
        sphere.Radius = 1;
        sphere.Surface = Surface.Marble();
        var body = item.AddComponent<Rigidbody>();
        body.AngularDrag = body.RollingFriction = 0;
        body.MaxAngularVelocity = float.PositiveInfinity;
        if (hasGravity) item.AddComponent<ConstantForce>().Force = Gravity;
        return body;
    }

    /// <summary>A ball on ground of height 0, already rolling without slip.</summary>
    public Rigidbody RollingBall(Vector3 groundPoint, Vector3 velocity)
    {
        var ball = Ball(groundPoint + new Vector3(0, Radius, 0));
        ball.Velocity = velocity;
        ball.AngularVelocity = Vector3.Cross(Vector3.Up, velocity) / Radius;
        return ball;
    }

    public Rigidbody Crate(Vector3 center, Vector3 size, float mass = 1)
    {
        var crate = Box(center, size).SceneObject.AddComponent<Rigidbody>();
        crate.Mass = mass;
        crate.SceneObject.AddComponent<ConstantForce>().Force = Gravity * mass;
        return crate;
    }

    public Collider Trigger(Vector3 center, Vector3 size)
    {
        var volume = Box(center, size);
        volume.IsTrigger = true;
        return volume;
    }

    public static void SetGravity(Rigidbody body, Vector3 force) => body.GetComponent<ConstantForce>()!.Force = force;

    /// <summary>Plays one frame: a physics step, unless the frames have another length.</summary>
    public void Step() => host.Step();

    /// <summary>Plays whole steps; the action runs after each.</summary>
    public void Run(float seconds, Action? eachStep = null)
    {
        for (var step = 0; step < (int)MathF.Round(seconds / Clock.StepLength); step++)
        {
            host.Step();
            eachStep?.Invoke();
        }
    }

    /// <summary>Plays whole steps, and returns the largest value after any of them, but at least 0.</summary>
    public float MaxDuring(float seconds, Func<float> measure)
    {
        var max = 0f;
        Run(seconds, () => max = MathF.Max(max, measure()));
        return max;
    }

    public void Dispose() => host.Dispose();
}
