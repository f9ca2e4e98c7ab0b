using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Vertices and triangles, in one or more submeshes with one material each. The corners of a triangle go clockwise when seen from the
/// front, and its normal is cross(b - a, c - a).
/// </summary>
public sealed class Mesh : EngineObject
{
    private Vector3[] vertices = [];
    private Vector3[] normals = [];
    private Vector2[] uv = [];
    private readonly List<int[]> subMeshes = [[]];
    private double area;
    private int areaVersion;
    private float radius;
    private int radiusVersion;

    public Mesh(string name = "") => Name = name;

    /// <summary>Increases with every change. Copies on the graphics card and in the physics engine compare it to stay up to date.</summary>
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

    /// <summary>The mesh that this one was cut out of. Tiles are fitted to it, so that their seams run through all pieces.</summary>
    public Mesh? CutFrom { get; set; }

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

    /// <summary>The vertex indices of all triangles, three for each. The setter replaces all submeshes by a single one.</summary>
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

    /// <summary>The total area of all triangles, as computed by <see cref="Overdraw.Area"/>.</summary>
    internal double Area
    {
        get
        {
            if (areaVersion != Version) area = SumAreas();
            areaVersion = Version;
            return area;
        }
    }

    /// <summary>The distance from the centre of <see cref="Bounds"/> to the farthest vertex.</summary>
    internal float Radius
    {
        get
        {
            if (radiusVersion != Version) radius = FindRadius();
            radiusVersion = Version;
            return radius;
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

    /// <summary>Computes smooth normals. Edges stay sharp where triangles have separate vertices at the same position.</summary>
    public void RecalculateNormals() => RecalculateNormals(new Vector3[vertices.Length]);

    /// <param name="newNormals">
    /// Array with one element per vertex. It is filled, and becomes the mesh's <see cref="Normals"/>. Meshes that change all the time can
    /// pass the same array each time, to avoid allocations.
    /// </param>
    public void RecalculateNormals(Vector3[] newNormals)
    {
        Array.Clear(newNormals);
        foreach (var part in subMeshes)
        {
            for (var i = 0; i + 2 < part.Length; i += 3)
            {
                var a = part[i];
                var b = part[i + 1];
                var c = part[i + 2];
                var normal = Vector3.Cross(vertices[b] - vertices[a], vertices[c] - vertices[a]);
                newNormals[a] += normal;
                newNormals[b] += normal;
                newNormals[c] += normal;
            }
        }

        for (var i = 0; i < newNormals.Length; i++)
        {
            // Vector3.Normalized would return zero for the short cross products of small triangles.
            var length = newNormals[i].Length;
            newNormals[i] = length > 1e-20f ? newNormals[i] / length : Vector3.Zero;
        }

        Normals = newNormals;
    }

    private double SumAreas()
    {
        var sum = 0.0;
        foreach (var part in subMeshes)
        {
            for (var i = 0; i + 2 < part.Length; i += 3)
            {
                var (a, b, c) = (part[i], part[i + 1], part[i + 2]);
                var highest = Math.Max(a, Math.Max(b, c));

                // Skip invalid triangles. They are left over if the vertices were replaced by fewer ones.
                if (highest < 0 || highest >= vertices.Length) continue;
                sum += Overdraw.Area(vertices[a], vertices[b], vertices[c]);
            }
        }

        return sum;
    }

    private float FindRadius()
    {
        var farthest = 0f;
        foreach (var vertex in vertices) farthest = MathF.Max(farthest, (vertex - Bounds.center).Length);
        return farthest;
    }

    private void Change<T>(ref T field, T value)
    {
        field = value;
        Version++;
    }
}
