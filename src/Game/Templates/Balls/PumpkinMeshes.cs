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
    public static Mesh Face { get; } = Carve(above: 0.016f, grown: 0).Join("Face");

    private static Mesh MakeBody()
    {
        var mesh = new MeshJoiner().Add(Skin(), Vector3.Zero, Quaternion.Identity);
        var stem = MeshShapes.Lathe("Stem", [new(0.2f, 0), new(0.12f, 0.1f), new(0.1f, 0.3f), new(0.1f, 0.3f), new(0, 0.32f)], 8);
        mesh.Add(stem, new Vector3(0, 0.74f, 0), Quaternion.Euler(12, 0, 8), subMesh: 1);
        mesh.Add(Carve(above: 0.008f, grown: 0.035f).Join("Edges"), Vector3.Zero, Quaternion.Identity, subMesh: 2);
        return mesh.Join("Pumpkin");
    }

    private static Mesh Skin()
    {
        var vertices = new List<Vector3>();
        var triangles = new List<int>();
        for (var ring = 0; ring <= Rings; ring++)
            for (var i = 0; i <= Around; i++)
                vertices.Add(PointOnSkin(MathF.Tau * i / Around, MathF.PI * (ring / (float)Rings - 0.5f), above: 0));
        for (var ring = 0; ring < Rings; ring++)
            for (var i = 0; i < Around; i++)
            {
                var here = ring * (Around + 1) + i;
                var onNextRing = here + Around + 1;
                triangles.AddRange([here, onNextRing + 1, onNextRing, here, here + 1, onNextRing + 1]);
            }

        var mesh = new Mesh("Skin") { Vertices = [.. vertices], Triangles = [.. triangles] };
        mesh.RecalculateNormals();
        return mesh;
    }

    /// <summary>A point on the ribbed skin of the pumpkin, or a little above it.</summary>
    /// <param name="longitude">An angle around the pumpkin in radians; 0 lies on the z axis.</param>
    /// <param name="latitude">An angle above its equator in radians.</param>
    /// <param name="above">The distance from the skin.</param>
    private static Vector3 PointOnSkin(float longitude, float latitude, float above)
    {
        // 1 on the ribs, and 0 in the grooves between them.
        var rib = MathF.Pow(MathF.Abs(MathF.Cos(longitude * Ribs / 2)), 0.6f);
        var radius = 0.90f + 0.10f * rib + above;

        // The pumpkin is flatter than a ball, most of all at its poles.
        var poleDip = 0.2f * MathF.Pow(MathF.Abs(MathF.Sin(latitude)), 6);
        var height = MathF.Sin(latitude) * (1 - poleDip) * 0.92f;
        var fromAxis = MathF.Cos(latitude);
        return new Vector3(MathF.Sin(longitude) * fromAxis, height, MathF.Cos(longitude) * fromAxis) * radius;
    }

    /// <summary>Makes the holes of the face: two eyes, the nose and the mouth.</summary>
    /// <param name="above">The distance from the skin.</param>
    /// <param name="grown">How far the holes are enlarged. The cut edges are larger than the light, so that they show around it.</param>
    private static MeshJoiner Carve(float above, float grown)
    {
        var face = new MeshJoiner();
        foreach (var side in new[] { -1, 1 }) AddHole(x => Eye(x, grown), side * 0.36f, 0.25f + grown);
        AddHole(x => Nose(x, grown), 0, 0.09f + grown);
        AddHole(x => Mouth(x, grown), 0, 0.62f + grown);
        return face;

        void AddHole(Func<float, (float Low, float High)> lines, float middle, float halfWidth) =>
            face.Add(MakeHole(lines, middle, halfWidth, above), Vector3.Zero, Quaternion.Identity);
    }

    private static (float Low, float High) Eye(float x, float grown) => (0.12f - grown, 0.46f + grown - MathF.Abs(x) * 1.25f);

    private static (float Low, float High) Nose(float x, float grown) => (-0.06f - grown, 0.07f + grown - MathF.Abs(x) * 1.3f);

    /// <summary>A grin with three teeth.</summary>
    private static (float Low, float High) Mouth(float x, float grown)
    {
        const float toothLength = 0.1f;
        var grin = x * x * 0.75f;
        var upperTeeth = MathF.Abs(MathF.Abs(x) - 0.22f) < 0.07f ? toothLength : 0;
        var lowerTooth = MathF.Abs(x) < 0.08f ? toothLength : 0;
        var opening = 0.15f * MathF.Sqrt(MathF.Max(0, 1 - x * x / 0.4f));
        return (-0.40f + grin - opening + lowerTooth - grown, -0.34f + grin + opening * 0.3f - upperTeeth + grown);
    }

    /// <summary>Fills the space between two lines with a surface that follows the skin.</summary>
    /// <param name="lines">Returns the latitudes of both lines, given the longitude from the hole's middle. All are in radians.</param>
    /// <param name="above">The distance from the skin.</param>
    private static Mesh MakeHole(Func<float, (float Low, float High)> lines, float middle, float halfWidth, float above)
    {
        const int columns = 40, rows = 4;
        var vertices = new List<Vector3>();
        var triangles = new List<int>();
        for (var column = 0; column <= columns; column++)
        {
            var x = (column / (float)columns * 2 - 1) * halfWidth;
            var (low, high) = lines(x);
            for (var row = 0; row <= rows; row++)
            {
                var latitude = low + (MathF.Max(high, low) - low) * row / rows;
                vertices.Add(PointOnSkin(middle + x, latitude, above));
            }
        }

        for (var column = 0; column < columns; column++)
            for (var row = 0; row < rows; row++)
            {
                var here = column * (rows + 1) + row;
                var inNextColumn = here + rows + 1;
                triangles.AddRange([here, inNextColumn + 1, here + 1, here, inNextColumn, inNextColumn + 1]);
            }

        var mesh = new Mesh("Cut") { Vertices = [.. vertices], Triangles = [.. triangles] };
        mesh.RecalculateNormals();
        return mesh;
    }
}
