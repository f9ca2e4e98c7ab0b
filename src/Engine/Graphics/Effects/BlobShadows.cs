using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Soft dark patches on the floor below things that move, where there is no sun map.</summary>
internal sealed class BlobShadows
{
    private const float DeepestFloor = 4;
    private const float Darkness = 0.45f;

    /// <summary>How far a patch reaches beyond its thing, to fade out.</summary>
    private const float Edge = 0.35f;

    /// <summary>Things on the floor with a smaller half width get a round patch: they are figures or balls rather than slabs.</summary>
    private const float LargestRound = 1.25f;
    private readonly List<(Bounds Box, Footprint Footprint)> things = [];

    public void Write(EffectBatch batch, CameraView view, GpuStage stage)
    {
        things.Clear();
        foreach (var renderer in VisibleWorld.Renderers)
        {
            if (renderer is not MeshRenderer { OnStage: null } shown || shown.ShadowCasting == ShadowCastingMode.Off || shown.Mesh is null)
                continue;
            if ((view.Mask & 1u << shown.SceneObject.Layer) == 0 || CasterPainter.IsSeeThrough(shown)) continue;
            var bounds = shown.Bounds;
            if (bounds.extents == Vector3.Zero || !view.Frustum.Shows(bounds)) continue;
            Join(bounds, Footprint.Of(shown.Transform, shown.Mesh.Bounds));
        }

        var sun = view.Block.Sun;
        foreach (var (thing, footprint) in things)
        {
            if (FloorBelow(thing, stage) is not { } floor) continue;
            var fall = sun.W * (thing.center.y - floor) * 0.5f;
            var center = new Vector3(footprint.Center.x - sun.X * fall, floor + 0.015f, footprint.Center.z - sun.Z * fall);
            AddPatch(batch, footprint with { Center = center }, 1 - (thing.Min.y - floor) / DeepestFloor);
        }
    }

    /// <summary>
    /// Joins parts that overlap, so that they darken the floor only once. Parts that leave much of the floor free between them, as the arms
    /// of a cross do, stay apart.
    /// </summary>
    private void Join(Bounds box, Footprint footprint)
    {
        for (var i = 0; i < things.Count; i++)
        {
            if (!things[i].Box.Intersects(box)) continue;
            var both = footprint.With(things[i].Footprint);
            if (both.Area > footprint.Area + things[i].Footprint.Area) continue;
            box.Encapsulate(things[i].Box);
            things[i] = (box, both);
            return;
        }

        things.Add((box, footprint));
    }

    private static float? FloorBelow(in Bounds thing, GpuStage stage)
    {
        // The bounding box of something that rolls or spins may reach into the floor, so the floor may lie a little above its lower side.
        var highest = thing.Min.y + MathF.Max(0.3f, thing.extents.y * 0.75f);
        float? found = null;
        foreach (var part in stage.Geometry.Parts)
        {
            var (min, max) = (part.Bounds.Min, part.Bounds.Max);
            if (max.y > highest || max.y < thing.Min.y - DeepestFloor || max.y <= found) continue;
            if (thing.center.x > min.x && thing.center.x < max.x && thing.center.z > min.z && thing.center.z < max.z) found = max.y;
        }

        return found;
    }

    private static void AddPatch(EffectBatch batch, Footprint footprint, float nearness)
    {
        var color = (Atmosphere.FogColor * 0.4f).WithAlpha(Darkness * MathF.Min(nearness, 1));
        var x = footprint.Side * (footprint.Width + Edge);
        var z = footprint.Way * (footprint.Length + Edge);
        if (footprint.Width > footprint.Length) (x, z) = (z, x);
        var stands = nearness > 0.9f;
        var shape = stands && MathF.Max(footprint.Width, footprint.Length) < LargestRound ? EffectShape.RoundShadow : EffectShape.Shadow;
        var center = footprint.Center;
        batch.Add(center - x - z, center + x - z, center + x + z, center - x + z, color, shape);
    }

    /// <summary>The rectangle that a thing covers when seen from above. It turns with the thing.</summary>
    /// <param name="Way">The direction of its length.</param>
    /// <param name="Length">Half the rectangle's length. <c>Width</c> is half its width.</param>
    private readonly record struct Footprint(Vector3 Center, Vector3 Way, float Length, float Width)
    {
        public Vector3 Side => new(-Way.z, 0, Way.x);

        public float Area => (Length + Edge) * (Width + Edge);

        public static Footprint Of(Transform transform, Bounds mesh)
        {
            var half = mesh.extents;
            ReadOnlySpan<Vector3> edges = [Flat(new(half.x, 0, 0)), Flat(new(0, half.y, 0)), Flat(new(0, 0, half.z))];
            var longest = edges[0];
            foreach (var edge in edges)
                if (edge.Length > longest.Length) longest = edge;

            var made = new Footprint(transform.TransformPoint(mesh.center), longest.Normalized, 0, 0);
            foreach (var edge in edges)
            {
                var (along, aside) = made.Split(edge);
                made = made with { Length = made.Length + MathF.Abs(along), Width = made.Width + MathF.Abs(aside) };
            }

            return made;

            Vector3 Flat(Vector3 edge) => transform.TransformVector(edge) with { y = 0 };
        }

        /// <summary>A rectangle that covers both, with the direction of the longer one.</summary>
        public Footprint With(Footprint other)
        {
            if (other.Length > Length) return other.With(this);
            var (x, y) = Split(other.Center - Center);
            var (along, aside) = Split(other.Way);
            (along, aside) = (MathF.Abs(along), MathF.Abs(aside));
            var (length, width) = (along * other.Length + aside * other.Width, aside * other.Length + along * other.Width);
            var (back, front) = (MathF.Min(-Length, x - length), MathF.Max(Length, x + length));
            var (left, right) = (MathF.Min(-Width, y - width), MathF.Max(Width, y + width));
            var center = Center + Way * ((back + front) / 2) + Side * ((left + right) / 2);
            return new Footprint(center, Way, (front - back) / 2, (right - left) / 2);
        }

        private (float Along, float Aside) Split(Vector3 way) => (Vector3.Dot(way, Way), Vector3.Dot(way, Side));
    }
}
