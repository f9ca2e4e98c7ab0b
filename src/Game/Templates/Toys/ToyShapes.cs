using Rollendra.Engine.Graphics;
using Rollendra.Game.Procedural;

namespace Rollendra.Game.Templates;

/// <summary>The shapes that toys are made of. Their edges are rounded like the track's, to catch a line of light.</summary>
internal static class ToyShapes
{
    /// <summary>One unit across, for small things: eyes, rivets, knuckles.</summary>
    public static Mesh Bead { get; } = Ball(0.5f, around: 12);

    public static Mesh Ball(float radius, int around = 24) => Turned(around, Arc(Vector2.Zero, radius, -90, 90, around / 2));

    /// <summary>A round shape about the y axis. The profile holds points (radius, height) from the bottom up.</summary>
    public static Mesh Turned(int around, params Vector2[] profile) => MeshShapes.Lathe("Turned", profile, around);

    /// <summary>An arc for a profile. Its angles are in degrees: 0 points outwards, 90 up.</summary>
    public static Vector2[] Arc(Vector2 middle, float radius, float from, float to, int steps) =>
    [
        .. Enumerable.Range(0, steps + 1).Select(i => float.DegreesToRadians(float.Lerp(from, to, i / (float)steps)))
            .Select(angle => middle + new Vector2(MathF.Cos(angle), MathF.Sin(angle)) * radius),
    ];

    /// <summary>A cylinder round the origin, along y.</summary>
    public static Mesh Puck(float radius, float height, float round = 0.05f, int around = 20)
    {
        var corner = new Vector2(radius - round, height / 2 - round);
        return Turned(
            around,
            [
                new(0, -height / 2), .. Arc(corner with { y = -corner.y }, round, -90, 0, 2),
                .. Arc(corner, round, 0, 90, 2), new(0, height / 2),
            ]);
    }

    /// <summary>Lies flat round the origin.</summary>
    public static Mesh Hoop(float radius, float thickness, int around = 24) =>
        Turned(around, Arc(new Vector2(radius, 0), thickness, -180, 180, 8));

    /// <summary>Stands on the origin, with a blunt tip.</summary>
    public static Mesh Spike(float radius, float height) =>
        Turned(8, new(radius, 0), new(radius * 0.18f, height * 0.92f), new(0, height));

    /// <summary>Centred on the origin.</summary>
    public static Mesh Box(float width, float height, float depth, float round = 0.07f)
    {
        const int perSide = 6;
        var inner = new Vector3(width, height, depth) / 2 - Vector3.One * round;
        var vertices = new List<Vector3>();
        var normals = new List<Vector3>();
        var triangles = new List<int>();
        ReadOnlySpan<float> lean = [-1, -0.45f, 0, 0, 0.45f, 1];
        for (var face = 0; face < 6; face++)
        {
            Vector3 normal = default, right = default;
            normal[face / 2] = face % 2 * 2 - 1;
            right[(face / 2 + 1) % 3] = 1;
            var up = Vector3.Cross(normal, right);
            for (var i = 0; i < perSide * perSide; i++)
            {
                var (row, column) = Math.DivRem(i, perSide);
                var corner = normal + right * (column < perSide / 2 ? -1 : 1) + up * (row < perSide / 2 ? -1 : 1);
                normals.Add((normal + right * lean[column] + up * lean[row]).Normalized);
                vertices.Add(Vector3.Scale(corner, inner) + normals[^1] * round);
                var last = vertices.Count - 1;
                if (row > 0 && column > 0) triangles.AddRange(last - perSide - 1, last - perSide, last, last - perSide - 1, last, last - 1);
            }
        }

        return new Mesh("Box") { Vertices = [.. vertices], Normals = [.. normals], Triangles = [.. triangles] };
    }

    /// <summary>A flat blade in the plane of z and y, sharpened all round.</summary>
    /// <param name="edge">Points as (z, y), counterclockwise.</param>
    /// <param name="face">As many points inside the edge. Between them, the blade has its full thickness.</param>
    public static Mesh Blade(Vector2[] edge, Vector2[] face, float thickness)
    {
        var corners = new List<Vector3>();
        var (filled, triangles) = Triangulator.Fill(face, clockWise: false);
        foreach (var side in (float[])[-thickness / 2, thickness / 2])
        {
            var flank = triangles.Select(corner => At(filled[corner], side)).ToList();
            for (var i = 0; i < edge.Length; i++)
            {
                var next = (i + 1) % edge.Length;
                flank.AddRange(At(edge[i], 0), At(edge[next], 0), At(face[next], side));
                flank.AddRange(At(edge[i], 0), At(face[next], side), At(face[i], side));
            }

            if (side > 0) flank.Reverse();
            corners.AddRange(flank);
        }

        var mesh = new Mesh("Blade") { Vertices = [.. corners], Triangles = [.. Enumerable.Range(0, corners.Count)] };
        mesh.RecalculateNormals();
        return mesh;

        static Vector3 At(Vector2 point, float x) => new(x, point.y, point.x);
    }

    /// <summary>A round wire with open ends. It must never run parallel to <paramref name="across"/>.</summary>
    public static Mesh Wire(IReadOnlyList<Vector3> way, float radius, Vector3 across, int around = 8)
    {
        var vertices = new List<Vector3>();
        var normals = new List<Vector3>();
        var triangles = new List<int>();
        for (var i = 0; i < way.Count; i++)
        {
            var ahead = (way[Math.Min(i + 1, way.Count - 1)] - way[Math.Max(i - 1, 0)]).Normalized;
            var side = Vector3.Cross(across, ahead).Normalized;
            for (var k = 0; k < around; k++)
            {
                var (sine, cosine) = MathF.SinCos(MathF.Tau * k / around);
                normals.Add(side * cosine + Vector3.Cross(ahead, side) * sine);
                vertices.Add(way[i] + normals[^1] * radius);
                var (a, b) = (i * around + k, i * around + (k + 1) % around);
                if (i > 0) triangles.AddRange(a, a - around, b, b, a - around, b - around);
            }
        }

        return new Mesh("Wire") { Vertices = [.. vertices], Normals = [.. normals], Triangles = [.. triangles] };
    }

    /// <summary>A flat piece of a ring that faces up, for signs on the floor.</summary>
    public static Mesh Sector(float inner, float outer, float degrees = 360)
    {
        var steps = (int)MathF.Ceiling(degrees / 10);
        var vertices = new List<Vector3>();
        var triangles = new List<int>();
        for (var i = 0; i <= steps; i++)
        {
            var way = Quaternion.AngleAxis(degrees * i / steps, Vector3.Up) * Vector3.Forward;
            vertices.AddRange(way * inner, way * outer);
            if (i > 0) triangles.AddRange(2 * i - 2, 2 * i - 1, 2 * i, 2 * i - 1, 2 * i + 1, 2 * i);
        }

        return new Mesh("Sector") { Vertices = [.. vertices], Normals = [.. vertices.Select(_ => Vector3.Up)], Triangles = [.. triangles] };
    }
}
