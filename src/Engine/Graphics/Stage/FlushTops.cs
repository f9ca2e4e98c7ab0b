using Rollendra.Engine.App;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Finds parts that overlap while their tops have the same height, such as a turned block that ends inside a straight one. There, the picture
/// would flicker between both, so one is drawn slightly lower.
/// </summary>
internal sealed class FlushTops
{
    /// <summary>Parts are lowered by a multiple of this.</summary>
    private const float Step = 0.002f;

    /// <summary>Tops that are closer together than this flicker.</summary>
    private const float MinDistance = 0.0015f;
    private const int MaxSteps = 4;

    /// <summary>Parts overlap if they share more than this in each direction. Neighbours often share a little, by rounding errors.</summary>
    private const float MinOverlap = 0.02f;

    /// <summary>In comparisons of two parts. When it is used up, the remaining overlaps flicker.</summary>
    private const long Budget = 5_000_000;
    private const int MaxPairs = 20_000;

    /// <summary>The parts that overlap each part at about the same height.</summary>
    private readonly Dictionary<StagePart, List<StagePart>> overlaps = [];

    /// <summary>The rectangle that a part covers, seen from above. It is turned with the part.</summary>
    private readonly struct Footprint
    {
        private readonly Vector2 center;

        /// <summary>Half of each edge of the part's box. The vertical one is zero.</summary>
        private readonly Vector2[] halfEdges;

        public Footprint(StagePart part)
        {
            var (box, pose) = (part.Mesh.Bounds, part.ToWorld);
            center = FromAbove(Vector3.Transform(box.center, pose));
            halfEdges =
            [
                FromAbove(new Vector3(pose.M11, 0, pose.M13) * box.extents.x),
                FromAbove(new Vector3(pose.M21, 0, pose.M23) * box.extents.y),
                FromAbove(new Vector3(pose.M31, 0, pose.M33) * box.extents.z),
            ];
        }

        /// <summary>Two rectangles overlap if they do so along each of their edges.</summary>
        public bool Overlaps(Footprint other)
        {
            foreach (var edge in (ReadOnlySpan<Vector2>)[.. halfEdges, .. other.halfEdges])
            {
                if (edge.LengthSquared() < 1e-8f) continue;
                var direction = Vector2.Normalize(edge);
                var distance = MathF.Abs(Vector2.Dot(other.center - center, direction));
                if (HalfWidth(direction) + other.HalfWidth(direction) - distance < MinOverlap) return false;
            }

            return true;
        }

        private float HalfWidth(Vector2 direction) => halfEdges.Sum(edge => MathF.Abs(Vector2.Dot(edge, direction)));

        private static Vector2 FromAbove(Vector3 vector) => new(vector.X, vector.Z);
    }

    private FlushTops(List<StagePart> parts)
    {
        // Aligned boxes stay in place, because those that overlap are drawn without their common parts.
        var placed = parts.Where(IsAlignedBox).ToHashSet();
        if (placed.Count == parts.Count) return;

        // What casts no shadow lies flat on other parts, and must not be lowered into them.
        var solid = parts.Where(part => part is { IsShown: true, CastsShadows: true, MiteredEnds.Length: 0 });
        StagePart[] sorted = [.. solid.OrderBy(part => part.Bounds.Min.x).ThenBy(part => part.Bounds.Min.z)];
        FindOverlaps(sorted, placed);
        foreach (var part in sorted)
        {
            if (!placed.Add(part) || !overlaps.TryGetValue(part, out var others)) continue;
            float[] heights = [.. others.Where(placed.Contains).Select(DrawnHeight)];
            for (var steps = 0; steps < MaxSteps && Array.Exists(heights, IsTooClose); steps++) part.Drop += Step;

            bool IsTooClose(float height) => MathF.Abs(height - DrawnHeight(part)) < MinDistance;
        }
    }

    /// <summary>Sets the <see cref="StagePart.Drop"/> of all parts.</summary>
    public static void Separate(List<StagePart> parts) => _ = new FlushTops(parts);

    private static bool IsAlignedBox(StagePart part) => part.Box != null && AlignedBox.Read(part.Box, part.ToWorld) != null;

    private static float DrawnHeight(StagePart part) => part.Bounds.Max.y - part.Drop;

    /// <param name="sorted">Sorted by x, so that each part is compared only with those that begin before it ends.</param>
    /// <param name="boxes">Parts that needn't be compared with each other.</param>
    private void FindOverlaps(StagePart[] sorted, HashSet<StagePart> boxes)
    {
        var budget = new Allowance(Budget);
        var pairs = 0;
        for (var i = 0; i < sorted.Length; i++)
            for (var k = i + 1; k < sorted.Length && sorted[k].Bounds.Min.x < sorted[i].Bounds.Max.x - MinOverlap; k++)
            {
                if (!budget.Spend(1) || pairs == MaxPairs) return;
                var (a, b) = (sorted[i], sorted[k]);
                var isFlush = MathF.Abs(a.Bounds.Max.y - b.Bounds.Max.y) < MaxSteps * Step;
                var isBeside = MathF.Min(a.Bounds.Max.z, b.Bounds.Max.z) - MathF.Max(a.Bounds.Min.z, b.Bounds.Min.z) < MinOverlap;
                if (!isFlush || isBeside || (boxes.Contains(a) && boxes.Contains(b))) continue;
                if (!new Footprint(a).Overlaps(new Footprint(b))) continue;
                Add(a, b);
                Add(b, a);
                pairs++;
            }

        void Add(StagePart part, StagePart other)
        {
            if (!overlaps.TryGetValue(part, out var others)) overlaps[part] = others = [];
            others.Add(other);
        }
    }
}
