using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>Meshes of a pumpkin of radius 1 whose carved face looks along the z axis, and a texture of its pieces.</summary>
internal static class PumpkinMeshes
{
    private const int Ribs = 10;
    private const int Segments = 80, Rings = 24;

    /// <summary>Has three materials: for the skin, the stem, and the dark rims of eyes, nose and mouth.</summary>
    public static Mesh Body { get; } = MakeBody();

    /// <summary>The glowing eyes, nose and mouth. They lie on top of their rims.</summary>
    public static Mesh Face { get; } = MakeFace(height: 0.016f, margin: 0).Join("Face");

    /// <summary>A slice with skin along its round edge and flesh along the straight one.</summary>
    public static Texture2D Piece { get; } = PaintPiece();

    private static Mesh MakeBody()
    {
        var mesh = new MeshJoiner().Add(Skin(), Vector3.Zero, Quaternion.Identity);
        var stem = MeshShapes.Lathe("Stem", [new(0.2f, 0), new(0.12f, 0.1f), new(0.1f, 0.3f), new(0.1f, 0.3f), new(0, 0.32f)], 8);
        mesh.Add(stem, new Vector3(0, 0.74f, 0), Quaternion.Euler(12, 0, 8), subMesh: 1);
        mesh.Add(MakeFace(height: 0.008f, margin: 0.035f).Join("Edges"), Vector3.Zero, Quaternion.Identity, subMesh: 2);
        return mesh.Join("Pumpkin");
    }

    private static Mesh Skin()
    {
        var vertices = new List<Vector3>();
        var triangles = new List<int>();
        for (var ring = 0; ring <= Rings; ring++)
            for (var i = 0; i < Segments; i++)
                vertices.Add(PointOnSkin(MathF.Tau * i / Segments, MathF.PI * (ring / (float)Rings - 0.5f), height: 0));
        for (var ring = 0; ring < Rings; ring++)
            for (var i = 0; i < Segments; i++)
            {
                // The last segment ends at the first vertices, because copies of them would have other normals and show a seam.
                var here = ring * Segments + i;
                var beside = ring * Segments + (i + 1) % Segments;
                triangles.AddRange([here, beside + Segments, here + Segments, here, beside, beside + Segments]);
            }

        var mesh = new Mesh("Skin") { Vertices = [.. vertices], Triangles = [.. triangles] };
        mesh.RecalculateNormals();
        return mesh;
    }

    /// <summary>Returns a point on the ribbed skin of the pumpkin, or slightly above it.</summary>
    /// <param name="longitude">Angle around the pumpkin in radians. 0 is the direction of the z axis.</param>
    /// <param name="latitude">Angle above the equator in radians.</param>
    /// <param name="height">Distance from the skin.</param>
    private static Vector3 PointOnSkin(float longitude, float latitude, float height)
    {
        // 1 on the ribs, and 0 in the grooves between them.
        var rib = MathF.Pow(MathF.Abs(MathF.Cos(longitude * Ribs / 2)), 0.6f);
        var radius = 0.90f + 0.10f * rib + height;

        // The pumpkin is flatter than a ball, most of all at its poles.
        var poleDip = 0.2f * MathF.Pow(MathF.Abs(MathF.Sin(latitude)), 6);
        var y = MathF.Sin(latitude) * (1 - poleDip) * 0.92f;
        var fromAxis = MathF.Cos(latitude);
        return new Vector3(MathF.Sin(longitude) * fromAxis, y, MathF.Cos(longitude) * fromAxis) * radius;
    }

    private static Texture2D PaintPiece()
    {
        const int size = 64;
        const float radius = 0.95f, cut = -0.25f, fleshWidth = 0.4f;
        var texture = new Texture2D(size, size, mipMaps: true) { WrapMode = TextureWrapMode.Clamp };
        for (var y = 0; y < size; y++)
            for (var x = 0; x < size; x++)
            {
                // Coordinates from -1 to 1, with the middle of the disc from which the slice is cut in the centre.
                var point = new Vector2(x + 0.5f, y + 0.5f) / size * 2 - new Vector2(1, 1);
                var color = point.y < cut + fleshWidth ? Color.Rgb(0xFFC862) : Color.Rgb(0xF0801C);
                var distanceFromEdge = MathF.Min(radius - point.Length, point.y - cut);
                texture.SetPixel(x, y, color.WithAlpha(Math.Clamp(distanceFromEdge * size / 2, 0, 1)));
            }

        texture.Apply();
        return texture;
    }

    /// <summary>Makes the eyes, the nose and the mouth, as thin shapes that lie on the skin.</summary>
    /// <param name="height">Distance from the skin.</param>
    /// <param name="margin">Enlarges the shapes. The dark rims are enlarged copies that lie under the glowing face.</param>
    private static MeshJoiner MakeFace(float height, float margin)
    {
        var face = new MeshJoiner();
        foreach (var side in new[] { -1, 1 }) AddShape(x => Eye(x, margin), side * 0.36f, 0.25f + margin);
        AddShape(x => Nose(x, margin), 0, 0.09f + margin);
        AddShape(x => Mouth(x, margin), 0, 0.62f + margin);
        return face;

        void AddShape(Func<float, (float Bottom, float Top)> edges, float middle, float halfWidth) =>
            face.Add(MakeShape(edges, middle, halfWidth, height), Vector3.Zero, Quaternion.Identity);
    }

    private static (float Bottom, float Top) Eye(float x, float margin) => (0.12f - margin, 0.46f + margin - MathF.Abs(x) * 1.25f);

    private static (float Bottom, float Top) Nose(float x, float margin) => (-0.06f - margin, 0.07f + margin - MathF.Abs(x) * 1.3f);

    /// <summary>Returns the lower and upper edge of the mouth at a longitude. It is a grin with two upper teeth and a lower one.</summary>
    private static (float Bottom, float Top) Mouth(float x, float margin)
    {
        const float toothLength = 0.1f;
        var upperTeeth = MathF.Abs(MathF.Abs(x) - 0.22f) < 0.07f ? toothLength : 0;
        var lowerTooth = MathF.Abs(x) < 0.08f ? toothLength : 0;

        // Both lips rise towards the corners of the mouth.
        var rise = x * x * 0.75f;
        var opening = 0.15f * MathF.Sqrt(MathF.Max(0, 1 - x * x / 0.4f));
        var lowerLip = -0.40f + rise - opening;
        var upperLip = -0.34f + rise + opening * 0.3f;
        return (lowerLip + lowerTooth - margin, upperLip - upperTeeth + margin);
    }

    /// <summary>Makes a surface that follows the skin between a bottom and a top edge.</summary>
    /// <param name="edges">Returns both latitudes for a longitude relative to <paramref name="middle"/>, all in radians.</param>
    private static Mesh MakeShape(Func<float, (float Bottom, float Top)> edges, float middle, float halfWidth, float height)
    {
        const int columns = 40, rows = 4;
        var vertices = new List<Vector3>();
        var triangles = new List<int>();
        for (var column = 0; column <= columns; column++)
        {
            var x = (column / (float)columns * 2 - 1) * halfWidth;
            var (bottom, top) = edges(x);
            for (var row = 0; row <= rows; row++)
            {
                var latitude = bottom + (MathF.Max(top, bottom) - bottom) * row / rows;
                vertices.Add(PointOnSkin(middle + x, latitude, height));
            }
        }

        for (var column = 0; column < columns; column++)
            for (var row = 0; row < rows; row++)
            {
                var here = column * (rows + 1) + row;
                var inNextColumn = here + rows + 1;
                triangles.AddRange([here, inNextColumn + 1, here + 1, here, inNextColumn, inNextColumn + 1]);
            }

        var mesh = new Mesh("Shape") { Vertices = [.. vertices], Triangles = [.. triangles] };
        mesh.RecalculateNormals();
        return mesh;
    }
}
