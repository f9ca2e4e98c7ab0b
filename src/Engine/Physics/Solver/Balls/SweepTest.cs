using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds the first contact of a sphere that moves in a straight line.</summary>
internal static class SweepTest
{
    private const float TouchingGap = 0.0005f;

    /// <summary>A sphere that still gets closer after this many iterations is so near that it counts as a hit.</summary>
    private const int MaxIterations = 16;

    /// <summary>
    /// Moves the sphere repeatedly by a distance that is certain to be free, until it touches the piece or misses it (conservative
    /// advancement).
    /// </summary>
    /// <param name="point">The contact point. Its offset is relative to <paramref name="center"/>.</param>
    /// <param name="fraction">How much of the movement lies before the contact, from 0 to 1.</param>
    public static bool Find(in Piece piece, Vector3 center, float radius, Vector3 movement, out SurfacePoint point, out float fraction)
    {
        fraction = 0;
        point = default;
        for (var i = 0; i < MaxIterations; i++)
        {
            if (!NearestPoint.Find(piece, center + movement * fraction, out point)) return false;

            var gap = point.Distance - radius;
            if (gap <= TouchingGap) break;

            var approach = -Vector3.Dot(movement, point.Normal);
            var movesAway = approach <= 0;
            if (movesAway) return false;

            fraction += gap / approach;
            if (fraction > 1) return false;
        }

        point = point with { Offset = point.Offset + movement * fraction };
        return true;
    }
}
