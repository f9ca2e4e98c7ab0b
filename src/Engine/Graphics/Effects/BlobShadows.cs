using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>Soft dark patches on the floor below things that move, where there is no sun map.</summary>
internal sealed class BlobShadows
{
    private const float DeepestFloor = 4;
    private const float Darkness = 0.45f;

    /// <summary>Up to this half width a thing on the floor is taken for a figure or a ball, not for a slab.</summary>
    private const float LargestRound = 1.25f;
    private readonly List<Bounds> things = [];

    public void Write(EffectBatch batch, CameraView view, GpuStage stage)
    {
        things.Clear();
        foreach (var renderer in VisibleWorld.Renderers)
        {
            if (renderer is not MeshRenderer { OnStage: null } shown || shown.ShadowCasting == ShadowCastingMode.Off || shown.Mesh is null)
                continue;
            if ((view.Mask & 1u << shown.SceneObject.Layer) == 0 || CasterPainter.IsSeeThrough(shown)) continue;
            var bounds = shown.Bounds;
            if (bounds.extents != Vector3.Zero && view.Frustum.Shows(bounds)) Join(bounds);
        }

        var sun = view.Block.Sun;
        foreach (var thing in things)
        {
            if (FloorBelow(thing, stage) is not { } floor) continue;
            var height = thing.center.y - floor;
            var center =
                new Vector3(thing.center.x - sun.X * sun.W * height * 0.5f, floor + 0.015f, thing.center.z - sun.Z * sun.W * height * 0.5f);
            AddPatch(batch, center, thing.extents, 1 - (thing.Min.y - floor) / DeepestFloor);
        }
    }

    /// <summary>Parts of one thing darken the floor once.</summary>
    private void Join(Bounds bounds)
    {
        for (var i = 0; i < things.Count; i++)
        {
            if (!things[i].Intersects(bounds)) continue;
            bounds.Encapsulate(things[i]);
            things[i] = bounds;
            return;
        }

        things.Add(bounds);
    }

    private static float? FloorBelow(in Bounds thing, GpuStage stage)
    {
        // The box round something that rolls or spins reaches into the floor.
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

    private static void AddPatch(EffectBatch batch, Vector3 center, Vector3 extents, float nearness)
    {
        var color = (Atmosphere.FogColor * 0.4f).WithAlpha(Darkness * MathF.Min(nearness, 1));
        var x = new Vector3(extents.x + 0.35f, 0, 0);
        var z = new Vector3(0, 0, extents.z + 0.35f);
        if (extents.x > extents.z) (x, z) = (z, x);
        var stands = nearness > 0.9f;
        var shape = stands && MathF.Max(extents.x, extents.z) < LargestRound ? EffectShape.SoftDisc : EffectShape.Shadow;
        batch.Add(center - x - z, center + x - z, center + x + z, center - x + z, color, shape);
    }
}
