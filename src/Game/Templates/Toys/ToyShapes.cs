using Rollendra.Engine.Graphics;
using Rollendra.Game.Procedural;

namespace Rollendra.Game.Templates;

/// <summary>Simple meshes from which models are built. Most have rounded edges, which reflect a line of light.</summary>
internal static class ToyShapes
{
    /// <summary>A ball of diameter 1 with few triangles, for small parts such as eyes.</summary>
    public static Mesh Bead { get; } = Ball(0.5f, segments: 12);

    public static Mesh Ball(float radius, int segments = 24) => Lathe(segments, Arc(Vector2.Zero, radius, -90, 90, segments / 2));

    /// <summary>Rotates a profile about the y axis. Its points are (radius, height), from the bottom up.</summary>
    public static Mesh Lathe(int segments, params Vector2[] profile) => MeshShapes.Lathe("Turned", profile, segments);

    /// <summary>Returns an arc for the profile of <see cref="Lathe"/>. Angles are in degrees: 0 points away from the axis, 90 up.</summary>
    public static Vector2[] Arc(Vector2 center, float radius, float from, float to, int steps)
    {
        var points = new Vector2[steps + 1];
        for (var i = 0; i <= steps; i++)
        {
            var angle = float.DegreesToRadians(float.Lerp(from, to, i / (float)steps));
            points[i] = center + new Vector2(MathF.Cos(angle), MathF.Sin(angle)) * radius;
        }

        return points;
    }

    /// <summary>A cylinder along y, centred on the origin.</summary>
    public static Mesh Cylinder(float radius, float height, float bevel = 0.05f, int segments = 20)
    {
        var upperEdge = new Vector2(radius - bevel, height / 2 - bevel);
        var lowerEdge = upperEdge with { y = -upperEdge.y };
        return Lathe(
            segments,
            [new(0, -height / 2), .. Arc(lowerEdge, bevel, -90, 0, 2), .. Arc(upperEdge, bevel, 0, 90, 2), new(0, height / 2)]);
    }

    /// <summary>A ring around the y axis, centred on the origin.</summary>
    public static Mesh Torus(float radius, float tubeRadius, int segments = 24) =>
        Lathe(segments, Arc(new Vector2(radius, 0), tubeRadius, -180, 180, 8));

    /// <summary>A cone with a blunt tip. The origin is in the centre of its base.</summary>
    public static Mesh Spike(float radius, float height) =>
        Lathe(8, new(radius, 0), new(radius * 0.18f, height * 0.92f), new(0, height));

    /// <summary>A box with rounded edges, centred on the origin.</summary>
    public static Mesh Box(float width, float height, float depth, float bevel = 0.07f)
    {
        // Each face is a grid of 6 by 6 vertices. The square in the middle is flat, and the two outer rows and columns bend towards the
        // neighbouring faces. normalLean tells how far the normals lean outwards in each row and column. 1 stands for 45 degrees.
        const int perSide = 6;
        ReadOnlySpan<float> normalLean = [-1, -0.45f, 0, 0, 0.45f, 1];
        var halfFlatSize = new Vector3(width, height, depth) / 2 - Vector3.One * bevel;
        var vertices = new List<Vector3>();
        var normals = new List<Vector3>();
        var triangles = new List<int>();
        for (var face = 0; face < 6; face++)
        {
            // Each axis has one face at its negative end and one at its positive end.
            var axis = face / 2;
            var isPositive = face % 2 == 1;
            Vector3 normal = default, right = default;
            normal[axis] = isPositive ? 1 : -1;
            right[(axis + 1) % 3] = 1;
            var up = Vector3.Cross(normal, right);
            for (var i = 0; i < perSide * perSide; i++)
            {
                var (row, column) = Math.DivRem(i, perSide);
                // The vertices lie around the corners of the flat square, at the distance of the bevel.
                var corner = normal + right * (column < perSide / 2 ? -1 : 1) + up * (row < perSide / 2 ? -1 : 1);
                normals.Add((normal + right * normalLean[column] + up * normalLean[row]).Normalized);
                vertices.Add(Vector3.Scale(corner, halfFlatSize) + normals[^1] * bevel);
                if (row == 0 || column == 0) continue;

                var here = vertices.Count - 1;
                var inPreviousRow = here - perSide;
                triangles.AddRange(inPreviousRow - 1, inPreviousRow, here, inPreviousRow - 1, here, here - 1);
            }
        }

        return new Mesh("Box") { Vertices = [.. vertices], Normals = [.. normals], Triangles = [.. triangles] };
    }

    /// <summary>A blade in the y-z plane with a sharp edge all around.</summary>
    /// <param name="edge">Outline of the blade. Points are (z, y), counterclockwise.</param>
    /// <param name="face">Outline of the flat part, which has the full thickness. Point i is connected to point i of the edge.</param>
    public static Mesh Blade(Vector2[] edge, Vector2[] face, float thickness)
    {
        var corners = new List<Vector3>();
        var (filled, triangles) = Triangulator.Fill(face, clockWise: false);
        foreach (var side in (float[])[-thickness / 2, thickness / 2])
        {
            var sideCorners = triangles.Select(corner => At(filled[corner], side)).ToList();
            for (var i = 0; i < edge.Length; i++)
            {
                var next = (i + 1) % edge.Length;
                sideCorners.AddRange(At(edge[i], 0), At(edge[next], 0), At(face[next], side));
                sideCorners.AddRange(At(edge[i], 0), At(face[next], side), At(face[i], side));
            }

            // The triangles of the other side have to face in the opposite direction.
            if (side > 0) sideCorners.Reverse();
            corners.AddRange(sideCorners);
        }

        var mesh = new Mesh("Blade") { Vertices = [.. corners], Triangles = [.. Enumerable.Range(0, corners.Count)] };
        mesh.RecalculateNormals();
        return mesh;

        static Vector3 At(Vector2 point, float x) => new(x, point.y, point.x);
    }

    /// <summary>A round wire along the path, with open ends.</summary>
    /// <param name="up">Keeps the wire from twisting. Can be any direction to which the path is never parallel.</param>
    public static Mesh Wire(IReadOnlyList<Vector3> path, float radius, Vector3 up, int segments = 8)
    {
        var vertices = new List<Vector3>();
        var normals = new List<Vector3>();
        var triangles = new List<int>();
        for (var ring = 0; ring < path.Count; ring++)
        {
            var before = path[Math.Max(ring - 1, 0)];
            var after = path[Math.Min(ring + 1, path.Count - 1)];
            var direction = (after - before).Normalized;
            var side = Vector3.Cross(up, direction).Normalized;
            for (var i = 0; i < segments; i++)
            {
                var (sine, cosine) = MathF.SinCos(MathF.Tau * i / segments);
                normals.Add(side * cosine + Vector3.Cross(direction, side) * sine);
                vertices.Add(path[ring] + normals[^1] * radius);

                // Connect this ring of vertices to the previous one.
                var here = ring * segments + i;
                var next = ring * segments + (i + 1) % segments;
                if (ring > 0) triangles.AddRange(here, here - segments, next, next, here - segments, next - segments);
            }
        }

        return new Mesh("Wire") { Vertices = [.. vertices], Normals = [.. normals], Triangles = [.. triangles] };
    }

    /// <summary>A flat ring, or a part of one, for signs on the floor. If the inner radius is 0, it is a disc.</summary>
    public static Mesh Sector(float innerRadius, float outerRadius, float degrees = 360)
    {
        const int degreesPerStep = 10;
        var steps = (int)MathF.Ceiling(degrees / degreesPerStep);
        var vertices = new List<Vector3>();
        var triangles = new List<int>();
        for (var i = 0; i <= steps; i++)
        {
            var outwards = Quaternion.AngleAxis(degrees * i / steps, Vector3.Up) * Vector3.Forward;
            vertices.AddRange(outwards * innerRadius, outwards * outerRadius);
            if (i == 0) continue;

            // Connect both vertices to the previous pair.
            var first = 2 * i - 2;
            triangles.AddRange(first, first + 1, first + 2, first + 1, first + 3, first + 2);
        }

        return new Mesh("Sector") { Vertices = [.. vertices], Normals = [.. vertices.Select(_ => Vector3.Up)], Triangles = [.. triangles] };
    }
}
