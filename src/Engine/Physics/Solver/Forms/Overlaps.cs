using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Tells whether two forms share some space.</summary>
internal static class Overlaps
{
    private static readonly List<int> triangles = [];

    public static bool Test(Solid one, Solid other) =>
        one.Form is MeshForm
            ? Test(other.Form, other.Position, other.Orientation, one)
            : Test(one.Form, one.Position, one.Orientation, other);

    public static bool Test(Form form, Vector3 position, Quaternion turn, Solid solid)
    {
        if (form is MeshForm) return false;
        if (solid.Form is MeshForm mesh) return OnMesh(form, position, turn, solid, mesh);
        if (form is BallForm ball) return OnBall(position, ball.Radius, solid);
        if (solid.Form is BallForm small && form is BoxForm box) return NearBox(box, position, turn, solid.Position, small.Radius);
        return NarrowPhase.Overlap(form, solid.Form, turn, solid.Orientation, position, solid.Position);
    }

    private static bool OnBall(Vector3 center, float radius, Solid solid)
    {
        if (solid.Form is BoxForm box) return NearBox(box, solid.Position, solid.Orientation, center, radius);
        return !NearestPoint.Find(new Piece(solid), center, out var point) || point.Distance < radius;
    }

    private static bool NearBox(BoxForm box, Vector3 position, Quaternion turn, Vector3 center, float radius)
    {
        var local = Vector3.Transform(center - position, Quaternion.Conjugate(turn));
        return Vector3.DistanceSquared(local, Vector3.Clamp(local, box.Min, box.Max)) < radius * radius;
    }

    private static bool OnMesh(Form form, Vector3 position, Quaternion turn, Solid solid, MeshForm mesh)
    {
        var back = Quaternion.Conjugate(solid.Orientation);
        var (place, ownTurn) = (solid.ToOwn(position), back * turn);
        var box = form.BoxAt(place, ownTurn);
        triangles.Clear();
        mesh.Find(box.Min, box.Max, triangles);
        foreach (var triangle in triangles)
        {
            if (NarrowPhase.Overlap(new TriangleSupport(mesh[triangle]), form, JQuaternion.Identity, ownTurn, JVector.Zero, place))
                return true;
        }

        return false;
    }
}
