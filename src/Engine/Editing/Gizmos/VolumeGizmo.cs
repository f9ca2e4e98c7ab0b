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

    private const float Thinnest = 0.001f;

    private Bounds box;
    private Vector3 face;
    private Vector3 outward;
    private float size;
    private float taken;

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
            var half = Target.TransformVector(UnitAxis(axis) * (side * measured.extents[axis]));
            var squareness = MathF.Abs(Vector3.Dot(half.Normalized, view.SightOf(middle + half)));
            if (Held?.Name != name && (half.Length < Thinnest || squareness > Squarest)) continue;

            var place = middle + half.Normalized * MathF.Max(half.Length, Apart * ScreenView.Unit * view.UnitsPerPixel(middle));
            if (view.IsAhead(place)) handles.Add((new Handle(name, axis, view.Project(place)) { Side = side }, view.Depth(place)));
        }

        return [.. handles.OrderByDescending(entry => entry.Depth).Select(entry => entry.Handle)];
    }

    internal override LocalPose? PoseAt(in ScreenView view, Vector2 pointer)
    {
        if (view.AlongLine(pointer, face, outward) is not { } along) return null;

        var axis = Held!.Axis;
        var scale = Start.Scale;
        scale[axis] *= SnapSize(size + along - taken, size, size * SmallestScale / MathF.Abs(scale[axis])) / size;

        // Some objects keep their thickness when they are stretched, so the box has to be measured again.
        var now = ObjectBox.Measure(Target!.SceneObject) ?? box;
        var shift = FarFace(box) * Start.Scale[axis] - FarFace(now) * scale[axis];
        return Start with { Position = Start.Position + Start.Rotation * (UnitAxis(axis) * shift), Scale = scale };

        float FarFace(Bounds of) => of.center[axis] - Held.Side * of.extents[axis];
    }

    internal override void Draw(OverlayPen pen, Handle? hovered)
    {
        if (Held is { } held) DrawGuide(pen, face, outward, held.Axis);
        if ((Held ?? hovered) is { } lit) DrawFace(pen, lit);
        foreach (var handle in Handles(pen.View)) pen.Disc(handle.Grip, IsLit(handle, hovered) ? 14 : 11, ColorOf(handle, hovered));
    }

    private protected override void Take(Handle handle, in ScreenView view, Vector2 pointer)
    {
        box = ObjectBox.Measure(Target!.SceneObject)!.Value;
        var half = Target.TransformVector(UnitAxis(handle.Axis) * (handle.Side * box.extents[handle.Axis]));
        face = MiddleOf(box, Anchor(view, box), handle.Axis) + half;
        outward = half.Normalized;
        size = MathF.Round(half.Length * 2, 4);
        taken = view.AlongLine(pointer, face, outward) ?? 0;
    }

    /// <summary>
    /// The point round which the dots are placed: the middle of the box, but along a side that is longer than the view, such as a pillar's,
    /// the point that the camera looks at.
    /// </summary>
    private Vector3 Anchor(in ScreenView view, Bounds of)
    {
        var anchor = of.center;
        var looked = Target!.InverseTransformPoint(view.Pivot);
        for (var axis = 0; axis < 3; axis++)
        {
            var isLong = Target.TransformVector(UnitAxis(axis) * of.Size[axis]).Length > view.Span;
            if (isLong && of.Size[axis] > 0) anchor[axis] = Math.Clamp(looked[axis], of.Min[axis], of.Max[axis]);
        }

        return anchor;
    }

    /// <summary>The point in the world between the two dots of an axis.</summary>
    private Vector3 MiddleOf(Bounds of, Vector3 anchor, int axis)
    {
        anchor[axis] = of.center[axis];
        return Target!.TransformPoint(anchor);
    }

    /// <summary>Shows which face a dot belongs to.</summary>
    private void DrawFace(OverlayPen pen, Handle handle)
    {
        if (ObjectBox.Measure(Target!.SceneObject) is not { } measured) return;

        var own = handle.Side > 0 ? 1 << handle.Axis : 0;
        var first = 1 << (handle.Axis + 1) % 3;
        var second = 1 << (handle.Axis + 2) % 3;
        int[] order = [own, own | first, own | first | second, own | second];
        var corners = Array.ConvertAll(order, corner => Target.TransformPoint(ObjectBox.Corner(measured, corner)));
        if (Array.TrueForAll(corners, corner => pen.View.IsAhead(corner)))
            pen.Polygon(Array.ConvertAll(corners, corner => pen.View.Project(corner)), Yellow.WithAlpha(0.25f), Yellow);
    }
}
