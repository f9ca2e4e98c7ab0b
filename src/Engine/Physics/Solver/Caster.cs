using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds the solids along a ray, in the way of a moving sphere, or inside a form.</summary>
internal sealed class Caster(SolidIndex solids, SolidIndex triggers)
{
    /// <summary>
    /// Whatever is closer to a sphere than this at its start is ignored: a wall beside it must not be found instead of the floor below.
    /// </summary>
    private const float StartSkin = 0.01f;

    private readonly List<Solid> near = [];
    private readonly List<int> triangles = [];
    private DynamicTree.RayCastFilterPre? onLayers;
    private uint layers;

    /// <param name="ahead">Of length 1.</param>
    public bool Ray(Vector3 from, Vector3 ahead, float distance, uint layers, bool withTriggers, out CastHit hit)
    {
        this.layers = layers;
        hit = default;
        var found = Ray(solids, from, ahead, ref distance, ref hit);
        return withTriggers && Ray(triggers, from, ahead, ref distance, ref hit) || found;
    }

    private bool Ray(SolidIndex tree, Vector3 from, Vector3 ahead, ref float distance, ref CastHit hit)
    {
        onLayers ??= solid => IsOn((Solid)solid, layers);
        if (tree.Ray(from, ahead, onLayers, ref distance, out var normal) is not { } first) return false;

        hit = new CastHit(first.Owner, from + ahead * distance, normal, distance);
        return true;
    }

    /// <summary>Whether ground lies between two places.</summary>
    public bool Ground(Vector3 from, Vector3 to, out Vector3 point, out Vector3 normal)
    {
        var part = 1f;
        var found = solids.Ray(from, to - from, static solid => solid is Solid { Body: null, Touchable: true }, ref part, out normal);
        point = Vector3.Lerp(from, to, part);
        return found != null;
    }

    private static bool IsOn(Solid solid, uint layers) => (layers & 1u << solid.Layer) != 0;

    /// <summary>Ignores solids that contain or touch the sphere at the start. Of a mesh, only the touching triangles are ignored.</summary>
    public bool Sphere(Vector3 from, float radius, Vector3 way, uint layers, bool withTriggers, out CastHit hit)
    {
        hit = default;
        var room = new Vector3(radius);
        Search(new JBoundingBox(Vector3.Min(from, from + way) - room, Vector3.Max(from, from + way) + room), layers, withTriggers);

        var first = float.PositiveInfinity;
        foreach (var solid in near)
        {
            if (solid.Form is not MeshForm mesh)
            {
                Meet(new Piece(solid), from, radius, way, ref first, ref hit);
                continue;
            }

            var (start, end) = (solid.ToOwn(from), solid.ToOwn(from + way));
            triangles.Clear();
            mesh.Find(Vector3.Min(start, end) - room, Vector3.Max(start, end) + room, triangles);
            foreach (var triangle in triangles) Meet(new Piece(solid, triangle), from, radius, way, ref first, ref hit);
        }

        return first <= 1;
    }

    private static void Meet(in Piece piece, Vector3 from, float radius, Vector3 way, ref float first, ref CastHit hit)
    {
        if (!NearestPoint.Find(piece, from, out var point) || point.Distance < radius + StartSkin) return;
        if (!Meeting.Find(piece, from, radius, way, out point, out var time) || time >= first) return;

        first = time;
        hit = new CastHit(piece.Solid.Owner, from + point.Offset, point.Normal, way.Length() * time);
    }

    public List<Collider> Overlap(Form form, Vector3 position, Quaternion turn, uint layers, bool withTriggers, List<Collider> found)
    {
        Search(form.BoxAt(position, turn), layers, withTriggers);
        foreach (var solid in near)
            if (Overlaps.Test(form, position, turn, solid)) found.Add(solid.Owner);
        return found;
    }

    private void Search(JBoundingBox box, uint layers, bool withTriggers)
    {
        near.Clear();
        solids.Find(box, near);
        if (withTriggers) triggers.Find(box, near);
        for (var i = near.Count - 1; i >= 0; i--)
            if (!IsOn(near[i], layers)) near.RemoveAt(i);
    }
}
