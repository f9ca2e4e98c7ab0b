using Rollendra.Engine.Graphics;
using Rollendra.Game.Procedural;

namespace Rollendra.Game.Templates;

/// <summary>Meshes of the parts of a fan that blows along its x axis.</summary>
internal static class FanMeshes
{
    private const int Segments = 40;
    private const float InnerRadius = 1;
    private const float OuterRadius = 1.16f;
    private const float BackX = -0.15f;

    /// <summary>The rods and the post are so far behind the origin that a floor hides them if the fan lies in it.</summary>
    private const float RodX = -0.11f;

    /// <summary>The ring around the blades.</summary>
    public static Mesh Housing { get; } = LatheAboutX(
        "Housing", new(OuterRadius, BackX), new(OuterRadius, 0.14f), new(1.13f, 0.2f), new(1.08f, 0.22f), new(1.03f, 0.2f),
        new(InnerRadius, 0.14f), new(InnerRadius, BackX), new(InnerRadius, BackX), new(OuterRadius, BackX));

    /// <summary>The motor behind the blades, the three rods that hold it, and the post that the fan stands on.</summary>
    public static Mesh Frame { get; } = MakeFrame();

    public static Mesh Hub { get; } = LatheAboutX(
        "Hub", new(0.22f, 0), new(0.22f, 0.16f), new(0.17f, 0.25f), new(0.09f, 0.3f), new(0, 0.31f));

    /// <summary>One blade, which points up (+y) from the fan's axis.</summary>
    public static Mesh Blade { get; } = MakeBlade();

    private static Mesh MakeFrame()
    {
        var motor = LatheAboutX(
            "Motor", new(0, BackX - 0.07f), new(0.12f, BackX - 0.06f), new(0.2f, BackX), new(0.2f, -0.02f), new(0, -0.02f));
        var rods = Enumerable.Range(0, 3).Select(i => MakeRod(from: 0.15f, to: InnerRadius + 0.05f, radius: 0.04f, degrees: i * 120));
        var post = MakeRod(from: OuterRadius, to: 2.2f, radius: 0.09f, degrees: 180);
        return MeshParts.Merge([motor, .. rods, post]);
    }

    /// <summary>Makes a rod behind the blades that points away from the fan's axis.</summary>
    /// <param name="from">Distance of the rod's inner end from the axis.</param>
    /// <param name="to">Distance of its outer end.</param>
    /// <param name="degrees">Angle about the axis. 0 points up.</param>
    private static Mesh MakeRod(float from, float to, float radius, float degrees)
    {
        var rod = MeshShapes.Lathe(
            "Rod", [new(0, from), new(radius, from), new(radius, from), new(radius, to), new(radius, to), new(0, to)], 10);
        var rotation = Quaternion.AngleAxis(degrees, Vector3.Right);
        rod.Vertices = Array.ConvertAll(rod.Vertices, point => rotation * point + new Vector3(RodX, 0, 0));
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
            // From the hub (0) to the tip (1), the blade gets wider and flatter. The tip is rounded.
            var t = i / (float)steps;
            var rounding = MathF.Sqrt(MathF.Max(0.05f, 1 - MathF.Pow(t, 6)));
            var halfWidth = (0.13f + 0.2f * t) * rounding;
            var pitchDegrees = 50 - 32 * t;
            var (sine, cosine) = MathF.SinCos(pitchDegrees * MathF.PI / 180);
            var toEdge = new Vector3(sine, 0, cosine) * halfWidth;
            var middle = new Vector3(0, 0.18f + 0.76f * t, 0);
            vertices.AddRange([middle - toEdge, middle + toEdge]);
            if (i == 0) continue;

            // Connect both vertices to the previous pair.
            var first = 2 * i - 2;
            triangles.AddRange([first, first + 1, first + 2, first + 1, first + 3, first + 2]);
        }

        // The back has its own vertices, because its normals are opposite to those of the front.
        var count = vertices.Count;
        var back = triangles.AsEnumerable().Reverse().Select(corner => corner + count).ToList();
        var mesh = new Mesh("Blade")
        {
            Vertices = [.. vertices, .. vertices],

            // The blade has no texture mapping: all vertices use the same point of the texture.
            Uv = new Vector2[count * 2],
            Triangles = [.. triangles, .. back],
        };
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;
    }

    /// <summary>Rotates a profile about the x axis. Its points are (radius, x).</summary>
    private static Mesh LatheAboutX(string name, params Vector2[] profile)
    {
        var mesh = MeshShapes.Lathe(name, profile, Segments);
        mesh.Vertices = Array.ConvertAll(mesh.Vertices, FromYToX);
        mesh.Normals = Array.ConvertAll(mesh.Normals, FromYToX);
        mesh.RecalculateBounds();
        return mesh;
    }

    /// <summary>Rotates the y axis onto the x axis.</summary>
    private static Vector3 FromYToX(Vector3 point) => new(point.y, -point.x, point.z);
}
