using Rollendra.Engine.App;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Finds narrow blocks that meet at an angle, such as the rims of a funnel. Their square ends would leave a gap on the outside of the
/// joint, so both get a <see cref="MiteredEnd"/>.
/// </summary>
internal sealed class MiterJoints
{
    private const float MaxWidth = 1;

    /// <summary>Two blocks form a joint only if their widths and the heights of their undersides differ by less than this.</summary>
    private const float SizeTolerance = 0.03f;

    /// <summary>The largest difference between the tops of two blocks that form a joint.</summary>
    private const float MaxStep = 0.3f;

    /// <summary>
    /// The largest difference between two tops that are drawn level. Authors make blocks that overlap slightly different in height, because
    /// their tops would flicker otherwise.
    /// </summary>
    private const float MaxLevelling = 0.06f;

    /// <summary>The largest gap between two ends that still meet.</summary>
    private const float MaxGap = 0.05f;

    /// <summary>How far the corner of a square end may stick out of the drawn joint, because marbles still bump into it.</summary>
    private const float MaxOverhang = 0.16f;

    /// <summary>The sine of the angle below which two blocks form a straight line, where a joint needs no mitre.</summary>
    private const float StraightSine = 0.03f;

    /// <summary>An edge counts as vertical if the cosine of its angle to the vertical is above this.</summary>
    private const float UprightCosine = 0.9999f;

    /// <summary>How much wider blocks with mitred ends are drawn, so that no gap shows between two that lie side by side.</summary>
    private const float ExtraWidth = 0.01f;

    /// <summary>In comparisons of two ends. When the budget is used up, the remaining ends stay square.</summary>
    private const long Budget = 5_000_000;
    private const int MaxPairs = 20_000;

    private readonly List<Block> blocks = [];
    private readonly List<BlockEnd> ends = [];

    /// <summary>Ends that lie near each other.</summary>
    private readonly List<(BlockEnd A, BlockEnd B)> pairs = [];

    /// <summary>A narrow, upright block.</summary>
    /// <param name="VerticalAxis">The axis of the mesh that is vertical.</param>
    /// <param name="WidthAxis">The axis of the mesh along the shorter horizontal side.</param>
    /// <param name="IsTurned">Whether the block is turned by an angle other than a multiple of 90 degrees.</param>
    private sealed record Block(
        StagePart Part, int VerticalAxis, int WidthAxis, float Width, float Bottom, float Top, bool IsTurned)
    {
        public bool IsMitered { get; set; }

        /// <summary>The height at which the top is drawn.</summary>
        public float DrawnTop { get; set; } = Top;

        /// <summary>Gives the part its drawn height and width.</summary>
        public void Resize()
        {
            var scale = Vector3.One;
            scale[VerticalAxis] = (DrawnTop - Bottom) / (Top - Bottom);
            scale[WidthAxis] = 1 + ExtraWidth / Width;
            var box = Part.Box!;
            var isUpsideDown = Part.ToWorld[VerticalAxis, 1] < 0;
            Vector3 undersideCenter = (box.Min + box.Max) / 2;
            undersideCenter[VerticalAxis] = isUpsideDown ? box.Max[VerticalAxis] : box.Min[VerticalAxis];
            Part.Stretch(scale, undersideCenter);
        }
    }

    /// <param name="Center">The centre of the end.</param>
    /// <param name="Outwards">The horizontal direction out of the block, along its length.</param>
    private sealed record BlockEnd(Block Block, Vector3 Center, Vector3 Outwards)
    {
        /// <summary>The direction to the left for someone who looks outwards.</summary>
        public Vector3 Left { get; } = new(-Outwards.Z, 0, Outwards.X);
        public Vector3 LeftCorner => Center + Left * (Block.Width / 2);
        public Vector3 RightCorner => Center - Left * (Block.Width / 2);
        public bool IsJoined { get; set; }
    }

    /// <summary>Two ends that meet, and how far each of their corners must move outwards for a mitre joint.</summary>
    private sealed record Joint(BlockEnd A, BlockEnd B, float LeftA = 0, float RightA = 0, float LeftB = 0, float RightB = 0)
    {
        public float LargestShift { get; } = new[] { LeftA, RightA, LeftB, RightB }.Max(MathF.Abs);
        public bool IsStraight => LargestShift == 0;
    }

    private MiterJoints(List<StagePart> parts)
    {
        foreach (var part in parts) AddEnds(part);
        if (!blocks.Exists(static block => block.IsTurned)) return;
        FindPairs();
        var joints = ChooseJoints();
        LevelTops();
        foreach (var block in blocks)
            if (block.IsMitered) block.Resize();
        foreach (var joint in joints)
        {
            AddMiter(joint.A, joint.B, joint.LeftA, joint.RightA);
            AddMiter(joint.B, joint.A, joint.LeftB, joint.RightB);
        }
    }

    /// <summary>Fills <see cref="StagePart.MiteredEnds"/> of all parts.</summary>
    public static void Find(List<StagePart> parts) => _ = new MiterJoints(parts);

    /// <summary>Adds both ends of a part if it is a narrow, upright block.</summary>
    private void AddEnds(StagePart part)
    {
        if (part.Box is not { } box || !part.IsShown || part.LeavesHole) return;
        Vector3 size = box.Max - box.Min;
        var edges = new Vector3[3];
        for (var i = 0; i < 3; i++) edges[i] = new Vector3(part.ToWorld[i, 0], part.ToWorld[i, 1], part.ToWorld[i, 2]) * size[i];
        var vertical = Array.FindIndex(edges, static edge => MathF.Abs(edge.Y) > edge.Length() * UprightCosine);
        if (vertical < 0) return;

        var (lengthAxis, widthAxis) = ((vertical + 1) % 3, (vertical + 2) % 3);
        if (edges[lengthAxis].LengthSquared() < edges[widthAxis].LengthSquared()) (lengthAxis, widthAxis) = (widthAxis, lengthAxis);
        var (length, width) = (edges[lengthAxis], edges[widthAxis].Length());
        var isRectangle = MathF.Abs(Vector3.Dot(length, edges[widthAxis])) < length.Length() * width * StraightSine;
        if (!isRectangle || width > MaxWidth) return;

        Vector3 center = part.Bounds.center;
        var direction = Vector3.Normalize(length with { Y = 0 });
        var isTurned = MathF.Min(MathF.Abs(direction.X), MathF.Abs(direction.Z)) > StraightSine;
        var halfHeight = edges[vertical].Length() / 2;
        var block = new Block(part, vertical, widthAxis, width, center.Y - halfHeight, center.Y + halfHeight, isTurned);
        blocks.Add(block);
        ends.Add(new BlockEnd(block, center + length / 2, direction));
        ends.Add(new BlockEnd(block, center - length / 2, -direction));
    }

    private void FindPairs()
    {
        // Sorted by x, so that each end is compared only with those that follow within a short distance.
        ends.Sort(static (a, b) => a.Center.X.CompareTo(b.Center.X));
        var budget = new Allowance(Budget);
        for (var i = 0; i < ends.Count; i++)
            for (var k = i + 1; k < ends.Count && ends[k].Center.X - ends[i].Center.X < MaxWidth; k++)
            {
                if (!budget.Spend(1) || pairs.Count == MaxPairs) return;
                var (a, b) = (ends[i].Block, ends[k].Block);
                var isNear = ((ends[k].Center - ends[i].Center) with { Y = 0 }).Length() < MaxWidth;
                var isLevel = MathF.Abs(a.Bottom - b.Bottom) < SizeTolerance && MathF.Abs(a.Top - b.Top) < MaxStep;
                if (isNear && isLevel && MathF.Abs(a.Width - b.Width) < SizeTolerance && a != b) pairs.Add((ends[i], ends[k]));
            }
    }

    /// <summary>Joins each end to at most one other: if several meet in one place, those that fit best.</summary>
    private List<Joint> ChooseJoints()
    {
        var joints = new List<Joint>();
        var candidates = pairs.Select(static pair => FindJoint(pair.A, pair.B)).OfType<Joint>();
        foreach (var joint in candidates.OrderBy(static joint => joint.LargestShift))
        {
            if (joint.A.IsJoined || joint.B.IsJoined) continue;
            joint.A.IsJoined = joint.B.IsJoined = true;

            // Blocks in a straight line need no mitre. But a third block that branches off there must not be joined to one of them.
            if (joint.IsStraight) continue;
            joint.A.Block.IsMitered = joint.B.Block.IsMitered = true;
            joints.Add(joint);
        }

        return joints;
    }

    /// <summary>Returns null if the ends don't meet, or not in a way that a mitre joint can mend.</summary>
    private static Joint? FindJoint(BlockEnd a, BlockEnd b)
    {
        var sine = Cross(a.Outwards, b.Outwards);
        if (MathF.Abs(sine) < StraightSine) return ((b.Center - a.Center) with { Y = 0 }).Length() < MaxGap ? new Joint(a, b) : null;
        if (!a.Block.IsTurned && !b.Block.IsTurned) return null;

        // The ends face each other, so the left side of one continues on the right side of the other. Extends both sides to the point where
        // they meet.
        var leftToRight = b.RightCorner - a.LeftCorner;
        var rightToLeft = b.LeftCorner - a.RightCorner;
        var joint = new Joint(
            a,
            b,
            LeftA: Cross(leftToRight, b.Outwards) / sine,
            RightA: Cross(rightToLeft, b.Outwards) / sine,
            LeftB: Cross(rightToLeft, a.Outwards) / sine,
            RightB: Cross(leftToRight, a.Outwards) / sine);

        // The square ends leave a gap on the outside of the joint, and touch or overlap on the inside.
        var isLeftOutside = joint.LeftA + joint.RightB > joint.RightA + joint.LeftB;
        var (outsideA, outsideB) = isLeftOutside ? (joint.LeftA, joint.RightB) : (joint.RightA, joint.LeftB);
        var insideGap = isLeftOutside ? joint.RightA + joint.LeftB : joint.LeftA + joint.RightB;
        var isMendable = insideGap < MaxGap && MathF.Min(outsideA, outsideB) > -MaxOverhang;
        return isMendable && joint.LargestShift < a.Block.Width + SizeTolerance ? joint : null;
    }

    private static float Cross(Vector3 a, Vector3 b) => a.X * b.Z - a.Z * b.X;

    /// <summary>Raises the drawn tops of neighbours to the height of the highest, if they differ only slightly.</summary>
    private void LevelTops()
    {
        // Each pass carries the height to the next neighbours.
        const int passes = 10;
        for (var i = 0; i < passes; i++)
            foreach (var (a, b) in pairs)
            {
                if (!a.Block.IsMitered || !b.Block.IsMitered) continue;
                var top = MathF.Max(a.Block.DrawnTop, b.Block.DrawnTop);
                if (top - a.Block.Top < MaxLevelling) a.Block.DrawnTop = top;
                if (top - b.Block.Top < MaxLevelling) b.Block.DrawnTop = top;
            }
    }

    private static void AddMiter(BlockEnd end, BlockEnd neighbour, float left, float right)
    {
        var miter = new MiteredEnd(
            neighbour.Block.Part,
            end.Center,
            end.Outwards,
            end.Left,
            Shift: (left + right) / 2,
            Slope: (left - right) / end.Block.Width,
            neighbour.Block.DrawnTop);
        end.Block.Part.MiteredEnds = [.. end.Block.Part.MiteredEnds, miter];
    }
}
