using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>Meshes and textures of skins that aren't plain balls, made for a ball of radius 1.</summary>
internal static class SkinMeshes
{
    private const int Teeth = 18;

    public static Mesh Spikes { get; } = MakeSpikes();

    /// <summary>A saw blade around the x axis. Material 0 is for the metal, and material 1 for the thick painted body.</summary>
    public static Mesh SawBlade { get; } = MakeSawBlade();

    /// <summary>The fur rim of the Christmas hat, a ring around the y axis.</summary>
    public static Mesh Fur { get; } = MeshShapes.Lathe("Fur", [.. Circle(new Vector2(0.27f, 0), 0.075f, 10)], 24);

    /// <summary>Texture of the ring of hot gas around the black hole.</summary>
    public static Texture2D Gas { get; } = PaintGas();

    private static IEnumerable<Vector2> Circle(Vector2 center, float radius, int steps) => Enumerable.Range(0, steps + 1).Select(i =>
    {
        var (sine, cosine) = MathF.SinCos(MathF.Tau * i / steps);
        return center + new Vector2(sine, -cosine) * radius;
    });

    private static Mesh MakeSpikes()
    {
        var spike = MeshShapes.Lathe("Spike", [new(0.2f, 0.7f), new(0.17f, 0.8f), new(0.025f, 1.06f), new(0, 1.07f)], 10);
        var mesh = new MeshJoiner();

        // The spikes point to the faces and the corners of a cube.
        var cornerCoordinate = 1 / MathF.Sqrt(3);
        float[] signed = [-cornerCoordinate, cornerCoordinate];
        Vector3[] directions =
        [
            Vector3.Up, Vector3.Down, Vector3.Left, Vector3.Right, Vector3.Forward, Vector3.Back,
            .. from x in signed from y in signed from z in signed select new Vector3(x, y, z),
        ];
        foreach (var direction in directions) mesh.Add(spike, Vector3.Zero, Quaternion.FromToRotation(Vector3.Up, direction));
        return mesh.Join("Spikes");
    }

    private static Mesh MakeSawBlade()
    {
        var towardsRight = Quaternion.FromToRotation(Vector3.Up, Vector3.Right);
        var towardsLeft = Quaternion.FromToRotation(Vector3.Up, Vector3.Left);
        var mesh = new MeshJoiner().Add(MakeBlade(), Vector3.Zero, towardsRight);

        // The thick body keeps the skin visible from behind, where the blade alone would be a thin line.
        Vector2[] lowerHalf = [new(0.24f, -0.54f), new(0.42f, -0.44f), new(0.56f, -0.28f), new(0.64f, -0.05f)];
        Vector2[] upperHalf = [new(0.64f, 0.05f), new(0.56f, 0.28f), new(0.42f, 0.44f), new(0.24f, 0.54f)];
        mesh.Add(MeshShapes.Lathe("Body", [.. lowerHalf, .. upperHalf], 36), Vector3.Zero, towardsRight, subMesh: 1);

        // Points that are listed twice make a sharp edge.
        Vector2[] cap = [new(0.24f, 0.54f), new(0.24f, 0.54f), new(0.2f, 0.6f), new(0.2f, 0.6f), new(0, 0.6f)];
        mesh.Add(MeshShapes.Lathe("Cap", cap, 20), Vector3.Zero, towardsRight);
        mesh.Add(MeshShapes.Lathe("Cap", cap, 20), Vector3.Zero, towardsLeft);
        return mesh.Join("Saw Blade");
    }

    /// <summary>Makes a flat disc around the y axis with saw teeth, which rise slowly and fall steeply.</summary>
    private static Mesh MakeBlade()
    {
        const float halfThickness = 0.09f;
        var vertices = new List<Vector3>();
        var triangles = new List<int>();
        var rim = new List<Vector3>();
        for (var i = 0; i < Teeth; i++)
        {
            rim.Add(PointOnRim(i, 0.82f));
            rim.Add(PointOnRim(i + 0.8f, 1));
        }

        foreach (var side in new[] { halfThickness, -halfThickness })
        {
            var first = vertices.Count;
            vertices.Add(new Vector3(0, side, 0));
            vertices.AddRange(rim.Select(point => point.SetY(side)));
            for (var i = 0; i < rim.Count; i++)
            {
                var (a, b) = (first + 1 + i, first + 1 + (i + 1) % rim.Count);
                triangles.AddRange(side > 0 ? [first, b, a] : [first, a, b]);
            }
        }

        for (var i = 0; i < rim.Count; i++)
        {
            var here = rim[i];
            var next = rim[(i + 1) % rim.Count];
            var first = vertices.Count;
            vertices.AddRange(
                [here.SetY(-halfThickness), here.SetY(halfThickness), next.SetY(halfThickness), next.SetY(-halfThickness)]);
            triangles.AddRange([first, first + 1, first + 2, first, first + 2, first + 3]);
        }

        var mesh = new Mesh("Blade") { Vertices = [.. vertices], Triangles = [.. triangles] };
        mesh.RecalculateNormals();
        return mesh;

        static Vector3 PointOnRim(float tooth, float radius)
        {
            var (sine, cosine) = MathF.SinCos(MathF.Tau * tooth / Teeth);
            return new Vector3(cosine * radius, 0, sine * radius);
        }
    }

    private static Texture2D PaintGas()
    {
        const int size = 256;
        const float holeRadius = 0.42f, softEdge = 0.04f, glowWidth = 0.45f;
        var texture = new Texture2D(size, size, mipMaps: true) { WrapMode = TextureWrapMode.Clamp };
        for (var y = 0; y < size; y++)
            for (var x = 0; x < size; x++)
            {
                // Coordinates from -1 to 1, with the black hole in the centre.
                var point = new Vector2(x + 0.5f, y + 0.5f) / size * 2 - new Vector2(1, 1);
                var radius = point.Length;
                var angle = MathF.Atan2(point.y, point.x);
                var streaks = 0.72f + 0.16f * MathF.Sin(3 * angle + radius * 14) + 0.12f * MathF.Sin(7 * angle - radius * 31);
                var glow = Math.Clamp((1 - radius) / glowWidth, 0, 1);
                var color = Color.Lerp(Color.Rgb(0xFF5A1F), Color.Rgb(0xFFF3C8), glow * glow);
                var edge = Math.Clamp((radius - holeRadius) / softEdge, 0, 1);
                var alpha = edge * MathF.Min(glow * 1.3f, 1) * streaks;
                texture.SetPixel(x, y, color.WithAlpha(alpha));
            }

        texture.Apply();
        return texture;
    }
}
