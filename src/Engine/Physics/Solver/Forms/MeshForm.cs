using System.Buffers;
using System.Numerics;
using System.Runtime.InteropServices;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>
/// Triangles that are solid on the side they face, sorted into a tree of boxes so that the few near a ball are found quickly.
/// </summary>
internal sealed class MeshForm : Form
{
    private const int MostInLeaf = 4;
    private const int Deepest = 64;

    /// <summary>Triangles narrower than this are cracks between others: rounding alone decides where they face.</summary>
    private const float Narrowest = 2e-5f;

    /// <summary>Lets rays hit triangles slightly beside their edges, so that none slips through the seam between two of them.</summary>
    private const float Overlap = 1e-5f;

    private readonly List<Node> nodes = [];
    private Triangle[] triangles = [];

    internal readonly record struct Triangle(Vector3 A, Vector3 B, Vector3 C, Vector3 Normal);

    /// <param name="First">
    /// For a leaf, the index of its first triangle. For a branch, the index of its second child; its first child is the next node.
    /// </param>
    /// <param name="Count">How many triangles a leaf holds; 0 for a branch.</param>
    private readonly record struct Node(Vector3 Min, Vector3 Max, int First, int Count);

    public MeshForm() : base(default, default)
    {
    }

    /// <summary>Null if no triangle has an area.</summary>
    public static MeshForm? Of(ReadOnlySpan<Vector3> corners)
    {
        var form = new MeshForm();
        return form.Fill(corners) ? form : null;
    }

    /// <summary>
    /// Replaces the triangles but reuses their memory. Only allowed while no solid uses this form. Returns
    /// false if no triangle has an area.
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
            var length = normal.Length();
            var longest = MathF.Max(Vector3.Distance(a, b), MathF.Max(Vector3.Distance(b, c), Vector3.Distance(c, a)));
            if (!(length > Narrowest * longest && float.IsFinite(length))) continue;

            centers[Count] = (a + b + c) / 3;
            triangles[Count++] = new Triangle(a, b, c, normal / length);
        }

        nodes.Clear();
        if (Count > 0)
        {
            Build(centers, 0, Count, 0);
            Cover(nodes[0].Min, nodes[0].Max);
        }

        ArrayPool<Vector3>.Shared.Return(centers);
        return Count > 0;
    }

    public ref readonly Triangle this[int index] => ref triangles[index];

    public int Count { get; private set; }

    private void Build(Vector3[] centers, int from, int to, int depth)
    {
        var min = new Vector3(float.PositiveInfinity);
        var max = new Vector3(float.NegativeInfinity);
        var (least, most) = (min, max);
        for (var i = from; i < to; i++)
        {
            ref readonly var triangle = ref triangles[i];
            min = Vector3.Min(min, Vector3.Min(triangle.A, Vector3.Min(triangle.B, triangle.C)));
            max = Vector3.Max(max, Vector3.Max(triangle.A, Vector3.Max(triangle.B, triangle.C)));
            least = Vector3.Min(least, centers[i]);
            most = Vector3.Max(most, centers[i]);
        }

        var place = nodes.Count;
        nodes.Add(new Node(min, max, from, to - from));
        if (to - from <= MostInLeaf || depth == Deepest - 1) return;

        var middle = Split(centers, from, to, least, most);
        Build(centers, from, middle, depth + 1);
        nodes[place] = new Node(min, max, nodes.Count, 0);
        Build(centers, middle, to, depth + 1);
    }

    /// <summary>Splits the triangles in the middle of their longest axis, or into equal numbers if they all lie at one place.</summary>
    private int Split(Vector3[] centers, int from, int to, Vector3 least, Vector3 most)
    {
        var size = most - least;
        var axis = size.X >= size.Y && size.X >= size.Z ? 0 : size.Y >= size.Z ? 1 : 2;
        var border = (least[axis] + most[axis]) / 2;
        var middle = from;
        for (var i = from; i < to; i++)
        {
            if (centers[i][axis] >= border) continue;
            (centers[i], centers[middle]) = (centers[middle], centers[i]);
            (triangles[i], triangles[middle]) = (triangles[middle], triangles[i]);
            middle++;
        }

        return middle == from || middle == to ? (from + to) / 2 : middle;
    }

    /// <summary>Adds the triangles whose boxes meet the given one, which lies in the mesh's own space.</summary>
    public void Find(Vector3 min, Vector3 max, List<int> found)
    {
        var all = CollectionsMarshal.AsSpan(nodes);
        Span<int> waiting = stackalloc int[Deepest];
        var count = 0;
        waiting[count++] = 0;
        while (count > 0)
        {
            var place = waiting[--count];
            ref readonly var node = ref all[place];
            if (Apart(min, max, node.Min, node.Max)) continue;

            if (node.Count == 0)
            {
                waiting[count++] = node.First;
                waiting[count++] = place + 1;
                continue;
            }

            for (var i = node.First; i < node.First + node.Count; i++)
            {
                ref readonly var triangle = ref triangles[i];
                var low = Vector3.Min(triangle.A, Vector3.Min(triangle.B, triangle.C));
                var high = Vector3.Max(triangle.A, Vector3.Max(triangle.B, triangle.C));
                if (!Apart(min, max, low, high)) found.Add(i);
            }
        }
    }

    private static bool Apart(Vector3 min, Vector3 max, Vector3 otherMin, Vector3 otherMax) =>
        Vector3.GreaterThanAny(min, otherMax) || Vector3.GreaterThanAny(otherMin, max);

    public override bool Ray(Vector3 from, Vector3 way, float most, out float part, out Vector3 normal)
    {
        (part, normal) = (most, default);
        var found = false;
        var all = CollectionsMarshal.AsSpan(nodes);
        Span<int> waiting = stackalloc int[Deepest];
        var count = 0;
        waiting[count++] = 0;
        while (count > 0)
        {
            var place = waiting[--count];
            ref readonly var node = ref all[place];
            if (!Crosses(from, way, part, node.Min, node.Max)) continue;

            if (node.Count == 0)
            {
                waiting[count++] = node.First;
                waiting[count++] = place + 1;
                continue;
            }

            for (var i = node.First; i < node.First + node.Count; i++)
            {
                if (!Hits(triangles[i], from, way, part, out var at)) continue;
                part = at;
                normal = triangles[i].Normal;
                found = true;
            }
        }

        return found;
    }

    private static bool Crosses(Vector3 from, Vector3 way, float most, Vector3 min, Vector3 max)
    {
        var (enter, leave) = (0f, most);
        for (var axis = 0; axis < 3; axis++)
        {
            if (way[axis] == 0)
            {
                if (from[axis] < min[axis] || from[axis] > max[axis]) return false;
                continue;
            }

            var first = (min[axis] - from[axis]) / way[axis];
            var last = (max[axis] - from[axis]) / way[axis];
            enter = MathF.Max(enter, MathF.Min(first, last));
            leave = MathF.Min(leave, MathF.Max(first, last));
        }

        // Rounding must not hide a triangle that lies flat in the side of its box.
        return enter <= leave + 1e-5f;
    }

    /// <summary>A ray only hits the front of a triangle.</summary>
    private static bool Hits(in Triangle triangle, Vector3 from, Vector3 way, float most, out float part)
    {
        part = 0;
        var closing = -Vector3.Dot(way, triangle.Normal);
        var height = Vector3.Dot(from - triangle.A, triangle.Normal);
        if (closing <= 0 || height < 0) return false;

        part = height / closing;
        if (part > most) return false;
        var point = from + way * part;
        return NearestPoint.Above(triangle.A - point, triangle.B - point, triangle.C - point, triangle.Normal, Overlap);
    }

    /// <summary>Only convex forms have a support map, so loose bodies use the hull of a mesh instead.</summary>
    public override void SupportMap(in JVector direction, out JVector result) => throw new NotSupportedException();
}
