using Rollendra.Engine.Maths;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>The part of the world that a view shows.</summary>
internal readonly struct Frustum(in Matrix4x4 m)
{
    private readonly Vector4 left = Column(m, 3) + Column(m, 0);
    private readonly Vector4 right = Column(m, 3) - Column(m, 0);
    private readonly Vector4 bottom = Column(m, 3) + Column(m, 1);
    private readonly Vector4 top = Column(m, 3) - Column(m, 1);
    private readonly Vector4 near = Column(m, 3) + Column(m, 2);
    private readonly Vector4 far = Column(m, 3) - Column(m, 2);

    private static Vector4 Column(in Matrix4x4 m, int k) => new(m[0, k], m[1, k], m[2, k], m[3, k]);

    /// <summary>False only when the box lies wholly outside; some boxes near a corner are let in for nothing.</summary>
    public bool Shows(in Bounds box) =>
        Reaches(left, box) && Reaches(right, box) && Reaches(bottom, box) && Reaches(top, box) && Reaches(near, box) && Reaches(far, box);

    private static bool Reaches(Vector4 plane, in Bounds box)
    {
        var middle = plane.X * box.center.x + plane.Y * box.center.y + plane.Z * box.center.z + plane.W;
        var reach = MathF.Abs(plane.X) * box.extents.x + MathF.Abs(plane.Y) * box.extents.y + MathF.Abs(plane.Z) * box.extents.z;
        return middle + reach >= 0;
    }
}
