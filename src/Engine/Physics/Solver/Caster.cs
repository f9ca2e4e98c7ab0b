using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Performs ray casts, sphere casts and overlap tests.</summary>
internal sealed class Caster(SolidIndex solids, SolidIndex triggers)
{
    /// <summary>
    /// Sphere casts ignore surfaces that are closer than this at the start. Otherwise, a downward cast beside a wall would hit the wall
    /// instead of the floor.
    /// </summary>
    private const float StartSkin = 0.01f;

    private readonly List<Solid> nearby = [];
    private readonly List<int> triangles = [];

    /// <summary>Reused for all ray casts to avoid allocations. Reads <see cref="layers"/>.</summary>
    private DynamicTree.RayCastFilterPre? layerFilter;
    private uint layers;

    /// <summary>Finds the first collider that a ray hits.</summary>
    /// <param name="unitDirection">Must have the length 1.</param>
    public bool Ray(Vector3 from, Vector3 unitDirection, float distance, uint layers, bool withTriggers, out CastHit hit)
    {
        this.layers = layers;
        hit = default;
        var hitsSolid = FindNearer(solids, from, unitDirection, ref distance, ref hit);

        // FindNearer has reduced the distance to that of the solid, so only a trigger in front of it replaces the hit.
        var hitsTrigger = withTriggers && FindNearer(triggers, from, unitDirection, ref distance, ref hit);
        return hitsSolid || hitsTrigger;
    }

    /// <summary>Finds the first collider within the given distance, and reduces the distance to that of the hit.</summary>
    private bool FindNearer(SolidIndex tree, Vector3 from, Vector3 unitDirection, ref float distance, ref CastHit hit)
    {
        layerFilter ??= candidate => IsOn((Solid)candidate, layers);
        if (tree.RayCast(from, unitDirection, layerFilter, ref distance, out var normal) is not { } solid) return false;

        hit = new CastHit(solid.Owner, from + unitDirection * distance, normal, distance);
        return true;
    }

    /// <summary>Finds the first ground between two points.</summary>
    public bool FindGround(Vector3 from, Vector3 to, out Vector3 point, out Vector3 normal)
    {
        var fraction = 1f;
        var ground = solids.RayCast(from, to - from, static solid => IsGround((Solid)solid), ref fraction, out normal);
        point = Vector3.Lerp(from, to, fraction);
        return ground != null;
    }

    private static bool IsGround(Solid solid) => solid is { Body: null, Touchable: true };

    private static bool IsOn(Solid solid, uint layers) => (layers & (1u << solid.Layer)) != 0;

    /// <summary>
    /// Finds the first collider that a moving sphere hits. Ignores colliders that it touches at the start. Of a mesh, only the touched
    /// triangles are ignored, so the sphere can still hit the others.
    /// </summary>
    public bool Sphere(Vector3 from, float radius, Vector3 movement, uint layers, bool withTriggers, out CastHit hit)
    {
        hit = default;
        var margin = new Vector3(radius);
        var to = from + movement;
        FindNearby(new JBoundingBox(Vector3.Min(from, to) - margin, Vector3.Max(from, to) + margin), layers, withTriggers);

        var firstFraction = float.PositiveInfinity;
        foreach (var solid in nearby)
        {
            if (solid.Shape is not MeshShape mesh)
            {
                KeepIfFirst(new Piece(solid), from, radius, movement, ref firstFraction, ref hit);
                continue;
            }

            var (start, end) = (solid.ToLocal(from), solid.ToLocal(to));
            triangles.Clear();
            mesh.Find(Vector3.Min(start, end) - margin, Vector3.Max(start, end) + margin, triangles);
            foreach (var triangle in triangles) KeepIfFirst(new Piece(solid, triangle), from, radius, movement, ref firstFraction, ref hit);
        }

        return firstFraction <= 1;
    }

    /// <summary>Replaces the hit if the sphere meets this piece earlier.</summary>
    private static void KeepIfFirst(in Piece piece, Vector3 from, float radius, Vector3 movement, ref float firstFraction, ref CastHit hit)
    {
        // Find returns false if the centre is inside a convex hull or behind a triangle. Ignore these as well.
        var touchesAtStart = !NearestPoint.Find(piece, from, out var point) || point.Distance < radius + StartSkin;
        if (touchesAtStart) return;
        if (!SweepTest.Find(piece, from, radius, movement, out point, out var fraction) || fraction >= firstFraction) return;

        firstFraction = fraction;
        hit = new CastHit(piece.Solid.Owner, from + point.Offset, point.Normal, movement.Length() * fraction);
    }

    public List<Collider> Overlap(
        CollisionShape shape, Vector3 position, Quaternion orientation, uint layers, bool withTriggers, List<Collider> found)
    {
        FindNearby(shape.BoxAt(position, orientation), layers, withTriggers);
        foreach (var solid in nearby)
            if (Overlaps.Test(shape, position, orientation, solid)) found.Add(solid.Owner);
        return found;
    }

    /// <summary>Fills <see cref="nearby"/> with the solids on the given layers whose boxes overlap the given one.</summary>
    private void FindNearby(JBoundingBox box, uint layers, bool withTriggers)
    {
        nearby.Clear();
        solids.Find(box, nearby);
        if (withTriggers) triggers.Find(box, nearby);
        for (var i = nearby.Count - 1; i >= 0; i--)
            if (!IsOn(nearby[i], layers)) nearby.RemoveAt(i);
    }
}
