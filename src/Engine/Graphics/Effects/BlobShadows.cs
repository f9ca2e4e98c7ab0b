using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws soft dark patches on the floor below moving objects. They replace the sun's shadows where it has no shadow map.</summary>
internal sealed class BlobShadows
{
    /// <summary>Objects this far above the floor, or farther, have no patch. The lower they are, the darker it gets.</summary>
    private const float MaxHeightAboveFloor = 4;
    private const float Darkness = 0.45f;

    /// <summary>The distance between a patch and the floor. Without it, the floor would hide the patch.</summary>
    private const float HeightAboveFloor = 0.015f;

    /// <summary>The width of the soft edge around the outline of large objects.</summary>
    private const float MaxEdge = 0.35f;

    /// <summary>Objects on the floor get a round patch if they are smaller than this.</summary>
    private const float MaxRoundHalfLength = 1.25f;
    private readonly List<(Bounds Box, Footprint Footprint)> objects = [];

    /// <summary>Adds a patch to the batch for each moving object that the view shows.</summary>
    public void Write(EffectBatch batch, CameraView view, GpuStage stage)
    {
        objects.Clear();
        foreach (var renderer in VisibleWorld.Renderers)
        {
            if (renderer is not MeshRenderer { StagePart: null } mover) continue;
            if (mover.ShadowCasting == ShadowCastingMode.Off || mover.Mesh is null) continue;
            var isOnSeenLayer = (view.Mask & 1u << mover.SceneObject.Layer) != 0;
            if (!isOnSeenLayer || CasterPainter.IsSeeThrough(mover)) continue;
            var bounds = mover.Bounds;
            if (bounds.extents == Vector3.Zero || !view.Frustum.Shows(bounds)) continue;
            AddObject(bounds, Footprint.Of(mover.Transform, mover.Mesh));
        }

        var sun = view.Block.Sun;
        foreach (var (box, footprint) in objects)
        {
            if (FloorBelow(box, stage) is not { } floor) continue;

            // A real shadow would move away from the sun by sun.X / sun.Y and sun.Z / sun.Y per unit of height; sun.W is 1 / sun.Y. The
            // patch moves only half as far, so that it stays close to its object.
            var shift = sun.W * (box.center.y - floor) * 0.5f;
            var center = new Vector3(
                footprint.Center.x - sun.X * shift, floor + HeightAboveFloor, footprint.Center.z - sun.Z * shift);
            AddPatch(batch, footprint with { Center = center }, 1 - (box.Min.y - floor) / MaxHeightAboveFloor);
        }
    }

    /// <summary>
    /// Adds an object. Overlapping objects share a patch, so that they don't darken the floor twice. They keep separate patches if the
    /// shared one would be larger than both together, as for the arms of a cross.
    /// </summary>
    private void AddObject(Bounds box, Footprint footprint)
    {
        for (var i = 0; i < objects.Count; i++)
        {
            if (!objects[i].Box.Intersects(box)) continue;
            var joined = footprint.JoinedWith(objects[i].Footprint);
            var isTooLarge = joined.Area > footprint.Area + objects[i].Footprint.Area;
            if (isTooLarge) continue;
            box.Encapsulate(objects[i].Box);
            objects[i] = (box, joined);
            return;
        }

        objects.Add((box, footprint));
    }

    /// <summary>Returns the height of the highest floor below an object, or null if there is none within reach.</summary>
    private static float? FloorBelow(in Bounds box, GpuStage stage)
    {
        // The bounding box of a rolling or spinning object may reach into the floor, so the floor may be higher than its bottom.
        var highest = box.Min.y + MathF.Max(0.3f, box.extents.y * 0.75f);
        var lowest = box.Min.y - MaxHeightAboveFloor;
        float? floor = null;
        foreach (var part in stage.Geometry.Parts)
        {
            var (min, max) = (part.Bounds.Min, part.Bounds.Max);
            if (max.y > highest || max.y < lowest || max.y <= floor) continue;
            var isBelow = box.center.x > min.x && box.center.x < max.x && box.center.z > min.z && box.center.z < max.z;
            if (isBelow) floor = max.y;
        }

        return floor;
    }

    /// <summary>Adds one patch to the batch.</summary>
    /// <param name="nearness">0 if the object is too high for a patch, 1 if it is on the floor, more if it reaches into it.</param>
    private static void AddPatch(EffectBatch batch, Footprint footprint, float nearness)
    {
        // A dark shade of the fog colour.
        var color = (Atmosphere.FogColor * 0.4f).WithAlpha(Darkness * MathF.Min(nearness, 1));

        // In the shader, the soft edge takes up 75 % of the patch across, but only 20 % along. For an edge of about equal width on all
        // sides, the patch must be narrower across than along.
        var across = footprint.Side * (footprint.HalfWidth + footprint.Edge);
        var along = footprint.Direction * (footprint.HalfLength + footprint.Edge);
        if (footprint.HalfWidth > footprint.HalfLength) (across, along) = (along, across);

        // Small objects on the floor are usually figures or balls rather than slabs.
        var isOnFloor = nearness > 0.9f;
        var isSmall = MathF.Max(footprint.HalfWidth, footprint.HalfLength) < MaxRoundHalfLength;
        var center = footprint.Center;
        batch.Add(center - across - along, center + across - along, center + across + along, center - across + along, color,
            footprint.IsRound || (isOnFloor && isSmall) ? EffectShape.RoundShadow : EffectShape.Shadow);
    }

    /// <summary>The rectangle that an object covers when seen from above. It rotates with the object.</summary>
    /// <param name="Direction">The direction of the rectangle's length.</param>
    /// <param name="IsRound">Whether the object is a ball or a flat disc, which doesn't reach into the corners.</param>
    private readonly record struct Footprint(Vector3 Center, Vector3 Direction, float HalfLength, float HalfWidth, bool IsRound = false)
    {
        /// <summary>The direction of the rectangle's width.</summary>
        public Vector3 Side => new(-Direction.z, 0, Direction.x);

        /// <summary>The width of the patch's soft edge. It is narrower around small objects, such as shards.</summary>
        public float Edge => MathF.Min(MaxEdge, MathF.Max(HalfLength, HalfWidth) * 0.5f);

        /// <summary>A quarter of the patch's area, which is enough to compare patches.</summary>
        public float Area => (HalfLength + Edge) * (HalfWidth + Edge);

        /// <summary>Returns the footprint of a mesh's bounding box, with the direction of its longest edge as seen from above.</summary>
        public static Footprint Of(Transform transform, Mesh mesh)
        {
            // Half the length of each edge.
            var half = mesh.Bounds.extents;
            ReadOnlySpan<Vector3> edges =
                [FromAbove(new(half.x, 0, 0)), FromAbove(new(0, half.y, 0)), FromAbove(new(0, 0, half.z))];
            var longest = edges[0];
            foreach (var edge in edges)
                if (edge.Length > longest.Length) longest = edge;

            var footprint = new Footprint(transform.TransformPoint(mesh.Bounds.center), longest.Normalized, HalfLength: 0, HalfWidth: 0);
            foreach (var edge in edges)
            {
                var (along, aside) = footprint.Split(edge);
                footprint = footprint with
                {
                    HalfLength = footprint.HalfLength + MathF.Abs(along),
                    HalfWidth = footprint.HalfWidth + MathF.Abs(aside),
                };
            }

            // The corners of the box around a ball or disc stick out more or less while it spins, but they are empty.
            var scale = transform.LossyScale;
            var radius = mesh.Radius * MathF.Max(MathF.Abs(scale.x), MathF.Max(MathF.Abs(scale.y), MathF.Abs(scale.z)));
            return footprint with
            {
                HalfLength = MathF.Min(footprint.HalfLength, radius),
                HalfWidth = MathF.Min(footprint.HalfWidth, radius),
                IsRound = MathF.Min(footprint.HalfLength, footprint.HalfWidth) > radius * 0.95f,
            };

            Vector3 FromAbove(Vector3 edge) => transform.TransformVector(edge) with { y = 0 };
        }

        /// <summary>Returns a rectangle that contains both, with the direction of the longer one.</summary>
        public Footprint JoinedWith(Footprint other)
        {
            if (other.HalfLength > HalfLength) return other.JoinedWith(this);

            // The centre and half size of the other rectangle, measured along this one's length and width.
            var (otherAlong, otherAside) = Split(other.Center - Center);
            var (cosine, sine) = Split(other.Direction);
            (cosine, sine) = (MathF.Abs(cosine), MathF.Abs(sine));
            var otherLength = cosine * other.HalfLength + sine * other.HalfWidth;
            var otherWidth = sine * other.HalfLength + cosine * other.HalfWidth;

            var back = MathF.Min(-HalfLength, otherAlong - otherLength);
            var front = MathF.Max(HalfLength, otherAlong + otherLength);
            var left = MathF.Min(-HalfWidth, otherAside - otherWidth);
            var right = MathF.Max(HalfWidth, otherAside + otherWidth);
            var center = Center + Direction * ((back + front) / 2) + Side * ((left + right) / 2);
            return this with { Center = center, HalfLength = (front - back) / 2, HalfWidth = (right - left) / 2 };
        }

        /// <summary>Returns the components of a vector along the rectangle's length and width.</summary>
        private (float Along, float Aside) Split(Vector3 vector) => (Vector3.Dot(vector, Direction), Vector3.Dot(vector, Side));
    }
}
