using Rollendra.Engine.App;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Finds parts that overlap while their tops have the same height, such as a turned block that ends inside a straight one. There, the
/// picture would flicker between both, so one is set back: it is drawn as if it were slightly further away, but in the same place. Lowering
/// it instead would open gaps to its neighbours.
/// </summary>
internal sealed class FlushTops
{
    /// <summary>Tops that are closer together than this flicker.</summary>
    private const float MinDistance = 0.0015f;

    /// <summary>A part that is set back may vanish behind one that is up to this much lower, unless both are.</summary>
    private const float MaxDistance = 0.008f;
    private const int MaxSetback = 4;

    /// <summary>Parts overlap if they share more than this in each direction. Neighbours often share a little by rounding errors.</summary>
    private const float MinOverlap = 0.02f;

    /// <summary>In comparisons of two parts. When it is used up, the remaining overlaps flicker.</summary>
    private const long Budget = 5_000_000;
    private const int MaxPairs = 20_000;

    /// <summary>The tops that overlap each top at about the same height.</summary>
    private readonly Dictionary<Top, List<Top>> overlaps = [];

    /// <summary>The rectangle that a part covers, seen from above. It is turned with the part.</summary>
    private sealed class Top
    {
        public readonly StagePart Part;

        /// <summary>Of the highest point, as it is drawn.</summary>
        public readonly float Height;

        /// <summary>Aligned boxes needn't be compared with each other: those that overlap are drawn without their common parts.</summary>
        public readonly bool IsAlignedBox;
        private readonly Vector2 center;

        /// <summary>Half of each edge of the part's box. The vertical one is zero.</summary>
        private readonly Vector2[] halfEdges;

        public Top(StagePart part)
        {
            Part = part;
            IsAlignedBox = part.Box != null && AlignedBox.Read(part.Box, part.ToWorld) != null;
            var (box, pose) = (part.Mesh.Bounds, part.ToWorld);
            var middle = Vector3.Transform(box.center, pose);
            var edgeX = new Vector3(pose.M11, pose.M12, pose.M13) * box.extents.x;
            var edgeY = new Vector3(pose.M21, pose.M22, pose.M23) * box.extents.y;
            var edgeZ = new Vector3(pose.M31, pose.M32, pose.M33) * box.extents.z;
            Height = middle.Y + MathF.Abs(edgeX.Y) + MathF.Abs(edgeY.Y) + MathF.Abs(edgeZ.Y);
            center = FromAbove(middle);
            halfEdges = [FromAbove(edgeX), FromAbove(edgeY), FromAbove(edgeZ)];
        }

        /// <summary>Two rectangles overlap if they do so along each of their edges.</summary>
        public bool Overlaps(Top other) => OverlapsAlongEdges(other) && other.OverlapsAlongEdges(this);

        private bool OverlapsAlongEdges(Top other)
        {
            foreach (var edge in halfEdges)
            {
                if (edge.LengthSquared() < 1e-8f) continue;
                var direction = Vector2.Normalize(edge);
                var distance = MathF.Abs(Vector2.Dot(other.center - center, direction));
                if (HalfWidth(direction) + other.HalfWidth(direction) - distance < MinOverlap) return false;
            }

            return true;
        }

        private float HalfWidth(Vector2 direction)
        {
            var width = 0f;
            foreach (var edge in halfEdges) width += MathF.Abs(Vector2.Dot(edge, direction));
            return width;
        }

        private static Vector2 FromAbove(Vector3 vector) => new(vector.X, vector.Z);
    }

    private FlushTops(List<StagePart> parts)
    {
        // What casts no shadow lies flat on other parts, and must not be set back behind them.
        var solid = parts.Where(static part => part is { IsShown: true, CastsShadows: true }).Select(static part => new Top(part));
        Top[] tops = [.. solid.OrderBy(static top => top.Part.Bounds.Min.x).ThenBy(static top => top.Part.Bounds.Min.z)];
        if (Array.TrueForAll(tops, static top => top.IsAlignedBox)) return;
        FindOverlaps(tops);

        // Higher tops first, because they determine how far the lower ones must be set back. Aligned boxes stay in front of others.
        var sorted = tops.Where(overlaps.ContainsKey)
            .OrderByDescending(static top => MathF.Round(top.Height / MinDistance))
            .ThenByDescending(static top => top.IsAlignedBox);
        var placed = new HashSet<Top>();
        foreach (var top in sorted)
        {
            while (top.Part.Setback < MaxSetback && overlaps[top].Exists(IsInConflict)) top.Part.Setback++;
            placed.Add(top);

            bool IsInConflict(Top other)
            {
                if (!placed.Contains(other)) return false;
                var isFlush = other.Height - top.Height < MinDistance;
                return isFlush ? other.Part.Setback == top.Part.Setback : other.Part.Setback > top.Part.Setback;
            }
        }
    }

    /// <summary>Sets the <see cref="StagePart.Setback"/> of all parts.</summary>
    public static void Separate(List<StagePart> parts) => _ = new FlushTops(parts);

    /// <param name="tops">Sorted by x, so that each is compared only with those that begin before it ends.</param>
    private void FindOverlaps(Top[] tops)
    {
        var budget = new Allowance(Budget);
        var pairs = 0;
        for (var i = 0; i < tops.Length; i++)
            for (var k = i + 1; k < tops.Length && tops[k].Part.Bounds.Min.x < tops[i].Part.Bounds.Max.x - MinOverlap; k++)
            {
                if (!budget.Spend(1) || pairs == MaxPairs) return;
                var (a, b) = (tops[i], tops[k]);
                var isNear = MathF.Abs(a.Height - b.Height) < MaxDistance;
                if (!isNear || (a.IsAlignedBox && b.IsAlignedBox) || a.Part.IsJoinedTo(b.Part) || !a.Overlaps(b)) continue;
                Add(a, b);
                Add(b, a);
                pairs++;
            }

        void Add(Top top, Top other)
        {
            if (!overlaps.TryGetValue(top, out var others)) overlaps[top] = others = [];
            others.Add(other);
        }
    }
}
