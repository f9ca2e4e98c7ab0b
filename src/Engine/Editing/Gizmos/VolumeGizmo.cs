using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Editing;

/// <summary>A dot on each face of the object's box that pushes and pulls this face, while the opposite one stays where it is.</summary>
internal sealed class VolumeGizmo() : Gizmo(step: 0.5f)
{
    /// <summary>
    /// If the cosine between a face's normal and the line of sight is above this, the face has no dot: it couldn't be dragged, and its dot
    /// would hide the opposite one.
    /// </summary>
    private const float Squarest = 0.985f;

    /// <summary>The least distance of a dot from the box's middle, in handle units. It keeps the dots of a thin slab apart.</summary>
    private const float Apart = 26;

    private const float MinThickness = 0.001f;

    /// <summary>The object's box, the dragged face's middle and direction, and the box's size along it, all when the drag began.</summary>
    private Bounds box;
    private Vector3 face;
    private Vector3 outward;
    private float size;

    /// <summary>How far from the face's middle the dot was grabbed.</summary>
    private float grabbedAt;

    /// <summary>A dot on each face that can be dragged in this view.</summary>
    internal override List<Handle> Handles(in ScreenView view)
    {
        if (ObjectBox.Measure(Target!.SceneObject) is not { } measured) return [];

        var handles = new List<(Handle Handle, float Depth)>();
        var anchor = Anchor(view, measured);
        for (var i = 0; i < 6; i++)
        {
            var axis = i / 2;
            var side = i % 2 == 0 ? 1 : -1;
            var name = (side < 0 ? "-" : "") + AxisNames[axis];
            var middle = MiddleOf(measured, anchor, axis);
            var toFace = Target.TransformVector(UnitAxis(axis) * (side * measured.extents[axis]));
            var squareness = MathF.Abs(Vector3.Dot(toFace.Normalized, view.SightOf(middle + toFace)));
            var canBeDragged = toFace.Length >= MinThickness && squareness <= Squarest;
            if (!canBeDragged && Held?.Name != name) continue;

            var minDistance = Apart * ScreenView.Unit * view.UnitsPerPixel(middle);
            var dot = middle + toFace.Normalized * MathF.Max(toFace.Length, minDistance);
            if (view.IsAhead(dot)) handles.Add((new Handle(name, axis, view.Project(dot)) { Side = side }, view.Depth(dot)));
        }

        // The farthest first, so that the nearer are drawn over it.
        return [.. handles.OrderByDescending(entry => entry.Depth).Select(entry => entry.Handle)];
    }

    /// <summary>The pose with the dragged face moved to the pointer.</summary>
    internal override LocalPose? PoseAt(in ScreenView view, Vector2 pointer)
    {
        if (view.AlongLine(pointer, face, outward) is not { } along) return null;

        var axis = Held!.Axis;
        var scale = Start.Scale;
        var smallest = size * SmallestScale / MathF.Abs(scale[axis]);
        scale[axis] *= SnapSize(size + along - grabbedAt, size, smallest) / size;

        // Moves the object so that the opposite face stays where it is. Some objects keep their thickness when they are stretched, so the
        // box has to be measured again.
        var newBox = ObjectBox.Measure(Target!.SceneObject) ?? box;
        var shift = OppositeFace(box) * Start.Scale[axis] - OppositeFace(newBox) * scale[axis];
        return Start with { Position = Start.Position + Start.Rotation * (UnitAxis(axis) * shift), Scale = scale };

        float OppositeFace(Bounds bounds) => bounds.center[axis] - Held.Side * bounds.extents[axis];
    }

    internal override void Draw(OverlayPen pen, Handle? hovered)
    {
        if (Held is { } held) DrawGuide(pen, face, outward, held.Axis);
        if ((Held ?? hovered) is { } lit) DrawFace(pen, lit);
        foreach (var handle in Handles(pen.View))
            pen.Disc(handle.Grip, radius: IsLit(handle, hovered) ? 14 : 11, ColorOf(handle, hovered));
    }

    private protected override void Grab(Handle handle, in ScreenView view, Vector2 pointer)
    {
        box = ObjectBox.Measure(Target!.SceneObject)!.Value;
        var toFace = Target.TransformVector(UnitAxis(handle.Axis) * (handle.Side * box.extents[handle.Axis]));
        face = MiddleOf(box, Anchor(view, box), handle.Axis) + toFace;
        outward = toFace.Normalized;

        // Rounded, because a measured size may be 1.9999999 instead of 2.
        size = MathF.Round(toFace.Length * 2, 4);
        grabbedAt = view.AlongLine(pointer, face, outward) ?? 0;
    }

    /// <summary>
    /// The point round which the dots are placed: the middle of the box, but along a side that is longer than the view, such as a pillar's,
    /// the point that the camera looks at.
    /// </summary>
    private Vector3 Anchor(in ScreenView view, Bounds bounds)
    {
        var anchor = bounds.center;
        var pivot = Target!.InverseTransformPoint(view.Pivot);
        for (var axis = 0; axis < 3; axis++)
        {
            var isLong = Target.TransformVector(UnitAxis(axis) * bounds.Size[axis]).Length > view.Span;
            if (isLong && bounds.Size[axis] > 0) anchor[axis] = Math.Clamp(pivot[axis], bounds.Min[axis], bounds.Max[axis]);
        }

        return anchor;
    }

    /// <summary>The point in the world between the two dots of an axis.</summary>
    private Vector3 MiddleOf(Bounds bounds, Vector3 anchor, int axis)
    {
        anchor[axis] = bounds.center[axis];
        return Target!.TransformPoint(anchor);
    }

    /// <summary>Shows which face a dot belongs to.</summary>
    private void DrawFace(OverlayPen pen, Handle handle)
    {
        if (ObjectBox.Measure(Target!.SceneObject) is not { } measured) return;

        // Each bit of a corner's number stands for an axis; see ObjectBox.Corner. A face's corners have the bit of its own axis in common.
        var common = handle.Side > 0 ? 1 << handle.Axis : 0;
        var first = 1 << (handle.Axis + 1) % 3;
        var second = 1 << (handle.Axis + 2) % 3;
        int[] cornersInTurn = [common, common | first, common | first | second, common | second];
        var corners = Array.ConvertAll(cornersInTurn, corner => Target.TransformPoint(ObjectBox.Corner(measured, corner)));
        if (Array.TrueForAll(corners, corner => pen.View.IsAhead(corner)))
            pen.Polygon(Array.ConvertAll(corners, corner => pen.View.Project(corner)), Yellow.WithAlpha(0.25f), Yellow);
    }
}
