using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace Rollendra.Engine.Editing;

/// <summary>
/// Finds the object under the pointer. Tests against the rendered shapes instead of the colliders: many objects have no collider, and
/// others have one that is larger than what is visible.
/// </summary>
internal static class Picker
{
    /// <summary>How far from a line a click still selects it, in handle units (see <see cref="ScreenView.Unit"/>).</summary>
    private const float LineMargin = 8;

    /// <summary>Flat objects count as nearer by this much, so that a sticker wins over the floor in the same plane.</summary>
    private const float FlatBias = 0.02f;

    /// <summary>An object counts as flat if half its thickness is below this.</summary>
    private const float FlatBelow = 1e-4f;

    /// <param name="Distance">Along the ray.</param>
    /// <param name="SeeThrough">Whether one can see what lies behind the object.</param>
    /// <param name="FromBehind">Whether the ray only meets the back of the surface, which is mostly not drawn.</param>
    private readonly record struct Hit(Renderer Renderer, float Distance, bool SeeThrough, bool FromBehind);

    /// <summary>Returns the object that a click selects. A second click reaches through translucent surfaces and lines.</summary>
    public static SceneObject? Pick(in ScreenView view, Vector2 pointer, SceneObject? selected)
    {
        if (PickPoint(view, pointer) is { } marked) return marked;

        var reached = new List<SceneObject>();
        foreach (var hit in FindHits(view, pointer))
        {
            if (FindSelectable(hit.Renderer.SceneObject) is not { } owner) continue;

            // Hits from behind come last in the list. The first of them is only used if there is no other hit.
            if (hit.FromBehind && reached.Count > 0) continue;
            if (!reached.Contains(owner)) reached.Add(owner);
            if (!hit.SeeThrough) break;
        }

        if (reached.Count == 0) return null;

        // If none of them is selected yet, IndexOf returns -1, so the next one is the first.
        var next = reached.IndexOf(selected!) + 1;
        return reached[next % reached.Count];
    }

    /// <summary>The object of the dot under the pointer.</summary>
    public static SceneObject? PickPoint(in ScreenView view, Vector2 pointer)
    {
        SceneObject? found = null;
        var nearest = float.MaxValue;
        foreach (var mark in OverlayMark.All)
        {
            if (mark is not OverlayPoint dot || dot.HitTest(view, pointer) is not { } distance) continue;
            if (distance >= nearest || FindSelectable(dot.SceneObject) is not { } owner) continue;
            found = owner;
            nearest = distance;
        }

        return found;
    }

    /// <summary>The nearest point of a solid surface under the pointer.</summary>
    public static Vector3? Surface(in ScreenView view, Vector2 pointer)
    {
        foreach (var hit in FindHits(view, pointer))
            if (hit is { SeeThrough: false, FromBehind: false }) return view.RayThrough(pointer).GetPoint(hit.Distance);
        return null;
    }

    private static SceneObject? FindSelectable(SceneObject from)
    {
        for (var transform = from.Transform; transform is not null; transform = transform.Parent)
            if (transform.GetComponent<ISelectionListener>()?.OnCanBeSelected() == true) return transform.SceneObject;
        return null;
    }

    private static IEnumerable<Hit> FindHits(in ScreenView view, Vector2 pointer)
    {
        var ray = view.RayThrough(pointer);
        var hits = new List<Hit>();

        // Lines come last, because they are compared with the surfaces under the pointer.
        foreach (var renderer in VisibleWorld.Renderers.OrderBy(static renderer => renderer is LineRenderer))
        {
            if (renderer.ShadowCasting == ShadowCastingMode.ShadowsOnly) continue;
            var found = renderer is LineRenderer line ? HitLine(line, view, pointer, ray, hits) : HitShape(renderer, ray);
            if (found is { } hit && !CoversView(renderer, hit, view)) hits.Add(hit);
        }

        return hits.OrderBy(hit => hit.FromBehind).ThenBy(hit => hit.Distance);
    }

    /// <summary>
    /// Whether the hit object is a translucent volume that is larger than the view. Clicks go through such a volume, because they could
    /// never reach the empty sky otherwise. It can still be selected by its edges.
    /// </summary>
    private static bool CoversView(Renderer renderer, Hit hit, in ScreenView view)
    {
        var isVolume = hit.SeeThrough && renderer is MeshRenderer && renderer.GetComponentInParent<IDrawingAid>() is not null;
        return isVolume && renderer.Bounds.Size.Length / view.UnitsPerPixel(hit.Distance) > Screen.Height;
    }

    /// <summary>Where a ray meets a mesh or another shape; null if it misses.</summary>
    private static Hit? HitShape(Renderer renderer, Ray ray)
    {
        if (ObjectBox.ShapeOf(renderer) is not { } shape || !Matrix4x4.Invert(renderer.Transform.ToWorld, out var toLocal)) return null;

        // The direction isn't normalized after the scaling, so that distances along it stay in world units.
        Vector3 origin = System.Numerics.Vector3.Transform(ray.origin, toLocal);
        Vector3 direction = System.Numerics.Vector3.TransformNormal(ray.direction, toLocal);
        if (EnterBox(origin, direction, shape) is not { } entry) return null;

        // The bias lets a click pick a sticker before the surface on which it lies.
        var isFlat = MathF.Min(shape.extents.x, MathF.Min(shape.extents.y, shape.extents.z)) < FlatBelow;
        var depthBias = isFlat ? FlatBias : 0;
        if (renderer is not MeshRenderer { Mesh: { } mesh })
            return new Hit(renderer, entry - depthBias, SeeThrough: renderer is WorldText, FromBehind: false);
        if (HitMesh(origin, direction, mesh) is not { } hit) return null;

        var seeThrough = Array.TrueForAll(renderer.DrawnMaterials, static material => material is null || IsSeeThrough(material));
        return new Hit(renderer, hit.Distance - depthBias, seeThrough, hit.FromBehind);
    }

    private static bool IsSeeThrough(Material material) =>
        material.Shader is not (Material.Standard or Material.Unlit) || material.GetFloat("_DstBlend") != 0;

    /// <summary>Hits the segment that is nearest to the pointer on the screen, because a ray would miss most thin lines.</summary>
    private static Hit? HitLine(LineRenderer line, in ScreenView view, Vector2 pointer, Ray ray, List<Hit> surfaces)
    {
        Vector3? nearest = null;
        var maxOffset = LineMargin * ScreenView.Unit;
        var segments = line.Closed ? line.Points.Length : line.Points.Length - 1;
        for (var i = 0; i < segments; i++)
        {
            var from = line.At(i);
            var to = line.At(i + 1);
            if (!view.Project(from, to, out var start, out var end)) continue;
            var offset = ScreenView.DistanceToLine(pointer, start, end);
            if (offset > maxOffset) continue;

            // From now on, only nearer segments count.
            maxOffset = offset;
            var segment = to - from;
            var along = Math.Clamp(view.AlongLine(pointer, from, segment.Normalized) ?? 0, 0, segment.Length);
            nearest = from + segment.Normalized * along;
        }

        if (nearest is not { } point) return null;

        // Minus the width, so that a line is picked before the surface on which it lies.
        var lineDistance = Vector3.Dot(point - ray.origin, ray.direction) - line.Width;
        var distance = lineDistance;

        // The pointer may be some pixels beside the line, where the floor is already nearer than the line. So compare them at the line, and
        // put the line just in front of every surface that is behind it there.
        var rayToLine = view.RayThrough(view.Project(point));
        foreach (var surface in surfaces.Where(static surface => !surface.FromBehind))
            if (HitShape(surface.Renderer, rayToLine)?.Distance > lineDistance)
                distance = MathF.Min(distance, MathF.BitDecrement(surface.Distance));

        return new Hit(line, distance, SeeThrough: true, FromBehind: false);
    }

    /// <summary>The distance at which a ray enters a box; null if it misses the box.</summary>
    private static float? EnterBox(Vector3 origin, Vector3 direction, Bounds box)
    {
        // The slab method: the ray is in the box where it is between both faces of each axis. If it runs parallel to them, the distances
        // are infinite, which gives the right result too. The slack makes up for rounding errors at flat boxes.
        const float Slack = 1e-4f;
        var enter = 0f;
        var leave = float.MaxValue;
        for (var axis = 0; axis < 3; axis++)
        {
            var toLowFace = (box.Min[axis] - Slack - origin[axis]) / direction[axis];
            var toHighFace = (box.Max[axis] + Slack - origin[axis]) / direction[axis];
            enter = MathF.Max(enter, MathF.Min(toLowFace, toHighFace));
            leave = MathF.Min(leave, MathF.Max(toLowFace, toHighFace));
        }

        return enter <= leave ? enter : null;
    }

    /// <summary>The nearest triangle that faces the ray, or else the nearest of the others.</summary>
    private static (float Distance, bool FromBehind)? HitMesh(Vector3 origin, Vector3 direction, Mesh mesh)
    {
        const float Slack = 1e-5f;
        var front = float.MaxValue;
        var back = float.MaxValue;
        var corners = mesh.Vertices;
        var triangles = mesh.Triangles;
        for (var i = 0; i + 2 < triangles.Length; i += 3)
        {
            // The Möller–Trumbore algorithm: u and v are the position in the triangle, as fractions of its first and second side.
            var first = corners[triangles[i + 1]] - corners[triangles[i]];
            var second = corners[triangles[i + 2]] - corners[triangles[i]];
            var offset = origin - corners[triangles[i]];
            var across = Vector3.Cross(direction, second);
            var facing = Vector3.Dot(first, across);
            var turned = Vector3.Cross(offset, first);
            var u = Vector3.Dot(offset, across) / facing;
            var v = Vector3.Dot(direction, turned) / facing;
            var distance = Vector3.Dot(second, turned) / facing;

            // If the ray runs parallel to the triangle, the numbers are infinite or NaN, and this is false.
            var isHit = u >= -Slack && v >= -Slack && u + v <= 1 + Slack && distance >= 0;
            if (!isHit) continue;

            if (facing > 0) front = MathF.Min(front, distance);
            else back = MathF.Min(back, distance);
        }

        if (front < float.MaxValue) return (front, false);
        return back < float.MaxValue ? (back, true) : null;
    }
}
