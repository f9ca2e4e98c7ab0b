/*
 * Collects vertices and triangles for a mesh that is made by moving a cross-section along a path.
 * Add does the sweeping, Tube prepares a path and circles for it, and both return the builder, so
 * several shapes can be joined before Finish makes the mesh.
 */
using Rollendra.Engine.Graphics;

namespace Rollendra.Tools.Galleries;

/// <summary>Sweeps a cross-section along a path. Each segment of the cross-section can belong to a different submesh.</summary>
internal sealed class SweptMesh
{
    /// <summary>
    /// Vertices, normals and uv run in parallel and must grow together. The lists in parts hold
    /// indices into them, one list per submesh.
    /// </summary>
    private readonly List<Vector3> vertices = [];
    private readonly List<Vector3> normals = [];
    private readonly List<Vector2> uv = [];
    private readonly List<List<int>> parts = [];

    public record struct Frame(Vector3 Position, Vector3 Right, Vector3 Up, float Way);

    /// <param name="Ends">No surface between this point and the next.</param>
    public record struct Point(Vector2 Place, Vector2 Normal, int Part = 0, bool Ends = false);

    /// <param name="profile">Returns the cross-section at a point of the path. All must have the same number of points.</param>
    public SweptMesh Add(IReadOnlyList<Frame> path, Func<int, IReadOnlyList<Point>> profile)
    {
        var first = vertices.Count;
        var count = profile(0).Count;
        for (var i = 0; i < path.Count; i++)
            foreach (var point in profile(i))
            {
                vertices.Add(path[i].Position + path[i].Right * point.Place.x + path[i].Up * point.Place.y);
                normals.Add((path[i].Right * point.Normal.x + path[i].Up * point.Normal.y).Normalized);
                uv.Add(new Vector2(point.Place.x, path[i].Way) / 2);
            }

        // Part and Ends are read from the first cross-section alone; later ones affect just places
        // and normals.
        var shape = profile(0);
        for (var i = 0; i + 1 < path.Count; i++)
            for (var k = 0; k + 1 < count; k++)
            {
                if (shape[k].Ends) continue;
                // Each path point owns count vertices in a row, so a + count is the same profile
                // point one step further on.
                var a = first + i * count + k;
                Quad(shape[k].Part, a, a + 1, a + count + 1, a + count);
            }

        return this;
    }

    private void Quad(int part, int a, int b, int c, int d)
    {
        while (parts.Count <= part) parts.Add([]);
        var outward = normals[a] + normals[b] + normals[c] + normals[d];
        var facing = Vector3.Cross(vertices[b] - vertices[a], vertices[c] - vertices[a])
            + Vector3.Cross(vertices[c] - vertices[a], vertices[d] - vertices[a]);
        // Reverses the winding if the quad faces against its normals, so a profile may run in
        // either direction.
        if (Vector3.Dot(facing, outward) < 0) (b, d) = (d, b);
        parts[part].AddRange([a, b, c, a, c, d]);
    }

    /// <summary>A round tube through some points, closed at its ends.</summary>
    public SweptMesh Tube(IReadOnlyList<Vector3> points, float radius, int around, int part = 0)
    {
        var path = new List<Frame>();
        var up = Vector3.Up;
        for (var i = 0; i < points.Count; i++)
        {
            var along = (points[Math.Min(i + 1, points.Count - 1)] - points[Math.Max(i - 1, 0)]).Normalized;
            // The cross product below vanishes when up is nearly parallel to the path, as in a
            // vertical leg, so another axis takes over. Otherwise up carries on from the previous
            // point, which avoids sudden twists.
            if (MathF.Abs(Vector3.Dot(along, up)) > 0.98f) up = MathF.Abs(along.z) < 0.9f ? Vector3.Forward : Vector3.Right;
            var right = Vector3.Cross(up, along).Normalized;
            up = Vector3.Cross(along, right).Normalized;
            path.Add(new Frame(points[i], right, up, i));
        }

        path.Insert(0, path[0]);
        path.Add(path[^1]);
        // The doubled first and last frames get radius 0, which draws the tube together to a point
        // and closes it.
        return Add(path, i => Circle(i == 0 || i == path.Count - 1 ? 0 : radius, around, part));
    }

    private static List<Point> Circle(float radius, int around, int part)
    {
        var circle = new List<Point>();
        // One point more than around: the last repeats the first, because Add doesn't join the
        // ends of a profile.
        for (var i = 0; i <= around; i++)
        {
            var way = new Vector2(MathF.Cos(MathF.Tau * i / around), MathF.Sin(MathF.Tau * i / around));
            circle.Add(new Point(way * radius, way, part));
        }

        return circle;
    }

    public Mesh Finish(string name)
    {
        var mesh = new Mesh(name) { Vertices = [.. vertices], Normals = [.. normals], Uv = [.. uv] };
        for (var i = 0; i < parts.Count; i++) mesh.SetTriangles([.. parts[i]], i);
        mesh.RecalculateBounds();
        return mesh;
    }
}
