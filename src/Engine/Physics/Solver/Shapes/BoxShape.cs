/*
 * Models a box centred on the local origin, where support points and ray hits both come from
 * choosing a face per axis by the direction's sign.
 */
using System.Numerics;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

internal sealed class BoxShape(Vector3 half) : CollisionShape(-half, half)
{
    public Vector3 Half { get; } = half;

    public override void SupportMap(in JVector direction, out JVector result) =>
        result = new JVector(MathF.CopySign(Half.X, direction.X), MathF.CopySign(Half.Y, direction.Y), MathF.CopySign(Half.Z, direction.Z));

    public override bool RayCast(Vector3 from, Vector3 direction, float maxDistance, out float distance, out Vector3 normal)
    {
        // Slab test: the ray is inside the box between its last entry and its first exit over all axes.
        (distance, normal) = (0, default);
        var lastEntry = float.NegativeInfinity;
        var firstExit = float.PositiveInfinity;
        var entryAxis = 0;
        for (var axis = 0; axis < 3; axis++)
        {
            // A ray parallel to this pair of faces can't cross them, so it must start between
            // them. This also avoids dividing by 0.
            if (direction[axis] == 0)
            {
                if (MathF.Abs(from[axis]) > Half[axis]) return false;
                continue;
            }

            // The direction's sign selects the near face, so entry never exceeds exit. Half 1,
            // start -3 and direction 2 give entry 1 and exit 2.
            var entry = (-MathF.CopySign(Half[axis], direction[axis]) - from[axis]) / direction[axis];
            var exit = (MathF.CopySign(Half[axis], direction[axis]) - from[axis]) / direction[axis];
            if (entry > lastEntry) (lastEntry, entryAxis) = (entry, axis);
            firstExit = MathF.Min(firstExit, exit);
        }

        distance = lastEntry;
        normal[entryAxis] = direction[entryAxis] > 0 ? -1 : 1;
        // A start inside the box makes the last entry negative, which counts as a miss.
        return lastEntry >= 0 && lastEntry <= firstExit && lastEntry <= maxDistance;
    }
}
