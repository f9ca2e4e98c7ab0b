/*
 * Answers whether two solids, or a form at a given pose and a solid, overlap, without working out
 * contacts. The pair of forms picks the way: meshes are tested triangle by triangle, balls by
 * distance, and the remaining pairs by Jitter's NarrowPhase.
 */
using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Tells whether two forms share some space.</summary>
internal static class Overlaps
{
    /// <summary>
    /// Scratch list that each mesh test clears and refills, so two tests must not run at once.
    /// </summary>
    private static readonly List<int> triangles = [];

    /// <summary>
    /// Swaps the pair if needed, so that a single mesh ends up as the solid.
    /// </summary>
    public static bool Test(Solid one, Solid other) =>
        one.Form is MeshForm
            ? Test(other.Form, other.Position, other.Orientation, one)
            : Test(one.Form, one.Position, one.Orientation, other);

    public static bool Test(Form form, Vector3 position, Quaternion orientation, Solid solid)
    {
        // Two meshes can't be compared. They needn't be either, because triggers are always convex.
        if (form is MeshForm) return false;
        // Comes before the ball test, so that balls also meet a mesh triangle by triangle.
        if (solid.Form is MeshForm mesh) return TestMesh(form, position, orientation, solid, mesh);
        if (form is BallForm ball) return TestBall(position, ball.Radius, solid);
        if (form is BoxForm box && solid.Form is BallForm otherBall)
            return BallTouchesBox(box, position, orientation, solid.Position, otherBall.Radius);
        return NarrowPhase.Overlap(form, solid.Form, orientation, solid.Orientation, position, solid.Position);
    }

    private static bool TestBall(Vector3 center, float radius, Solid solid)
    {
        if (solid.Form is BoxForm box) return BallTouchesBox(box, solid.Position, solid.Orientation, center, radius);
        // Finding no nearest point counts as an overlap, whatever the radius.
        return !NearestPoint.Find(new Piece(solid), center, out var point) || point.Distance < radius;
    }

    private static bool BallTouchesBox(BoxForm box, Vector3 position, Quaternion orientation, Vector3 center, float radius)
    {
        var local = Vector3.Transform(center - position, Quaternion.Conjugate(orientation));
        // Clamping gives the box's nearest point, or the centre itself if inside. With Max.X = 1,
        // a centre at X = 1.5 and radius 0.5 give 0.25 < 0.25: merely touching is no overlap.
        return Vector3.DistanceSquared(local, Vector3.Clamp(local, box.Min, box.Max)) < radius * radius;
    }

    /// <summary>Whether a form touches any triangle of a mesh.</summary>
    private static bool TestMesh(Form form, Vector3 position, Quaternion orientation, Solid solid, MeshForm mesh)
    {
        var toMesh = Quaternion.Conjugate(solid.Orientation);
        // Moving the form into mesh space once saves transforming each triangle.
        var (positionOnMesh, orientationOnMesh) = (solid.ToLocal(position), toMesh * orientation);
        var box = form.BoxAt(positionOnMesh, orientationOnMesh);
        triangles.Clear();
        mesh.Find(box.Min, box.Max, triangles);
        foreach (var index in triangles)
        {
            var triangle = new TriangleSupport(mesh[index]);
            if (NarrowPhase.Overlap(triangle, form, JQuaternion.Identity, orientationOnMesh, JVector.Zero, positionOnMesh)) return true;
        }

        return false;
    }
}
