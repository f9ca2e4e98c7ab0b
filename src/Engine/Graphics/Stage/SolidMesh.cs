using Rollendra.Engine.App;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Tests whether points lie inside a mesh that isn't a box.</summary>
internal sealed class SolidMesh
{
    /// <summary>The assumed thickness of meshes without an underside.</summary>
    private const float ShellThickness = 0.6f;

    /// <summary>Meshes with more triangles are ignored: they are detailed objects that stand on the track and never continue it.</summary>
    public const int MaxTriangles = 5000;

    /// <summary>The bounds are divided into this many slices along x, so that only a few triangles have to be tested for a point.</summary>
    private const int SliceCount = 32;

    /// <summary>The cost of testing one triangle, in steps of <see cref="SolidField.Budget"/>.</summary>
    private const int TriangleCost = 4;

    /// <summary>The indices of the triangles that reach into each slice. Filled on first use.</summary>
    private readonly int[]?[] slices = new int[SliceCount][];

    private readonly StagePart part;

    private SolidMesh(StagePart part) => this.part = part;

    /// <summary>Lazy, because most meshes are never tested.</summary>
    private List<(Vector3 A, Vector3 B, Vector3 C, bool FacesUp)> triangles => field ??= FindTriangles(part);

    /// <summary>Returns the triangles in world space, without vertical ones.</summary>
    private static List<(Vector3 A, Vector3 B, Vector3 C, bool FacesUp)> FindTriangles(StagePart part)
    {
        var triangles = new List<(Vector3, Vector3, Vector3, bool)>(part.Mesh.TriangleCount);
        var isMirrored = part.ToWorld.GetDeterminant() < 0;
        var positions = Array.ConvertAll(part.Mesh.Vertices, vertex => Vector3.Transform(vertex, part.ToWorld));
        for (var i = 0; i < part.Mesh.SubMeshCount; i++)
        {
            var corners = part.Mesh.GetTriangles(i);
            for (var first = 0; first + 2 < corners.Length; first += 3)
            {
                var a = positions[corners[first]];
                var b = positions[corners[first + 1]];
                var c = positions[corners[first + 2]];
                var normal = Vector3.Cross(b - a, c - a);
                var facesUp = isMirrored ? normal.Y < 0 : normal.Y > 0;

                // Contains() looks for the triangles above and below a point. Vertical ones are neither.
                if (MathF.Abs(normal.Y) > 1e-9f) triangles.Add((a, b, c, facesUp));
            }
        }

        return triangles;
    }

    /// <summary>Returns null for parts that are invisible or too detailed.</summary>
    public static SolidMesh? Of(StagePart part) =>
        part.IsShown && part.Mesh.TriangleCount <= MaxTriangles ? new SolidMesh(part) : null;

    /// <summary>
    /// A point lies inside if the nearest triangle above it faces up and the nearest one below it faces down. If the mesh has no underside,
    /// the point must lie close below the upper triangle.
    /// </summary>
    public bool Contains(Vector3 point, Allowance budget)
    {
        if (budget.IsUsedUp) return false;
        var slice = TrianglesNear(point.X, budget);
        budget.Spend(slice.Length * TriangleCost);
        var (distanceUp, distanceDown) = (float.MaxValue, float.MaxValue);
        var (hasTopAbove, hasUndersideBelow) = (false, false);
        foreach (var index in slice)
        {
            var (a, b, c, facesUp) = triangles[index];
            if (HeightAt(point, a, b, c) is not { } height) continue;
            var distance = height - point.Y;
            if (distance >= 0 && distance < distanceUp) (distanceUp, hasTopAbove) = (distance, facesUp);
            if (distance < 0 && -distance < distanceDown) (distanceDown, hasUndersideBelow) = (-distance, !facesUp);
        }

        return hasTopAbove && (hasUndersideBelow || distanceUp < ShellThickness);
    }

    /// <summary>Returns the indices of all triangles that reach into the slice at an x coordinate.</summary>
    private int[] TrianglesNear(float x, Allowance budget)
    {
        var slice = SliceAt(x);
        if (slices[slice] is { } cached) return cached;

        budget.Spend(triangles.Count * TriangleCost);
        var found = new List<int>();
        for (var i = 0; i < triangles.Count; i++)
        {
            var (a, b, c, _) = triangles[i];
            var first = SliceAt(MathF.Min(a.X, MathF.Min(b.X, c.X)));
            var last = SliceAt(MathF.Max(a.X, MathF.Max(b.X, c.X)));
            if (first <= slice && last >= slice) found.Add(i);
        }

        return slices[slice] = [.. found];
    }

    private int SliceAt(float x)
    {
        // -1 at the lower end of the bounds, 1 at the upper end.
        var relativeX = (x - part.Bounds.center.x) / part.Bounds.extents.x;
        return Math.Clamp((int)(relativeX * (SliceCount / 2) + SliceCount / 2), 0, SliceCount - 1);
    }

    /// <summary>Returns the height at which the vertical line through a point meets a triangle, or null if it misses.</summary>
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
