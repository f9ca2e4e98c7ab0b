/*
 * Answers yes or no for a pair of shapes, without contact points. The pair is sorted by type:
 * meshes are searched triangle by triangle, balls are compared by distance, and other convex pairs
 * go to NarrowPhase. Mesh tests share one static list, so they must not run at the same time.
 */
using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Tests whether two shapes overlap.</summary>
internal static class Overlaps
{
    private static readonly List<int> triangles = [];

    /// <summary>
    /// Swaps the pair if needed, so that a mesh ends up as the solid.
    /// </summary>
    public static bool Test(Solid one, Solid other) =>
        one.Shape is MeshShape
            ? Test(other.Shape, other.Position, other.Orientation, one)
            : Test(one.Shape, one.Position, one.Orientation, other);

    public static bool Test(CollisionShape shape, Vector3 position, Quaternion orientation, Solid solid)
    {
        // Only the solid may be a mesh. Two meshes are never tested against each other, because triggers are always convex.
        if (shape is MeshShape) return false;
        // Has to come before the convex cases, because a mesh throws when asked for its support
        // map.
        if (solid.Shape is MeshShape mesh) return TestMesh(shape, position, orientation, solid, mesh);
        if (shape is BallShape ball) return TestBall(position, ball.Radius, solid);
        if (shape is BoxShape box && solid.Shape is BallShape otherBall)
            return TestBoxAndBall(box, position, orientation, solid.Position, otherBall.Radius);
        return NarrowPhase.Overlap(shape, solid.Shape, orientation, solid.Orientation, position, solid.Position);
    }

    private static bool TestBall(Vector3 center, float radius, Solid solid)
    {
        if (solid.Shape is BoxShape box) return TestBoxAndBall(box, solid.Position, solid.Orientation, center, radius);
        // Find also fails if the centre is inside a hull, which counts as overlap. For balls of
        // radius 1 and 2 with centres 2.5 apart, the distance is 0.5, less than 1.
        return !NearestPoint.Find(new Piece(solid), center, out var point) || point.Distance < radius;
    }

    private static bool TestBoxAndBall(BoxShape box, Vector3 position, Quaternion orientation, Vector3 center, float radius)
    {
        var localCenter = Vector3.Transform(center - position, Quaternion.Conjugate(orientation));
        // A centre inside the box is clamped to itself, giving 0. Mere touching doesn't count.
        return Vector3.DistanceSquared(localCenter, Vector3.Clamp(localCenter, box.Min, box.Max)) < radius * radius;
    }

    private static bool TestMesh(CollisionShape shape, Vector3 position, Quaternion orientation, Solid solid, MeshShape mesh)
    {
        var toMesh = Quaternion.Conjugate(solid.Orientation);
        // Moving the shape into the mesh's space leaves tree and triangles untransformed.
        var (positionOnMesh, orientationOnMesh) = (solid.ToLocal(position), toMesh * orientation);
        var box = shape.BoxAt(positionOnMesh, orientationOnMesh);
        triangles.Clear();
        // Compares bounding boxes only, so each candidate still needs the exact test below.
        mesh.Find(box.Min, box.Max, triangles);
        foreach (var index in triangles)
        {
            var triangle = new TriangleSupport(mesh[index]);
            if (NarrowPhase.Overlap(triangle, shape, JQuaternion.Identity, orientationOnMesh, JVector.Zero, positionOnMesh)) return true;
        }

        return false;
    }
}
