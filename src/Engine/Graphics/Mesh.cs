using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Corners and triangles, in one or more parts that are drawn with one material each. A triangle (a, b, c) faces along
/// cross(b - a, c - a), which is clockwise on the screen.
/// </summary>
public sealed class Mesh : EngineObject
{
    private Vector3[] vertices = [];
    private Vector3[] normals = [];
    private Vector2[] uv = [];
    private readonly List<int[]> subMeshes = [[]];
    private double area;
    private int areaVersion;

    public Mesh(string name = "") => Name = name;

    /// <summary>Grows with every change, so that copies on the graphics card or in the physics solver can be kept up to date.</summary>
    public int Version { get; private set; }

    public Vector3[] Vertices
    {
        get => vertices;
        set => Change(ref vertices, value);
    }

    public Vector3[] Normals
    {
        get => normals;
        set => Change(ref normals, value);
    }

    public Vector2[] Uv
    {
        get => uv;
        set => Change(ref uv, value);
    }

    public Bounds Bounds { get; set; }

    public int SubMeshCount
    {
        get => subMeshes.Count;
        set
        {
            while (subMeshes.Count < value) subMeshes.Add([]);
            subMeshes.RemoveRange(value, subMeshes.Count - value);
            Version++;
        }
    }

    /// <summary>The vertex indices of all triangles in all parts, three for each triangle. Setting them leaves a single part.</summary>
    public int[] Triangles
    {
        get => subMeshes.Count == 1 ? subMeshes[0] : [.. subMeshes.SelectMany(part => part)];
        set
        {
            subMeshes.Clear();
            subMeshes.Add(value);
            Version++;
        }
    }

    public int TriangleCount => subMeshes.Sum(static corners => corners.Length / 3);

    /// <summary>The area of all triangles; see <see cref="Overdraw.Area"/>.</summary>
    internal double Area
    {
        get
        {
            if (areaVersion != Version) area = SumAreas();
            areaVersion = Version;
            return area;
        }
    }

    public int[] GetTriangles(int subMesh) => subMeshes[subMesh];

    public void SetTriangles(int[] triangles, int subMesh)
    {
        while (subMeshes.Count <= subMesh) subMeshes.Add([]);
        subMeshes[subMesh] = triangles;
        Version++;
    }

    public void Clear()
    {
        vertices = normals = [];
        uv = [];
        subMeshes.Clear();
        subMeshes.Add([]);
        Bounds = default;
        Version++;
    }

    public void RecalculateBounds() => Bounds = Bounds.Around(vertices);

    /// <summary>Smooth where triangles share a corner by its index, sharp where corners only lie at the same place.</summary>
    public void RecalculateNormals() => RecalculateNormals(new Vector3[vertices.Length]);

    /// <param name="sums">Becomes the normals. A mesh that changes in every step can pass the same array each time.</param>
    public void RecalculateNormals(Vector3[] sums)
    {
        Array.Clear(sums);
        foreach (var part in subMeshes)
        {
            for (var i = 0; i + 2 < part.Length; i += 3)
            {
                var a = part[i];
                var b = part[i + 1];
                var c = part[i + 2];
                var normal = Vector3.Cross(vertices[b] - vertices[a], vertices[c] - vertices[a]);
                sums[a] += normal;
                sums[b] += normal;
                sums[c] += normal;
            }
        }

        for (var i = 0; i < sums.Length; i++)
        {
            // Not Normalized, which returns zero for the short cross products of small triangles.
            var length = sums[i].Length;
            sums[i] = length > 1e-20f ? sums[i] / length : Vector3.Zero;
        }

        Normals = sums;
    }

    /// <summary>The area of all triangles.</summary>
    private double SumAreas()
    {
        var sum = 0.0;
        foreach (var part in subMeshes)
        {
            for (var i = 0; i + 2 < part.Length; i += 3)
            {
                var (a, b, c) = (part[i], part[i + 1], part[i + 2]);
                var highest = Math.Max(a, Math.Max(b, c));

                // A mesh whose vertices were replaced may still have triangles that name more of them.
                if (highest < 0 || highest >= vertices.Length) continue;
                sum += Overdraw.Area(vertices[a], vertices[b], vertices[c]);
            }
        }

        return sum;
    }

    private void Change<T>(ref T field, T value)
    {
        field = value;
        Version++;
    }
}
