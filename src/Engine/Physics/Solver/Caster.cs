using System.Numerics;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Looks along lines and moves spheres through the world. What contains or touches the start is ignored, triangle by triangle.</summary>
public sealed class Caster
{
    /// <summary>A wall that the sphere leans on at the start must not be found instead of the floor below.</summary>
    private const float StartSkin = 0.01f;

    private readonly DynamicTree tree;
    private readonly Func<float> fastestGround;
    private readonly List<IDynamicTreeProxy> near = [];
    private readonly DynamicTree.RayCastFilterPre mayHit;
    private Vector3 start;
    private uint layers;

    internal Caster(DynamicTree tree, Func<float> fastestGround)
    {
        this.tree = tree;
        this.fastestGround = fastestGround;
        mayHit = MayHit;
    }

    public bool Ray(Vector3 from, Vector3 way, out CastHit hit, uint onLayers = uint.MaxValue)
    {
        start = from;
        layers = onLayers;
        hit = default;
        if (!tree.RayCast(from, way, 1, mayHit, null, out var proxy, out var normal, out var part)) return false;

        hit = new CastHit(ColliderOf(proxy!), from + way * part, normal, way.Length() * part);
        return true;
    }

    private bool MayHit(IDynamicTreeProxy proxy)
    {
        if ((ColliderOf(proxy).Layer & layers) == 0) return false;
        return proxy is TriangleShape || !NearestPoint.Find((RigidBodyShape)proxy, start, out var point) || point.Distance > 0;
    }

    public bool Sphere(Vector3 from, float radius, Vector3 way, out CastHit hit, uint onLayers = uint.MaxValue)
    {
        hit = default;
        var room = new Vector3(radius + fastestGround() * PhysicsWorld.StepLength);
        near.Clear();
        tree.Query(near, new JBoundingBox(Vector3.Min(from, from + way) - room, Vector3.Max(from, from + way) + room));

        var first = float.PositiveInfinity;
        foreach (var proxy in near)
        {
            var shape = (RigidBodyShape)proxy;
            var collider = ColliderOf(proxy);
            if ((collider.Layer & onLayers) == 0) continue;
            if (!NearestPoint.Find(shape, from, out var point) || point.Distance < radius + StartSkin) continue;
            if (!Meeting.Find(shape, from, radius, way, out point, out var time) || time >= first) continue;

            first = time;
            hit = new CastHit(collider, from + point.Offset, point.Normal, way.Length() * time);
        }

        return first <= 1;
    }

    private static Collider ColliderOf(IDynamicTreeProxy proxy) => (Collider)((RigidBodyShape)proxy).RigidBody.Tag!;
}
