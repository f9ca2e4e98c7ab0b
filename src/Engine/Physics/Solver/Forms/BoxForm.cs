/*
 * Answers shape queries for a box centred on its own origin; the ray test clips the ray between
 * the two faces of each axis.
 */
using System.Numerics;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

internal sealed class BoxForm(Vector3 half) : Form(-half, half)
{
    public Vector3 Half { get; } = half;

    public override void SupportMap(in JVector direction, out JVector result) =>
        result = new JVector(MathF.CopySign(Half.X, direction.X), MathF.CopySign(Half.Y, direction.Y), MathF.CopySign(Half.Z, direction.Z));

    public override bool Ray(Vector3 from, Vector3 way, float most, out float part, out Vector3 normal)
    {
        (part, normal) = (0, default);
        var enter = float.NegativeInfinity;
        var leave = float.PositiveInfinity;
        var side = 0;
        for (var axis = 0; axis < 3; axis++)
        {
            // Avoids dividing by zero: a parallel ray only has to lie between the two faces.
            if (way[axis] == 0)
            {
                if (MathF.Abs(from[axis]) > Half[axis]) return false;
                continue;
            }

            // The sign of way picks the near face: half 1, from 5, way -10 give first 0.4, last
            // 0.6.
            var first = (-MathF.CopySign(Half[axis], way[axis]) - from[axis]) / way[axis];
            var last = (MathF.CopySign(Half[axis], way[axis]) - from[axis]) / way[axis];
            if (first > enter) (enter, side) = (first, axis);
            leave = MathF.Min(leave, last);
        }

        part = enter;
        normal[side] = way[side] > 0 ? -1 : 1;
        // Enter is negative for a start inside, and exceeds leave when the ray passes beside the
        // box.
        return enter >= 0 && enter <= leave && enter <= most;
    }
}
