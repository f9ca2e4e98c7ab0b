using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Procedural;

/// <summary>A square of 1 by 1 whose points can be dropped onto the surface below.</summary>
internal static class Patch
{
    /// <summary>High enough not to flicker with a floor in the same plane.</summary>
    public const float Lift = 0.001f;

    /// <param name="cells">Along x and z.</param>
    /// <param name="place">Returns the position of a grid point, given its place in the square (0 to 1) and its index.</param>
    public static Mesh Build(Vector2 cells, Vector2 uvs, Func<Vector2, int, Vector3> place)
    {
        var (columns, rows) = ((int)cells.x + 1, (int)cells.y + 1);
        return ProceduralBase.GenerateGrid(Corner, columns, rows, true, true, false, false, true, true);

        VertexResult Corner(int x, int y)
        {
            var part = new Vector2(x, y) / cells;
            return new VertexResult(place(part, x * rows + y), part * uvs, Vector3.Up);
        }
    }

    /// <summary>Looks for the surface below a point of the square, from a unit above it.</summary>
    public static bool Drop(Transform square, Vector3 point, out CastHit hit)
    {
        var down = -square.Up;
        return Casts.Ray(square.TransformPoint(point) - down, down, out hit);
    }
}
