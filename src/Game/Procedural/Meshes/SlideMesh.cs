using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>The surface that marbles slide on and the body below it, row by row along the slide.</summary>
/// <param name="getPoint">Returns a point of the surface, given its row (which may be a fraction) and its column.</param>
internal sealed class SlideMesh(int rows, int columns, Func<float, int, Vector3> getPoint)
{
    /// <summary>In rows: the distance over which the slide's direction is measured.</summary>
    private const float MeasuredDistance = 0.1f;

    /// <summary>The point at one edge of the slide.</summary>
    public Vector3 First(int row) => getPoint(row, 0);

    /// <summary>The point at the other edge.</summary>
    public Vector3 Last(int row) => getPoint(row, columns - 1);

    /// <summary>Makes the surface on which the marbles roll.</summary>
    public Mesh MakeSurface(Vector2 uvScale)
    {
        var vertices = new List<Vector3>();
        var uv = new List<Vector2>();
        var triangles = new List<int>();
        for (var row = 0; row < rows; row++)
        {
            for (var column = 0; column < columns; column++)
            {
                vertices.Add(getPoint(row, column));
                uv.Add(new Vector2(row * uvScale.x, column * uvScale.y) * CurveMeshBuilder.UvStep);
                if (row == rows - 1 || column == columns - 1) continue;

                var here = row * columns + column;
                var nextRow = here + columns;
                triangles.AddRange(here + 1, here, nextRow, here + 1, nextRow, nextRow + 1);
            }
        }

        var mesh = new Mesh { Vertices = [.. vertices], Uv = [.. uv], Triangles = [.. triangles] };
        mesh.RecalculateNormals();
        for (var column = 0; column < columns; column++)
        {
            mesh.MakeNormalsPerpendicular([column], DirectionAtStart(column));
            mesh.MakeNormalsPerpendicular([(rows - 1) * columns + column], DirectionAtEnd(column));
        }

        return mesh;
    }

    /// <summary>Makes the wall along one side of the slide, between two lines of points.</summary>
    /// <param name="first">Returns the line's point in a row of the slide.</param>
    /// <param name="column">The column of the surface that the wall adjoins.</param>
    public Mesh MakeWall(Func<int, Vector3> first, Func<int, Vector3> second, int column)
    {
        var wall = MakeStrip(first, second);
        wall.MakeNormalsPerpendicular([0, 1], DirectionAtStart(column));
        wall.MakeNormalsPerpendicular([2 * rows - 2, 2 * rows - 1], DirectionAtEnd(column));
        return wall;
    }

    /// <summary>Makes a strip along the slide, between two lines of points.</summary>
    /// <param name="first">Returns the line's point in a row of the slide.</param>
    public Mesh MakeStrip(Func<int, Vector3> first, Func<int, Vector3> second) =>
        Strip.Between([.. Enumerable.Range(0, rows).Select(first)], [.. Enumerable.Range(0, rows).Select(second)]);

    private Vector3 DirectionAtStart(int column) => MeasureDirection(0, MeasuredDistance, column);

    /// <summary>Points back into the slide.</summary>
    private Vector3 DirectionAtEnd(int column) => MeasureDirection(rows - 1, -MeasuredDistance, column);

    /// <summary>A finite difference of three points, of which the third corrects for the bend.</summary>
    /// <param name="distance">In rows, to the next point.</param>
    private Vector3 MeasureDirection(int row, float distance, int column) =>
        4 * getPoint(row + distance, column) - 3 * getPoint(row, column) - getPoint(row + 2 * distance, column);
}
