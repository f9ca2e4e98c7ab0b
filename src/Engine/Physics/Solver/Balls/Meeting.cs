using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Finds where a ball on a straight way first touches something.</summary>
internal static class Meeting
{
    private const float Touch = 0.0005f;
    private const int MostTries = 16;

    /// <summary>
    /// Moves the ball on by as much as its distance surely allows, until it touches or the way ends. <paramref name="time"/> is the
    /// fraction of the way before the contact, 0 to 1. <paramref name="point"/> is relative to the start of the way.
    /// </summary>
    public static bool Find(in Piece piece, Vector3 center, float radius, Vector3 way, out SurfacePoint point, out float time)
    {
        time = 0;
        point = default;
        for (var i = 0; i < MostTries; i++)
        {
            if (!NearestPoint.Find(piece, center + way * time, out point)) return false;

            var gap = point.Distance - radius;
            if (gap <= Touch) break;

            var closing = -Vector3.Dot(way, point.Normal);
            if (closing <= 0) return false;

            time += gap / closing;
            if (time > 1) return false;
        }

        point = point with { Offset = point.Offset + way * time };
        return true;
    }
}
