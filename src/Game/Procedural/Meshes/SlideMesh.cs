using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>Builds the parts of a slide: the surface that marbles roll on, and the walls and strips of the body below it.</summary>
/// <param name="getPoint">Returns a point of the surface, given its row (which may be a fraction) and its column.</param>
internal sealed class SlideMesh(int rows, int columns, Func<float, int, Vector3> getPoint)
{
    /// <summary>The distance over which the slide's direction is measured, in rows.</summary>
    private const float MeasuredDistance = 0.1f;

    /// <summary>Returns the surface's point at one edge of the slide, in column 0.</summary>
    public Vector3 FirstEdge(int row) => getPoint(row, 0);

    /// <summary>Returns the surface's point at the other edge, in the last column.</summary>
    public Vector3 LastEdge(int row) => getPoint(row, columns - 1);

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

        // The normals at both ends have to match those of the next pieces of track.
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

    /// <summary>Returns the direction of the slide at a row, as a second-order finite difference. It isn't normalized.</summary>
    /// <param name="distance">The distance between the measured points, in rows.</param>
    private Vector3 MeasureDirection(int row, float distance, int column) =>
        4 * getPoint(row + distance, column) - 3 * getPoint(row, column) - getPoint(row + 2 * distance, column);
}
