using Rollendra.Engine.Graphics;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>The flat rings, walls of light and arches that mark places on the track.</summary>
internal static class MarkMeshes
{
    private const int Around = 48;
    private const int AroundTube = 12;

    /// <summary>Lies flat round the origin.</summary>
    public static Mesh Ring(float inner, float outer) => Strip("Ring", Around + 1, i =>
    {
        var way = Direction(i, Around);
        return (way * inner, way * outer);
    });

    /// <summary>Lies flat, with round corners. The border runs along the inside of the edge.</summary>
    public static (Mesh Plate, Mesh Border) Plate(float width, float length, float round, float border)
    {
        const int perCorner = 6;
        round = MathF.Min(round, MathF.Min(width, length) / 2);
        var (x, z) = (width / 2 - round, length / 2 - round);
        return (Make("Plate", _ => Vector3.Zero, border), Make("Border", i => Edge(i, border), 0));

        Mesh Make(string name, Func<int, Vector3> inner, float inset) =>
            Strip(name, 4 * (perCorner + 1) + 1, i => (inner(i), Edge(i, inset)));

        Vector3 Edge(int i, float inset)
        {
            var corner = i / (perCorner + 1) % 4;
            var step = i % (perCorner + 1);
            var (sine, cosine) = MathF.SinCos(MathF.PI / 2 * (corner + step / (float)perCorner));
            var middle = new Vector3(corner < 2 ? x : -x, 0, corner is 0 or 3 ? z : -z);
            return middle + new Vector3(sine, 0, cosine) * MathF.Max(round - inset, 0);
        }
    }

    /// <summary>Bent arms that lie flat and run into the middle.</summary>
    public static Mesh Swirl(int arms, float radius) =>
        Procedural.MeshParts.Merge(Enumerable.Range(0, arms).Select(arm => SwirlArm(arm / (float)arms, radius)));

    private static Mesh SwirlArm(float turn, float radius) => Strip("Swirl", 33, i =>
    {
        var t = i / 32f;
        var (sine, cosine) = MathF.SinCos(MathF.Tau * (turn + t * 0.8f));
        var way = new Vector3(sine, 0, cosine) * (radius * (1 - t));
        return (way * (0.62f + 0.3f * t), way);
    });

    /// <summary>Stands on a circle round the origin, to be seen from both sides.</summary>
    public static Mesh Column(float radius, float height) => BothSides(Strip("Column", Around + 1, i =>
    {
        var foot = Direction(i, Around) * radius;
        return (foot, foot + Vector3.Up * height);
    }));

    /// <summary>Stands along the x axis, to be seen from both sides.</summary>
    public static Mesh Wall(float width, float height) => BothSides(Strip("Wall", 2, i =>
    {
        var foot = new Vector3((i - 0.5f) * width, 0, 0);
        return (foot, foot + Vector3.Up * height);
    }));

    /// <summary>A bent tube with a post on each side of the origin, along the x axis.</summary>
    /// <param name="straight">The height at which the posts begin to bend.</param>
    public static Mesh Arch(float halfWidth, float foot, float straight, float height, float thickness)
    {
        const int bends = 16;
        var way = new List<Vector3> { new(-halfWidth, foot, 0) };
        for (var i = 0; i <= bends; i++)
        {
            var angle = MathF.PI * i / bends;
            way.Add(new Vector3(-MathF.Cos(angle) * halfWidth, straight + MathF.Sin(angle) * (height - straight), 0));
        }

        way.Add(new Vector3(halfWidth, foot, 0));
        var arch = ToyShapes.Wire(way, thickness, Vector3.Forward, AroundTube);
        arch.Uv = new Vector2[arch.Vertices.Length];
        return Finish(arch);
    }

    /// <summary>A band between two lines. The texture's lower edge lies along the first line.</summary>
    private static Mesh Strip(string name, int count, Func<int, (Vector3 First, Vector3 Second)> point)
    {
        var vertices = new List<Vector3>();
        var uv = new List<Vector2>();
        var triangles = new List<int>();
        for (var i = 0; i < count; i++)
        {
            var (first, second) = point(i);
            vertices.AddRange([first, second]);
            uv.AddRange([new Vector2(i / (count - 1f), 0), new Vector2(i / (count - 1f), 1)]);
            if (i > 0) triangles.AddRange([2 * i - 2, 2 * i - 1, 2 * i, 2 * i - 1, 2 * i + 1, 2 * i]);
        }

        var mesh = new Mesh(name) { Vertices = [.. vertices], Uv = [.. uv], Triangles = [.. triangles] };
        mesh.RecalculateNormals();
        return Finish(mesh);
    }

    private static Mesh BothSides(Mesh mesh)
    {
        mesh.Triangles = [.. mesh.Triangles, .. mesh.Triangles.Reverse()];
        return mesh;
    }

    private static Mesh Finish(Mesh mesh)
    {
        mesh.RecalculateBounds();
        return mesh;
    }

    private static Vector3 Direction(int step, int steps)
    {
        var angle = MathF.Tau * step / steps;
        return new Vector3(MathF.Sin(angle), 0, MathF.Cos(angle));
    }
}
