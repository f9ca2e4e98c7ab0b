using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds where a ball on a straight way first touches something.</summary>
internal static class SweepTest
{
    private const float TouchingGap = 0.0005f;
    private const int MaxRounds = 16;

    /// <summary>
    /// Moves the ball on by as much as its distance surely allows, until it touches or the way ends (conservative advancement).
    /// <paramref name="fraction"/> tells how much of the way lies before the contact, 0 to 1. <paramref name="point"/> is relative to the
    /// start of the way.
    /// </summary>
    public static bool Find(in Piece piece, Vector3 center, float radius, Vector3 movement, out SurfacePoint point, out float fraction)
    {
        fraction = 0;
        point = default;
        for (var i = 0; i < MaxRounds; i++)
        {
            if (!NearestPoint.Find(piece, center + movement * fraction, out point)) return false;

            var gap = point.Distance - radius;
            if (gap <= TouchingGap) break;

            var approach = -Vector3.Dot(movement, point.Normal);
            if (approach <= 0) return false;

            fraction += gap / approach;
            if (fraction > 1) return false;
        }

        point = point with { Offset = point.Offset + movement * fraction };
        return true;
    }
}
