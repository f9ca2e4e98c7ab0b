using Rollendra.Engine.Maths;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>The part of the world that is visible in a view.</summary>
internal readonly struct Frustum(in Matrix4x4 toClip)
{
    public readonly Matrix4x4 ToClip = toClip;

    // The planes that bound the view: -w <= x <= w in clip space, and the same for y and z. Their normals point into the view.
    private readonly Vector4 left = Column(toClip, 3) + Column(toClip, 0);
    private readonly Vector4 right = Column(toClip, 3) - Column(toClip, 0);
    private readonly Vector4 bottom = Column(toClip, 3) + Column(toClip, 1);
    private readonly Vector4 top = Column(toClip, 3) - Column(toClip, 1);
    private readonly Vector4 near = Column(toClip, 3) + Column(toClip, 2);
    private readonly Vector4 far = Column(toClip, 3) - Column(toClip, 2);

    private static Vector4 Column(in Matrix4x4 matrix, int column) =>
        new(matrix[0, column], matrix[1, column], matrix[2, column], matrix[3, column]);

    /// <summary>Whether the box may be visible. This can be true for boxes just outside, near an edge of the frustum.</summary>
    public bool Shows(in Bounds box) =>
        Reaches(left, box) && Reaches(right, box) && Reaches(bottom, box) && Reaches(top, box) && Reaches(near, box) && Reaches(far, box);

    /// <summary>Returns how far a sphere lies outside the view. 0 if a part of it may be visible.</summary>
    public float DistanceTo(Vector3 center, float radius)
    {
        var distance = 0f;
        foreach (var plane in (ReadOnlySpan<Vector4>)[left, right, bottom, top, near, far])
        {
            var depth = DepthInside(plane, new Bounds(center, Vector3.Zero)) / new Vector3(plane.X, plane.Y, plane.Z).Length;
            distance = MathF.Max(distance, -depth - radius);
        }

        return distance;
    }

    /// <summary>Whether the box is visible if it is extended along a path. Shadows, for example, extend a box along the sunlight.</summary>
    public bool ShowsAlong(in Bounds box, Vector3 path)
    {
        var moved = new Bounds(box.center + path, box.extents * 2);

        // Where the box enters and leaves the frustum, as fractions of the path.
        var (enter, leave) = (0f, 1f);
        foreach (var plane in (ReadOnlySpan<Vector4>)[left, right, bottom, top, near, far])
        {
            var (first, last) = (DepthInside(plane, box), DepthInside(plane, moved));
            if (first < 0 && last < 0) return false;
            if (first < 0) enter = MathF.Max(enter, first / (first - last));
            if (last < 0) leave = MathF.Min(leave, first / (first - last));
        }

        return enter <= leave;
    }

    private static bool Reaches(Vector4 plane, in Bounds box) => DepthInside(plane, box) >= 0;

    /// <summary>Returns how far the box reaches inside a plane. Negative if it lies entirely outside.</summary>
    private static float DepthInside(Vector4 plane, in Bounds box)
    {
        var middle = plane.X * box.center.x + plane.Y * box.center.y + plane.Z * box.center.z + plane.W;
        var reach = MathF.Abs(plane.X) * box.extents.x + MathF.Abs(plane.Y) * box.extents.y + MathF.Abs(plane.Z) * box.extents.z;
        return middle + reach;
    }
}
