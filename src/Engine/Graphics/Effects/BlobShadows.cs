using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Soft dark patches on the floor below things that move, where there is no sun map.</summary>
internal sealed class BlobShadows
{
    /// <summary>Things that are higher above the floor than this have no patch. Below that, it gets darker the closer they are.</summary>
    private const float MaxHeightAboveFloor = 4;
    private const float Darkness = 0.45f;

    /// <summary>How far a patch lies above the floor, so that the floor doesn't hide it.</summary>
    private const float HeightAboveFloor = 0.015f;

    /// <summary>How far a patch reaches beyond its thing, to fade out.</summary>
    private const float Edge = 0.35f;

    /// <summary>Things on the floor with a smaller half width get a round patch: they are figures or balls rather than slabs.</summary>
    private const float MaxRoundHalfWidth = 1.25f;
    private readonly List<(Bounds Box, Footprint Footprint)> things = [];

    /// <summary>Adds a patch to the batch for each moving thing that the view shows.</summary>
    public void Write(EffectBatch batch, CameraView view, GpuStage stage)
    {
        things.Clear();
        foreach (var renderer in VisibleWorld.Renderers)
        {
            if (renderer is not MeshRenderer { OnStage: null } thing) continue;
            if (thing.ShadowCasting == ShadowCastingMode.Off || thing.Mesh is null) continue;
            var isOnSeenLayer = (view.Mask & 1u << thing.SceneObject.Layer) != 0;
            if (!isOnSeenLayer || CasterPainter.IsSeeThrough(thing)) continue;
            var bounds = thing.Bounds;
            if (bounds.extents == Vector3.Zero || !view.Frustum.Shows(bounds)) continue;
            AddThing(bounds, Footprint.Of(thing.Transform, thing.Mesh.Bounds));
        }

        // Each patch lies half as far from the point below its thing as a real shadow would. W is 1 / the sun's height.
        var sun = view.Block.Sun;
        foreach (var (box, footprint) in things)
        {
            if (FloorBelow(box, stage) is not { } floor) continue;
            var shift = sun.W * (box.center.y - floor) * 0.5f;
            var center = new Vector3(
                footprint.Center.x - sun.X * shift, floor + HeightAboveFloor, footprint.Center.z - sun.Z * shift);
            AddPatch(batch, footprint with { Center = center }, 1 - (box.Min.y - floor) / MaxHeightAboveFloor);
        }
    }

    /// <summary>
    /// Adds a thing, or joins it to one that it overlaps, so that they darken the floor only once. Things that leave much of the floor free
    /// between them, as the arms of a cross do, stay apart.
    /// </summary>
    private void AddThing(Bounds box, Footprint footprint)
    {
        for (var i = 0; i < things.Count; i++)
        {
            if (!things[i].Box.Intersects(box)) continue;
            var joined = footprint.JoinedWith(things[i].Footprint);
            var leavesMuchFree = joined.Area > footprint.Area + things[i].Footprint.Area;
            if (leavesMuchFree) continue;
            box.Encapsulate(things[i].Box);
            things[i] = (box, joined);
            return;
        }

        things.Add((box, footprint));
    }

    /// <summary>The height of the highest floor below a thing; null if there is none, or if it lies too deep.</summary>
    private static float? FloorBelow(in Bounds thing, GpuStage stage)
    {
        // The bounding box of something that rolls or spins may reach into the floor, so the floor may lie a little above its lower side.
        var highest = thing.Min.y + MathF.Max(0.3f, thing.extents.y * 0.75f);
        var deepest = thing.Min.y - MaxHeightAboveFloor;
        float? floor = null;
        foreach (var part in stage.Geometry.Parts)
        {
            var (min, max) = (part.Bounds.Min, part.Bounds.Max);
            if (max.y > highest || max.y < deepest || max.y <= floor) continue;
            var isBelow = thing.center.x > min.x && thing.center.x < max.x && thing.center.z > min.z && thing.center.z < max.z;
            if (isBelow) floor = max.y;
        }

        return floor;
    }

    /// <summary>Adds the dark patch below one thing.</summary>
    /// <param name="nearness">1 for a thing on the floor, 0 for one that is too high to have a patch.</param>
    private static void AddPatch(EffectBatch batch, Footprint footprint, float nearness)
    {
        var color = (Atmosphere.FogColor * 0.4f).WithAlpha(Darkness * MathF.Min(nearness, 1));

        // From the middle of the patch to its sides. The shader fades more softly in the first direction, so that must be the shorter one.
        var across = footprint.Side * (footprint.Width + Edge);
        var along = footprint.Direction * (footprint.Length + Edge);
        if (footprint.Width > footprint.Length) (across, along) = (along, across);

        var isOnFloor = nearness > 0.9f;
        var isRound = isOnFloor && MathF.Max(footprint.Width, footprint.Length) < MaxRoundHalfWidth;
        var center = footprint.Center;
        batch.Add(center - across - along, center + across - along, center + across + along, center - across + along, color,
            isRound ? EffectShape.RoundShadow : EffectShape.Shadow);
    }

    /// <summary>The rectangle that a thing covers when seen from above. It turns with the thing.</summary>
    /// <param name="Direction">The direction of its length.</param>
    /// <param name="Length">Half the rectangle's length. <c>Width</c> is half its width.</param>
    private readonly record struct Footprint(Vector3 Center, Vector3 Direction, float Length, float Width)
    {
        /// <summary>The direction of the shadow's width.</summary>
        public Vector3 Side => new(-Direction.z, 0, Direction.x);

        public float Area => (Length + Edge) * (Width + Edge);

        /// <summary>The footprint of a mesh's bounding box, with the direction of the box's longest edge as seen from above.</summary>
        public static Footprint Of(Transform transform, Bounds mesh)
        {
            // Half of each edge.
            var half = mesh.extents;
            ReadOnlySpan<Vector3> edges =
                [FromAbove(new(half.x, 0, 0)), FromAbove(new(0, half.y, 0)), FromAbove(new(0, 0, half.z))];
            var longest = edges[0];
            foreach (var edge in edges)
                if (edge.Length > longest.Length) longest = edge;

            var footprint = new Footprint(transform.TransformPoint(mesh.center), longest.Normalized, Length: 0, Width: 0);
            foreach (var edge in edges)
            {
                var (along, aside) = footprint.Split(edge);
                footprint = footprint with
                {
                    Length = footprint.Length + MathF.Abs(along),
                    Width = footprint.Width + MathF.Abs(aside),
                };
            }

            return footprint;

            Vector3 FromAbove(Vector3 edge) => transform.TransformVector(edge) with { y = 0 };
        }

        /// <summary>A rectangle that covers both, with the direction of the longer one.</summary>
        public Footprint JoinedWith(Footprint other)
        {
            if (other.Length > Length) return other.JoinedWith(this);

            // Where the other rectangle lies along this one's length and width, and how far it reaches from there.
            var (otherAlong, otherAside) = Split(other.Center - Center);
            var (cosine, sine) = Split(other.Direction);
            (cosine, sine) = (MathF.Abs(cosine), MathF.Abs(sine));
            var otherLength = cosine * other.Length + sine * other.Width;
            var otherWidth = sine * other.Length + cosine * other.Width;

            var (back, front) = (MathF.Min(-Length, otherAlong - otherLength), MathF.Max(Length, otherAlong + otherLength));
            var (left, right) = (MathF.Min(-Width, otherAside - otherWidth), MathF.Max(Width, otherAside + otherWidth));
            var center = Center + Direction * ((back + front) / 2) + Side * ((left + right) / 2);
            return new Footprint(center, Direction, (front - back) / 2, (right - left) / 2);
        }

        /// <summary>How far a vector reaches along the rectangle's length and width.</summary>
        private (float Along, float Aside) Split(Vector3 vector) => (Vector3.Dot(vector, Direction), Vector3.Dot(vector, Side));
    }
}
