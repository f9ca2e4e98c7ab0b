using Rollendra.Engine.Maths;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>The part of the world that a view shows.</summary>
internal readonly struct Frustum(in Matrix4x4 m)
{
    public readonly Matrix4x4 ToClip = m;

    private readonly Vector4 left = Column(m, 3) + Column(m, 0);
    private readonly Vector4 right = Column(m, 3) - Column(m, 0);
    private readonly Vector4 bottom = Column(m, 3) + Column(m, 1);
    private readonly Vector4 top = Column(m, 3) - Column(m, 1);
    private readonly Vector4 near = Column(m, 3) + Column(m, 2);
    private readonly Vector4 far = Column(m, 3) - Column(m, 2);

    private static Vector4 Column(in Matrix4x4 m, int k) => new(m[0, k], m[1, k], m[2, k], m[3, k]);

    /// <summary>False only if the box lies entirely outside. Some boxes outside, near a corner of the view, pass all the same.</summary>
    public bool Shows(in Bounds box) =>
        Reaches(left, box) && Reaches(right, box) && Reaches(bottom, box) && Reaches(top, box) && Reaches(near, box) && Reaches(far, box);

    /// <summary>Whether the box would be seen at any point while it moves along <paramref name="way"/>, as its shadow does.</summary>
    public bool ShowsAlong(in Bounds box, Vector3 way)
    {
        var end = new Bounds(box.center + way, box.extents * 2);
        var (enter, leave) = (0f, 1f);
        foreach (var plane in (ReadOnlySpan<Vector4>)[left, right, bottom, top, near, far])
        {
            var (first, last) = (Inside(plane, box), Inside(plane, end));
            if (first < 0 && last < 0) return false;
            if (first < 0) enter = MathF.Max(enter, first / (first - last));
            if (last < 0) leave = MathF.Min(leave, first / (first - last));
        }

        return enter <= leave;
    }

    private static bool Reaches(Vector4 plane, in Bounds box) => Inside(plane, box) >= 0;

    private static float Inside(Vector4 plane, in Bounds box)
    {
        var middle = plane.X * box.center.x + plane.Y * box.center.y + plane.Z * box.center.z + plane.W;
        var reach = MathF.Abs(plane.X) * box.extents.x + MathF.Abs(plane.Y) * box.extents.y + MathF.Abs(plane.Z) * box.extents.z;
        return middle + reach;
    }
}
