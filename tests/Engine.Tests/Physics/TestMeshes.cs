using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Tests.Physics;

internal static class TestMeshes
{
    /// <summary>
    /// A surface over a grid with cells of the given size. A function gives its heights. The cells are split along alternating diagonals.
    /// </summary>
    public static Mesh Grid(float fromX, float toX, float fromZ, float toZ, float cell, Func<float, float, float>? height = null)
    {
        var columns = (int)MathF.Round((toX - fromX) / cell);
        var rows = (int)MathF.Round((toZ - fromZ) / cell);
        var vertices = new Vector3[(columns + 1) * (rows + 1)];
        var triangles = new List<int>(columns * rows * 6);
        for (var column = 0; column <= columns; column++)
        {
            for (var row = 0; row <= rows; row++)
            {
                var (x, z) = (fromX + column * cell, fromZ + row * cell);
                vertices[column * (rows + 1) + row] = new Vector3(x, height?.Invoke(x, z) ?? 0, z);
                if (column == columns || row == rows) continue;

                var a = column * (rows + 1) + row;
                var b = a + 1;
                var c = a + rows + 2;
                var d = a + rows + 1;
                triangles.AddRange((column + row) % 2 == 0 ? [a, b, c, a, c, d] : [a, b, d, b, c, d]);
            }
        }

        return new Mesh("Grid") { Vertices = vertices, Triangles = [.. triangles] };
    }

    /// <summary>A tube along x whose lowest line is at height 0. Balls hit its inside, or its outside if it's a bar.</summary>
    public static Mesh Tube(float length, float radius, int sides, bool isBar = false)
    {
        var vertices = new List<Vector3>();
        var triangles = new List<int>();
        for (var x = 0; x <= length; x++)
        {
            for (var side = 0; side < sides; side++)
            {
                var (sine, cosine) = MathF.SinCos(side * MathF.Tau / sides);
                vertices.Add(new Vector3(x, radius - cosine * radius, sine * radius));
                if (x == (int)length) continue;

                var (a, b) = (x * sides + side, x * sides + (side + 1) % sides);
                var (c, d) = (b + sides, a + sides);
                triangles.AddRange(isBar ? [a, c, b, a, d, c] : [a, b, c, a, c, d]);
            }
        }

        return new Mesh("Tube") { Vertices = [.. vertices], Triangles = [.. triangles] };
    }
}
