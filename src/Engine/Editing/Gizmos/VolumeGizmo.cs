using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Editing;

/// <summary>A dot on each face of the object's box that pushes and pulls this face, while the opposite one stays where it is.</summary>
internal sealed class VolumeGizmo() : Gizmo(step: 0.5f)
{
    /// <summary>
    /// If the cosine between a face's normal and the line of sight is above this, the face is almost parallel to the screen and has no
    /// dot: it couldn't be dragged, and its dot would hide the one on the opposite face.
    /// </summary>
    private const float MaxFacing = 0.985f;

    /// <summary>Minimum distance of a dot from the middle of the box, in handle units. It keeps the dots of a thin slab apart.</summary>
    private const float MinDotDistance = 26;

    private const float MinThickness = 0.001f;

    /// <summary>The object's box, the dragged face's middle and direction, and the box's size along it, all when the drag began.</summary>
    private Bounds box;
    private Vector3 faceCenter;
    private Vector3 outward;
    private float size;

    /// <summary>Distance between the face and the point at which its dot was grabbed.</summary>
    private float grabOffset;

    /// <summary>A dot on each face that can be dragged in this view.</summary>
    internal override List<Handle> Handles(in ScreenView view)
    {
        if (ObjectBox.Measure(Target!.SceneObject) is not { } measured) return [];

        var handles = new List<(Handle Handle, float Depth)>();
        var visibleCenter = VisibleCenter(view, measured);
        for (var i = 0; i < 6; i++)
        {
            var axis = i / 2;
            var side = i % 2 == 0 ? 1 : -1;
            var name = (side < 0 ? "-" : "") + AxisNames[axis];
            var middle = MiddleBetweenDots(measured, visibleCenter, axis);
            var toFace = VectorToFace(measured, axis, side);
            if (!CanBeDragged(view, middle, toFace) && Held?.Name != name) continue;

            var minDistance = MinDotDistance * ScreenView.Unit * view.UnitsPerPixel(middle);
            var dot = middle + toFace.Normalized * MathF.Max(toFace.Length, minDistance);
            if (view.IsAhead(dot)) handles.Add((new Handle(name, axis, view.Project(dot)) { Side = side }, view.Depth(dot)));
        }

        // The farthest first, so that the nearer are drawn over it.
        return [.. handles.OrderByDescending(entry => entry.Depth).Select(entry => entry.Handle)];
    }

    internal override LocalPose? DragTo(in ScreenView view, Vector2 pointer)
    {
        if (view.AlongLine(pointer, faceCenter, outward) is not { } along) return null;

        var axis = Held!.Axis;
        var scale = Start.Scale;
        var sizeAtMinScale = size * MinScale / MathF.Abs(scale[axis]);
        var newSize = SnapSize(size + along - grabOffset, size, sizeAtMinScale);
        scale[axis] *= newSize / size;

        // Move the object so that the opposite face stays where it is. Measure again, because the object may have adapted to the scale that
        // the previous call returned: some objects keep their thickness when they are stretched.
        var newBox = ObjectBox.Measure(Target!.SceneObject) ?? box;
        var shift = OppositeFace(box) * Start.Scale[axis] - OppositeFace(newBox) * scale[axis];
        return Start with { Position = Start.Position + Start.Rotation * (UnitAxis(axis) * shift), Scale = scale };

        float OppositeFace(Bounds bounds) => bounds.center[axis] - Held.Side * bounds.extents[axis];
    }

    internal override void Draw(OverlayPen pen, Handle? hovered)
    {
        if (Held is { } held) DrawGuide(pen, faceCenter, outward, held.Axis);
        if ((Held ?? hovered) is { } lit) DrawFace(pen, lit);
        foreach (var handle in Handles(pen.View))
            pen.Disc(handle.Grip, radius: IsHighlighted(handle, hovered) ? 14 : 11, ColorOf(handle, hovered));
    }

    private protected override void Grab(Handle handle, in ScreenView view, Vector2 pointer)
    {
        box = ObjectBox.Measure(Target!.SceneObject)!.Value;
        var toFace = VectorToFace(box, handle.Axis, handle.Side);
        faceCenter = MiddleBetweenDots(box, VisibleCenter(view, box), handle.Axis) + toFace;
        outward = toFace.Normalized;

        // Rounded, because a measured size may be 1.9999999 instead of 2.
        size = MathF.Round(toFace.Length * 2, 4);
        grabOffset = view.AlongLine(pointer, faceCenter, outward) ?? 0;
    }

    /// <summary>Returns the vector from the middle of the box to one of its faces, in world space.</summary>
    /// <param name="side">1 for the face at the upper end of the axis, -1 for the lower end.</param>
    private Vector3 VectorToFace(Bounds bounds, int axis, int side) =>
        Target!.TransformVector(UnitAxis(axis) * (side * bounds.extents[axis]));

    /// <summary>Returns false if the box is flat along this axis, or if the face is almost parallel to the screen.</summary>
    private static bool CanBeDragged(in ScreenView view, Vector3 middle, Vector3 toFace)
    {
        var facing = MathF.Abs(Vector3.Dot(toFace.Normalized, view.SightOf(middle + toFace)));
        return toFace.Length >= MinThickness && facing <= MaxFacing;
    }

    /// <summary>
    /// Returns the middle of the box in the object's local space. Along a side that is longer than the view, as in a tall pillar, it is
    /// moved towards the camera's pivot, so that the dots on the other sides stay in view.
    /// </summary>
    private Vector3 VisibleCenter(in ScreenView view, Bounds bounds)
    {
        var center = bounds.center;
        var pivot = Target!.InverseTransformPoint(view.Pivot);
        for (var axis = 0; axis < 3; axis++)
        {
            var isLong = Target.TransformVector(UnitAxis(axis) * bounds.Size[axis]).Length > view.Span;
            if (isLong && bounds.Size[axis] > 0) center[axis] = Math.Clamp(pivot[axis], bounds.Min[axis], bounds.Max[axis]);
        }

        return center;
    }

    /// <summary>Returns the point halfway between the two dots of an axis, in world space.</summary>
    private Vector3 MiddleBetweenDots(Bounds bounds, Vector3 visibleCenter, int axis)
    {
        var middle = visibleCenter;
        middle[axis] = bounds.center[axis];
        return Target!.TransformPoint(middle);
    }

    /// <summary>Shows which face a dot belongs to.</summary>
    private void DrawFace(OverlayPen pen, Handle handle)
    {
        if (ObjectBox.Measure(Target!.SceneObject) is not { } measured) return;

        Vector3[] corners = [Corner(-1, -1), Corner(1, -1), Corner(1, 1), Corner(-1, 1)];
        if (Array.TrueForAll(corners, corner => pen.View.IsAhead(corner)))
            pen.Polygon(Array.ConvertAll(corners, corner => pen.View.Project(corner)), Yellow.WithAlpha(0.25f), Yellow);

        // Each parameter is -1 or 1, for the lower or upper end of one of the face's two axes.
        Vector3 Corner(int first, int second)
        {
            var sides = new Vector3 { [handle.Axis] = handle.Side, [(handle.Axis + 1) % 3] = first, [(handle.Axis + 2) % 3] = second };
            return Target.TransformPoint(measured.center + Vector3.Scale(measured.extents, sides));
        }
    }
}
