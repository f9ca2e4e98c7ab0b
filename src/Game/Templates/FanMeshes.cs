using Rollendra.Engine.Graphics;
using Rollendra.Game.Procedural;

namespace Rollendra.Game.Templates;

/// <summary>The parts of a fan that blows along x.</summary>
internal static class FanMeshes
{
    private const int Around = 40;
    private const float Inner = 1;
    private const float Outer = 1.16f;
    private const float Depth = -0.15f;

    /// <summary>A round frame with a rolled lip.</summary>
    public static Mesh Housing { get; } = LatheAboutX(
        "Housing", new(Outer, Depth), new(Outer, 0.14f), new(1.13f, 0.2f), new(1.08f, 0.22f), new(1.03f, 0.2f), new(Inner, 0.14f),
        new(Inner, Depth), new(Inner, Depth), new(Outer, Depth));

    /// <summary>The motor behind the blades, three arms that hold it, and a post to stand on.</summary>
    public static Mesh Frame { get; } = MakeFrame();

    public static Mesh Hub { get; } = LatheAboutX(
        "Hub", new(0.22f, 0), new(0.22f, 0.16f), new(0.17f, 0.25f), new(0.09f, 0.3f), new(0, 0.31f));

    /// <summary>Stands up from the axis, broad and flat at its end, narrow and steep at its foot.</summary>
    public static Mesh Blade { get; } = MakeBlade();

    private static Mesh MakeFrame()
    {
        var motor = LatheAboutX(
            "Motor", new(0, Depth - 0.07f), new(0.12f, Depth - 0.06f), new(0.2f, Depth), new(0.2f, -0.02f), new(0, -0.02f));
        var arms = Enumerable.Range(0, 3).Select(i => MakeRod(from: 0.15f, to: Inner + 0.05f, radius: 0.04f, degrees: i * 120));
        var post = MakeRod(from: Outer, to: 2.2f, radius: 0.1f, degrees: 180);
        return MeshParts.Merge([motor, .. arms, post]);
    }

    /// <summary>Runs outwards behind the blades.</summary>
    /// <param name="degrees">The angle about the fan's axis; 0 points up.</param>
    private static Mesh MakeRod(float from, float to, float radius, float degrees)
    {
        var rod = MeshShapes.Lathe("Rod", [new(radius, from), new(radius, to), new(radius, to), new(0, to)], 10);
        var rotation = Quaternion.AngleAxis(degrees, Vector3.Right);
        rod.Vertices = Array.ConvertAll(rod.Vertices, point => rotation * point + new Vector3(Depth / 2, 0, 0));
        rod.Normals = Array.ConvertAll(rod.Normals, normal => rotation * normal);
        return rod;
    }

    private static Mesh MakeBlade()
    {
        const int steps = 8;
        var vertices = new List<Vector3>();
        var triangles = new List<int>();
        for (var i = 0; i <= steps; i++)
        {
            // From 0 at the foot to 1 at the end, where the blade is rounded off.
            var t = i / (float)steps;
            var halfWidth = (0.13f + 0.2f * t) * MathF.Sqrt(MathF.Max(0.05f, 1 - MathF.Pow(t, 6)));
            var pitchDegrees = 50 - 32 * t;
            var (sine, cosine) = MathF.SinCos(pitchDegrees * MathF.PI / 180);
            var toEdge = new Vector3(sine, 0, cosine) * halfWidth;
            var middle = new Vector3(0, 0.18f + 0.76f * t, 0);
            vertices.AddRange([middle - toEdge, middle + toEdge]);
            if (i > 0) triangles.AddRange([2 * i - 2, 2 * i - 1, 2 * i, 2 * i - 1, 2 * i + 1, 2 * i]);
        }

        // Each side gets vertices of its own, because their normals differ.
        var count = vertices.Count;
        var back = triangles.AsEnumerable().Reverse().Select(corner => corner + count).ToList();
        var mesh = new Mesh("Blade")
        {
            Vertices = [.. vertices, .. vertices],
            Uv = new Vector2[count * 2],
            Triangles = [.. triangles, .. back],
        };
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;
    }

    /// <summary>A round shape about the x axis. The profile holds points (radius, x).</summary>
    private static Mesh LatheAboutX(string name, params Vector2[] profile)
    {
        var mesh = MeshShapes.Lathe(name, profile, Around);
        mesh.Vertices = Array.ConvertAll(mesh.Vertices, LayDown);
        mesh.Normals = Array.ConvertAll(mesh.Normals, LayDown);
        mesh.RecalculateBounds();
        return mesh;
    }

    /// <summary>Rotates the y axis onto the x axis.</summary>
    private static Vector3 LayDown(Vector3 point) => new(point.y, -point.x, point.z);
}
