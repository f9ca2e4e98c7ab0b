using Rollendra.Engine.App;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Tells whether a point lies inside a body that is no box.</summary>
internal sealed class SolidMesh
{
    /// <summary>The thickness that meshes without an underside are taken to have.</summary>
    private const float Shell = 0.6f;

    /// <summary>Meshes with more triangles are left out: they are detailed things that stand on the track, and never continue it.</summary>
    public const int MostTriangles = 5000;

    private const int Strips = 32;

    /// <summary>The cost of testing one triangle, in steps of <see cref="SolidField.Work"/>.</summary>
    private const int TriangleCost = 4;

    /// <summary>The triangles that reach into each slice along x, found when it is first asked for.</summary>
    private readonly int[]?[] strips = new int[Strips][];

    private SolidMesh(StagePart part) => Part = part;

    /// <summary>Found on first use, because most meshes are never tested.</summary>
    private List<(Vector3 A, Vector3 B, Vector3 C, float Height)> triangles => field ??= FindTriangles(Part);

    private static List<(Vector3 A, Vector3 B, Vector3 C, float Height)> FindTriangles(StagePart part)
    {
        var triangles = new List<(Vector3, Vector3, Vector3, float)>(part.Mesh.TriangleCount);
        var turn = part.ToWorld.GetDeterminant() < 0 ? -1 : 1;
        var places = Array.ConvertAll(part.Mesh.Vertices, vertex => Vector3.Transform(vertex, part.ToWorld));
        for (var i = 0; i < part.Mesh.SubMeshCount; i++)
        {
            var corners = part.Mesh.GetTriangles(i);
            for (var at = 0; at + 2 < corners.Length; at += 3)
            {
                var a = places[corners[at]];
                var b = places[corners[at + 1]];
                var c = places[corners[at + 2]];
                var normal = Vector3.Cross(b - a, c - a) * turn;

                // Vertical triangles never meet a vertical line.
                if (MathF.Abs(normal.Y) > 1e-9f) triangles.Add((a, b, c, normal.Y));
            }
        }

        return triangles;
    }

    public static SolidMesh? Of(StagePart part) =>
        part.IsShown && part.Mesh.TriangleCount <= MostTriangles ? new SolidMesh(part) : null;

    public StagePart Part { get; }

    public bool Contains(Vector3 point, Allowance work)
    {
        if (work.IsUsedUp) return false;
        var strip = StripAt(point.X, work);
        work.Spend(strip.Length * TriangleCost);
        var (above, below) = (float.MaxValue, float.MaxValue);
        var (roof, floor) = (false, false);
        foreach (var index in strip)
        {
            var (a, b, c, height) = triangles[index];
            if (HeightAt(point, a, b, c) is not { } at) continue;
            var distance = at - point.Y;
            if (distance >= 0 && distance < above) (above, roof) = (distance, height > 0);
            if (distance < 0 && -distance < below) (below, floor) = (-distance, height < 0);
        }

        return roof && (floor || above < Shell);
    }

    private int[] StripAt(float x, Allowance work)
    {
        var strip = StripOf(x);
        if (strips[strip] is { } known) return known;

        work.Spend(triangles.Count * TriangleCost);
        var found = new List<int>();
        for (var i = 0; i < triangles.Count; i++)
        {
            var (a, b, c, _) = triangles[i];
            if (StripOf(MathF.Min(a.X, MathF.Min(b.X, c.X))) <= strip && StripOf(MathF.Max(a.X, MathF.Max(b.X, c.X))) >= strip)
                found.Add(i);
        }

        return strips[strip] = [.. found];
    }

    private int StripOf(float x) =>
        Math.Clamp((int)((x - Part.Bounds.center.x) / Part.Bounds.extents.x * (Strips / 2) + Strips / 2), 0, Strips - 1);

    /// <summary>The height at which the vertical line through a point meets a triangle; null if it misses.</summary>
    private static float? HeightAt(Vector3 point, Vector3 a, Vector3 b, Vector3 c)
    {
        var ab = b - a;
        var ac = c - a;
        var ap = point - a;
        var area = ab.X * ac.Z - ab.Z * ac.X;
        var u = (ap.X * ac.Z - ap.Z * ac.X) / area;
        var v = (ab.X * ap.Z - ab.Z * ap.X) / area;
        return u >= 0 && v >= 0 && u + v <= 1 ? a.Y + u * ab.Y + v * ac.Y : null;
    }
}
