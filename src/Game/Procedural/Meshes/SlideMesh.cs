using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>The surface that marbles slide on and the body below it, row by row along the slide.</summary>
/// <param name="place">Returns a point of the surface, given its row (which may be a fraction) and its column.</param>
internal sealed class SlideMesh(int rows, int columns, Func<float, int, Vector3> place)
{
    private const float ShortWay = 0.1f;

    public Vector3 First(int row) => place(row, 0);
    public Vector3 Last(int row) => place(row, columns - 1);

    public Mesh Surface(Vector2 uvScale)
    {
        var vertices = new List<Vector3>();
        var uv = new List<Vector2>();
        var triangles = new List<int>();
        for (var i = 0; i < rows; i++)
        {
            for (var k = 0; k < columns; k++)
            {
                vertices.Add(place(i, k));
                uv.Add(new Vector2(i * uvScale.x, k * uvScale.y) * 0.25f);
                if (i == rows - 1 || k == columns - 1) continue;
                var (a, b) = (i * columns + k, (i + 1) * columns + k);
                triangles.AddRange(a + 1, a, b, a + 1, b, b + 1);
            }
        }

        var mesh = new Mesh { Vertices = [.. vertices], Uv = [.. uv], Triangles = [.. triangles] };
        mesh.RecalculateNormals();
        for (var k = 0; k < columns; k++)
        {
            mesh.SquareNormals([k], WayAt(0, 1, k));
            mesh.SquareNormals([(rows - 1) * columns + k], WayAt(rows - 1, -1, k));
        }

        return mesh;
    }

    /// <summary>Makes the wall along one side of the slide, between two lines of points.</summary>
    public Mesh Side(Func<int, Vector3> first, Func<int, Vector3> second, int column)
    {
        var mesh = Below(first, second);
        mesh.SquareNormals([0, 1], WayAt(0, 1, column));
        mesh.SquareNormals([2 * rows - 2, 2 * rows - 1], WayAt(rows - 1, -1, column));
        return mesh;
    }

    public Mesh Below(Func<int, Vector3> first, Func<int, Vector3> second) =>
        Strip.Between([.. Enumerable.Range(0, rows).Select(first)], [.. Enumerable.Range(0, rows).Select(second)]);

    /// <summary>The direction of the surface at an end of the slide. A second point farther in corrects for the bend.</summary>
    private Vector3 WayAt(int row, int into, int column) =>
        4 * place(row + into * ShortWay, column) - 3 * place(row, column) - place(row + 2 * into * ShortWay, column);
}
