using System.Buffers;
using System.Numerics;
using System.Runtime.InteropServices;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A mesh of one-sided triangles, in a bounding volume hierarchy for fast queries.</summary>
internal sealed class MeshShape : CollisionShape
{
    private const int MaxPerLeaf = 4;

    /// <summary>Maximum depth of the tree. Also the size of the stack for traversing it.</summary>
    private const int MaxTreeDepth = 64;

    /// <summary>Narrower triangles are left out, because rounding errors decide where they face.</summary>
    private const float MinTriangleWidth = 2e-5f;

    /// <summary>Lets rays hit slightly beside a triangle, so that none slips through the seam between two triangles.</summary>
    private const float EdgeTolerance = 1e-5f;

    private readonly List<Node> nodes = [];
    private Triangle[] triangles = [];

    internal readonly record struct Triangle(Vector3 A, Vector3 B, Vector3 C, Vector3 Normal);

    /// <summary>A node of the tree. The first child of a branch is the next node in the list.</summary>
    /// <param name="Index">Index of a leaf's first triangle, or of a branch's second child.</param>
    /// <param name="Count">Number of triangles in a leaf. 0 for a branch.</param>
    private readonly record struct Node(Vector3 Min, Vector3 Max, int Index, int Count)
    {
        public bool IsBranch => Count == 0;
        public int SecondChild => Index;
        public int FirstTriangle => Index;
    }

    public MeshShape() : base(default, default)
    {
    }

    /// <summary>Returns null if no triangle has an area.</summary>
    /// <param name="corners">Three corners for each triangle.</param>
    public static MeshShape? Of(ReadOnlySpan<Vector3> corners)
    {
        var shape = new MeshShape();
        return shape.Fill(corners) ? shape : null;
    }

    /// <summary>
    /// Replaces the triangles but reuses their memory. Only allowed while no solid uses this shape. Returns false if no triangle has an
    /// area.
    /// </summary>
    public bool Fill(ReadOnlySpan<Vector3> corners)
    {
        if (triangles.Length < corners.Length / 3) triangles = new Triangle[corners.Length / 3];
        var centers = ArrayPool<Vector3>.Shared.Rent(triangles.Length);
        Count = 0;
        for (var i = 0; i + 2 < corners.Length; i += 3)
        {
            var a = corners[i];
            var b = corners[i + 1];
            var c = corners[i + 2];
            var normal = Vector3.Cross(b - a, c - a);
            var normalLength = normal.Length();
            var longestSide = MathF.Max(Vector3.Distance(a, b), MathF.Max(Vector3.Distance(b, c), Vector3.Distance(c, a)));

            // The length of the cross product is the longest side times the triangle's width.
            var isWideEnough = normalLength > MinTriangleWidth * longestSide && float.IsFinite(normalLength);
            if (!isWideEnough) continue;

            centers[Count] = (a + b + c) / 3;
            triangles[Count++] = new Triangle(a, b, c, normal / normalLength);
        }

        nodes.Clear();
        if (Count > 0)
        {
            BuildNode(centers, 0, Count, 0);
            SetBounds(nodes[0].Min, nodes[0].Max);
        }

        ArrayPool<Vector3>.Shared.Return(centers);
        return Count > 0;
    }

    public ref readonly Triangle this[int index] => ref triangles[index];

    public int Count { get; private set; }

    /// <summary>Adds the node for a range of triangles, followed by all nodes below it.</summary>
    private void BuildNode(Vector3[] centers, int from, int to, int depth)
    {
        var min = new Vector3(float.PositiveInfinity);
        var max = new Vector3(float.NegativeInfinity);
        var (minCenter, maxCenter) = (min, max);
        for (var i = from; i < to; i++)
        {
            ref readonly var triangle = ref triangles[i];
            min = Vector3.Min(min, Vector3.Min(triangle.A, Vector3.Min(triangle.B, triangle.C)));
            max = Vector3.Max(max, Vector3.Max(triangle.A, Vector3.Max(triangle.B, triangle.C)));
            minCenter = Vector3.Min(minCenter, centers[i]);
            maxCenter = Vector3.Max(maxCenter, centers[i]);
        }

        // A leaf, unless it is split below.
        var nodeIndex = nodes.Count;
        nodes.Add(new Node(min, max, Index: from, Count: to - from));
        if (to - from <= MaxPerLeaf || depth == MaxTreeDepth - 1) return;

        var splitIndex = Split(centers, from, to, minCenter, maxCenter);

        // The first child directly follows its parent in the list. The second one follows all nodes below the first.
        BuildNode(centers, from, splitIndex, depth + 1);
        nodes[nodeIndex] = new Node(min, max, Index: nodes.Count, Count: 0);
        BuildNode(centers, splitIndex, to, depth + 1);
    }

    /// <summary>
    /// Sorts a range of triangles into two parts, split in the middle of their longest axis, and returns the start of the second part. If
    /// one part would be empty, splits the range in half.
    /// </summary>
    private int Split(Vector3[] centers, int from, int to, Vector3 minCenter, Vector3 maxCenter)
    {
        var size = maxCenter - minCenter;
        var axis = size.X >= size.Y && size.X >= size.Z ? 0 : size.Y >= size.Z ? 1 : 2;
        var splitPosition = (minCenter[axis] + maxCenter[axis]) / 2;
        var splitIndex = from;
        for (var i = from; i < to; i++)
        {
            if (centers[i][axis] >= splitPosition) continue;
            (centers[i], centers[splitIndex]) = (centers[splitIndex], centers[i]);
            (triangles[i], triangles[splitIndex]) = (triangles[splitIndex], triangles[i]);
            splitIndex++;
        }

        return splitIndex == from || splitIndex == to ? (from + to) / 2 : splitIndex;
    }

    /// <summary>Adds the indices of all triangles whose bounding boxes overlap the given one. The box is in local space.</summary>
    public void Find(Vector3 min, Vector3 max, List<int> found)
    {
        var allNodes = CollectionsMarshal.AsSpan(nodes);
        Span<int> waiting = stackalloc int[MaxTreeDepth];
        var waitingCount = 0;
        waiting[waitingCount++] = 0;
        while (waitingCount > 0)
        {
            var nodeIndex = waiting[--waitingCount];
            ref readonly var node = ref allNodes[nodeIndex];
            if (AreApart(min, max, node.Min, node.Max)) continue;

            if (node.IsBranch)
            {
                var firstChild = nodeIndex + 1;
                waiting[waitingCount++] = node.SecondChild;
                waiting[waitingCount++] = firstChild;
                continue;
            }

            for (var i = node.FirstTriangle; i < node.FirstTriangle + node.Count; i++)
            {
                ref readonly var triangle = ref triangles[i];
                var triangleMin = Vector3.Min(triangle.A, Vector3.Min(triangle.B, triangle.C));
                var triangleMax = Vector3.Max(triangle.A, Vector3.Max(triangle.B, triangle.C));
                if (!AreApart(min, max, triangleMin, triangleMax)) found.Add(i);
            }
        }
    }

    private static bool AreApart(Vector3 min, Vector3 max, Vector3 otherMin, Vector3 otherMax) =>
        Vector3.GreaterThanAny(min, otherMax) || Vector3.GreaterThanAny(otherMin, max);

    public override bool RayCast(Vector3 from, Vector3 direction, float maxDistance, out float distance, out Vector3 normal)
    {
        (distance, normal) = (maxDistance, default);
        var found = false;
        var allNodes = CollectionsMarshal.AsSpan(nodes);
        Span<int> waiting = stackalloc int[MaxTreeDepth];
        var waitingCount = 0;
        waiting[waitingCount++] = 0;
        while (waitingCount > 0)
        {
            var nodeIndex = waiting[--waitingCount];
            ref readonly var node = ref allNodes[nodeIndex];
            if (!CrossesBox(from, direction, distance, node.Min, node.Max)) continue;

            if (node.IsBranch)
            {
                var firstChild = nodeIndex + 1;
                waiting[waitingCount++] = node.SecondChild;
                waiting[waitingCount++] = firstChild;
                continue;
            }

            for (var i = node.FirstTriangle; i < node.FirstTriangle + node.Count; i++)
            {
                if (!HitsFront(triangles[i], from, direction, distance, out var hitDistance)) continue;
                distance = hitDistance;
                normal = triangles[i].Normal;
                found = true;
            }
        }

        return found;
    }

    /// <summary>Whether a ray passes through a box within the given distance.</summary>
    private static bool CrossesBox(Vector3 from, Vector3 direction, float maxDistance, Vector3 min, Vector3 max)
    {
        var (lastEntry, firstExit) = (0f, maxDistance);
        for (var axis = 0; axis < 3; axis++)
        {
            if (direction[axis] == 0)
            {
                if (from[axis] < min[axis] || from[axis] > max[axis]) return false;
                continue;
            }

            var atMin = (min[axis] - from[axis]) / direction[axis];
            var atMax = (max[axis] - from[axis]) / direction[axis];
            lastEntry = MathF.Max(lastEntry, MathF.Min(atMin, atMax));
            firstExit = MathF.Min(firstExit, MathF.Max(atMin, atMax));
        }

        // A triangle that is parallel to two axes has a flat box. Without tolerance, rays could miss it because of rounding errors.
        return lastEntry <= firstExit + 1e-5f;
    }

    /// <summary>Whether a ray hits a triangle from the front.</summary>
    private static bool HitsFront(in Triangle triangle, Vector3 from, Vector3 direction, float maxDistance, out float distance)
    {
        distance = 0;
        var closing = -Vector3.Dot(direction, triangle.Normal);
        var height = Vector3.Dot(from - triangle.A, triangle.Normal);
        if (closing <= 0 || height < 0) return false;

        distance = height / closing;
        if (distance > maxDistance) return false;
        var point = from + direction * distance;
        return NearestPoint.ProjectsInto(triangle.A - point, triangle.B - point, triangle.C - point, triangle.Normal, EdgeTolerance);
    }

    /// <summary>Only convex shapes have a support map. Triggers and loose bodies use <see cref="HullShape"/> for meshes.</summary>
    public override void SupportMap(in JVector direction, out JVector result) => throw new NotSupportedException();
}
