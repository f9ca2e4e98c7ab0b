using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Procedural;

/// <summary>A square of 1 by 1 whose points can be dropped onto the surface below.</summary>
internal static class Patch
{
    /// <summary>High enough not to flicker with a floor in the same plane.</summary>
    public const float Lift = 0.001f;

    /// <summary>Builds a grid whose points are positioned by a callback. It is lit like a flat square: all its normals point up.</summary>
    /// <param name="cells">Along x and z.</param>
    /// <param name="getPosition">Returns the position of a grid point, given its place in the square (0 to 1) and its index.</param>
    public static Mesh Build(Vector2 cells, Vector2 uvs, Func<Vector2, int, Vector3> getPosition)
    {
        var (columns, rows) = ((int)cells.x + 1, (int)cells.y + 1);
        return ProceduralBase.GenerateGrid(
            Corner, columns, rows, smoothW: true, smoothH: true, wrapW: false, wrapH: false, clockWise: true, adjustNormals: true);

        VertexResult Corner(int x, int y)
        {
            var placeInSquare = new Vector2(x, y) / cells;
            var index = x * rows + y;
            return new VertexResult(getPosition(placeInSquare, index), placeInSquare * uvs, Vector3.Up);
        }
    }

    /// <summary>Looks for the surface below a point of the square. The search begins one unit above the point.</summary>
    public static bool TryFindSurfaceBelow(Transform square, Vector3 point, out CastHit hit)
    {
        var down = -square.Up;
        var start = square.TransformPoint(point) - down;
        return Casts.Ray(start, down, out hit);
    }
}
