using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>A pumpkin of radius 1 with a carved face that looks along the z axis.</summary>
internal static class PumpkinMeshes
{
    private const int Ribs = 10;
    private const int Around = 80, Rings = 24;

    /// <summary>Skin, stem, and the cut edges of the face.</summary>
    public static Mesh Body { get; } = MakeBody();

    /// <summary>What shines out of eyes, nose and mouth.</summary>
    public static Mesh Face { get; } = Carve(0.016f, 0).Join("Face");

    private static Mesh MakeBody()
    {
        var mesh = new MeshJoiner().Add(Skin(), Vector3.Zero, Quaternion.Identity);
        var stem = MeshShapes.Lathe("Stem", [new(0.2f, 0), new(0.12f, 0.1f), new(0.1f, 0.3f), new(0.1f, 0.3f), new(0, 0.32f)], 8);
        mesh.Add(stem, new Vector3(0, 0.74f, 0), Quaternion.Euler(12, 0, 8), part: 1);
        mesh.Add(Carve(0.008f, 0.035f).Join("Edges"), Vector3.Zero, Quaternion.Identity, part: 2);
        return mesh.Join("Pumpkin");
    }

    private static Mesh Skin()
    {
        var vertices = new List<Vector3>();
        var triangles = new List<int>();
        for (var ring = 0; ring <= Rings; ring++)
            for (var i = 0; i <= Around; i++)
                vertices.Add(Surface(MathF.Tau * i / Around, MathF.PI * (ring / (float)Rings - 0.5f), 0));
        for (var ring = 0; ring < Rings; ring++)
            for (var i = 0; i < Around; i++)
            {
                var (a, b) = (ring * (Around + 1) + i, (ring + 1) * (Around + 1) + i);
                triangles.AddRange([a, b + 1, b, a, a + 1, b + 1]);
            }

        var mesh = new Mesh("Skin") { Vertices = [.. vertices], Triangles = [.. triangles] };
        mesh.RecalculateNormals();
        return mesh;
    }

    /// <param name="turn">An angle around the pumpkin in radians; 0 lies on the z axis.</param>
    private static Vector3 Surface(float turn, float height, float above)
    {
        var groove = MathF.Pow(MathF.Abs(MathF.Cos(turn * Ribs / 2)), 0.6f);
        var radius = 0.90f + 0.10f * groove + above;
        var dip = 0.2f * MathF.Pow(MathF.Abs(MathF.Sin(height)), 6);
        var ring = MathF.Cos(height);
        return new Vector3(MathF.Sin(turn) * ring, MathF.Sin(height) * (1 - dip) * 0.92f, MathF.Cos(turn) * ring) * radius;
    }

    /// <param name="grown">How far the holes are enlarged. The cut edges are larger than the light, so that they show around it.</param>
    private static MeshJoiner Carve(float above, float grown)
    {
        var face = new MeshJoiner();
        foreach (var side in new[] { -1, 1 })
            Carve(Cut(x => (0.12f - grown, 0.46f + grown - MathF.Abs(x) * 1.25f), side * 0.36f, 0.25f + grown, above));
        Carve(Cut(x => (-0.06f - grown, 0.07f + grown - MathF.Abs(x) * 1.3f), 0, 0.09f + grown, above));
        Carve(Cut(x => Mouth(x, grown), 0, 0.62f + grown, above));
        return face;

        void Carve(Mesh cut) => face.Add(cut, Vector3.Zero, Quaternion.Identity);
    }

    /// <summary>A grin with three teeth.</summary>
    private static (float Low, float High) Mouth(float x, float grown)
    {
        var bow = x * x * 0.75f;
        var upper = MathF.Abs(MathF.Abs(x) - 0.22f) < 0.07f ? 0.1f : 0;
        var lower = MathF.Abs(x) < 0.08f ? 0.1f : 0;
        var open = 0.15f * MathF.Sqrt(MathF.Max(0, 1 - x * x / 0.4f));
        return (-0.40f + bow - open + lower - grown, -0.34f + bow + open * 0.3f - upper + grown);
    }

    /// <summary>Fills the space between two lines with a surface that lies on the pumpkin.</summary>
    private static Mesh Cut(Func<float, (float Low, float High)> lines, float middle, float halfWidth, float above)
    {
        const int columns = 40, rows = 4;
        var vertices = new List<Vector3>();
        var triangles = new List<int>();
        for (var column = 0; column <= columns; column++)
        {
            var x = (column / (float)columns * 2 - 1) * halfWidth;
            var (low, high) = lines(x);
            for (var row = 0; row <= rows; row++) vertices.Add(Surface(middle + x, low + (MathF.Max(high, low) - low) * row / rows, above));
        }

        for (var column = 0; column < columns; column++)
            for (var row = 0; row < rows; row++)
            {
                var a = column * (rows + 1) + row;
                var b = (column + 1) * (rows + 1) + row;
                triangles.AddRange([a, b + 1, a + 1, a, b, b + 1]);
            }

        var mesh = new Mesh("Cut") { Vertices = [.. vertices], Triangles = [.. triangles] };
        mesh.RecalculateNormals();
        return mesh;
    }
}
