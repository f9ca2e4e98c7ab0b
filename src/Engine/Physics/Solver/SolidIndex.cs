using System.Numerics;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Finds solids by their boxes, in a tree that keeps its balance. The library's tree pairs every newcomer with all that it overlaps,
/// which nobody here needs and which takes minutes for a heap of blocks.
/// </summary>
internal sealed class SolidIndex
{
    private Node? root;

    /// <summary>A solid, or a fork with two branches. Each solid brings a leaf and a fork along, so moving it makes no garbage.</summary>
    internal sealed class Node
    {
        public Vector3 Min, Max;
        public Node? Parent;
        public Node Left = null!, Right = null!;
        public Solid? Solid;
        public int Height;
    }

    public void Add(Solid solid)
    {
        solid.Leaf = new Node { Solid = solid };
        Insert(solid.Leaf, new Node());
    }

    public void Remove(Solid solid)
    {
        TakeOut(solid.Leaf!);
        solid.Leaf = null;
    }

    /// <summary>After its box has changed.</summary>
    public void Update(Solid solid)
    {
        if (solid.Leaf is { } leaf) Insert(leaf, TakeOut(leaf));
    }

    /// <summary>Adds those whose boxes touch this one.</summary>
    public void Find(in JBoundingBox box, List<Solid> found)
    {
        if (root != null) Find(root, box.Min, box.Max, found);
    }

    /// <summary>The first of the wanted solids on a line.</summary>
    /// <param name="reach">In lengths of <paramref name="way"/>; becomes the distance of what is hit.</param>
    public Solid? Ray(Vector3 from, Vector3 way, Predicate<Solid> isWanted, ref float reach, out Vector3 normal)
    {
        var ray = new RaySearch(from, way, isWanted) { Reach = reach };
        if (root != null) ray.Visit(root, ray.Entry(root));
        reach = ray.Reach;
        normal = ray.Normal;
        return ray.Hit;
    }

    private static void Find(Node node, Vector3 min, Vector3 max, List<Solid> found)
    {
        if (!Vector3.LessThanOrEqualAll(node.Min, max) || !Vector3.LessThanOrEqualAll(min, node.Max)) return;
        if (node.Solid != null)
        {
            found.Add(node.Solid);
            return;
        }

        Find(node.Left, min, max, found);
        Find(node.Right, min, max, found);
    }

    private void Insert(Node leaf, Node? fork)
    {
        leaf.Min = leaf.Solid!.WorldBoundingBox.Min;
        leaf.Max = leaf.Solid.WorldBoundingBox.Max;
        leaf.Parent = null;
        if (root == null)
        {
            root = leaf;
            return;
        }

        var sibling = root;
        while (sibling.Solid == null) sibling = Cost(sibling.Left, leaf) < Cost(sibling.Right, leaf) ? sibling.Left : sibling.Right;
        fork ??= new Node();
        Replace(sibling, fork);
        Join(fork, sibling, leaf);
        Mend(fork.Parent);
    }

    /// <returns>The fork that is no longer needed.</returns>
    private Node? TakeOut(Node leaf)
    {
        if (leaf.Parent is not { } fork)
        {
            root = null;
            return null;
        }

        Replace(fork, fork.Left == leaf ? fork.Right : fork.Left);
        Mend(fork.Parent);
        return fork;
    }

    /// <summary>By how much the tree's boxes grow when the leaf goes down this branch.</summary>
    private static float Cost(Node branch, Node leaf) =>
        Surface(Vector3.Max(branch.Max, leaf.Max) - Vector3.Min(branch.Min, leaf.Min))
        - (branch.Solid == null ? Surface(branch.Max - branch.Min) : 0);

    private static float Surface(Vector3 size) => size.X * size.Y + size.Y * size.Z + size.Z * size.X;

    private void Replace(Node old, Node node)
    {
        node.Parent = old.Parent;
        if (old.Parent == null) root = node;
        else if (old.Parent.Left == old) old.Parent.Left = node;
        else old.Parent.Right = node;
    }

    /// <summary>A box that is no number must not hide its neighbours.</summary>
    private static void Join(Node fork, Node left, Node right)
    {
        fork.Left = left;
        fork.Right = right;
        left.Parent = fork;
        right.Parent = fork;
        fork.Min = Vector3.MinNumber(left.Min, right.Min);
        fork.Max = Vector3.MaxNumber(left.Max, right.Max);
        fork.Height = Math.Max(left.Height, right.Height) + 1;
    }

    /// <summary>From a fork upwards: fits the boxes, and lifts a branch that has grown too tall.</summary>
    private void Mend(Node? fork)
    {
        for (; fork != null; fork = fork.Parent)
        {
            var (tall, low) = ByHeight(fork);
            if (tall.Height - low.Height <= 1)
            {
                Join(fork, fork.Left, fork.Right);
                continue;
            }

            var (kept, given) = ByHeight(tall);
            Replace(fork, tall);
            Join(fork, low, given);
            Join(tall, fork, kept);
            fork = tall;
        }
    }

    private static (Node Tall, Node Low) ByHeight(Node fork) =>
        fork.Left.Height > fork.Right.Height ? (fork.Left, fork.Right) : (fork.Right, fork.Left);

    private struct RaySearch(Vector3 from, Vector3 way, Predicate<Solid> isWanted)
    {
        public float Reach;
        public Solid? Hit;
        public Vector3 Normal;

        /// <summary>The nearer branch goes first: what it hits often spares the other.</summary>
        public void Visit(Node node, float entry)
        {
            if (!(entry <= Reach)) return;
            if (node.Solid is { } solid)
            {
                if (!isWanted(solid) || !solid.Ray(from, way, out var normal, out var distance) || !(distance < Reach)) return;
                Reach = distance;
                Hit = solid;
                Normal = normal;
                return;
            }

            var (left, right) = (Entry(node.Left), Entry(node.Right));
            if (left < right) Visit(node.Left, left);
            Visit(node.Right, right);
            if (!(left < right)) Visit(node.Left, left);
        }

        /// <summary>Where the line enters a box; no number when it misses it.</summary>
        public readonly float Entry(Node node)
        {
            var (enter, leave) = (0f, float.PositiveInfinity);
            for (var axis = 0; axis < 3; axis++)
            {
                var low = node.Min[axis] - from[axis];
                var high = node.Max[axis] - from[axis];
                if (way[axis] == 0)
                {
                    if (low > 0 || high < 0) return float.NaN;
                    continue;
                }

                enter = MathF.Max(enter, MathF.Min(low / way[axis], high / way[axis]));
                leave = MathF.Min(leave, MathF.Max(low / way[axis], high / way[axis]));
            }

            return enter <= leave ? enter : float.NaN;
        }
    }
}
