/*
 * Answers support queries with the corner that lies farthest along a direction, and gives the
 * average of the corners as the centre.
 */
using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Makes one triangle of a mesh usable for Jitter's collision tests.</summary>
internal readonly struct TriangleSupport(in MeshShape.Triangle triangle) : ISupportMappable
{
    private readonly Vector3 a = triangle.A, b = triangle.B, c = triangle.C;

    public void SupportMap(in JVector direction, out JVector result)
    {
        var onA = Vector3.Dot(a, direction);
        var onB = Vector3.Dot(b, direction);
        var onC = Vector3.Dot(c, direction);
        // On a tie the earlier corner wins: products 2, 2, 1 give a.
        result = onA >= onB && onA >= onC ? a : onB >= onC ? b : c;
    }

    public void GetCenter(out JVector point) => point = (a + b + c) / 3;
}
