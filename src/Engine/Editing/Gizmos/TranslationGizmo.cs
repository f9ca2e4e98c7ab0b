using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Editing;

/// <summary>Arrows, planes between them and a dot that move the object. They follow the parent's axes, like the local position.</summary>
internal sealed class TranslationGizmo() : Gizmo(step: 0.5f)
{
    private const float HeadLength = 36;
    private const float HeadWidth = 15;

    /// <summary>Where an arrow is best grabbed, as a fraction of its length.</summary>
    private const float GripAt = 0.85f;

    /// <summary>Where the squares of the planes begin and end, as fractions of an arrow's length.</summary>
    private const float PlaneFrom = 0.24f;
    private const float PlaneTo = 0.46f;

    /// <summary>
    /// If the sine of the angle between a plane and the line of sight is below this, the plane is seen almost edge-on, and is hidden.
    /// </summary>
    private const float MinPlaneTilt = 0.2f;

    /// <summary>The object's position when the drag began.</summary>
    private Vector3 origin;

    /// <summary>The normal of the plane in which the object moves while a square or the dot is dragged.</summary>
    private Vector3 normal;

    /// <summary>The point in the world at which the handle was grabbed.</summary>
    private Vector3 grabbed;

    /// <summary>The line of sight when the drag began. The drag keeps using it, so that no plane vanishes or changes sides.</summary>
    private Vector3 sightAtStart;

    public override Quaternion Rotation => Target is { IsAlive: true, Parent: { } parent } ? parent.Rotation : Quaternion.Identity;

    /// <summary>A square for each plane, an arrow for each axis, and a dot in the middle that moves the object across the view.</summary>
    internal override List<Handle> Handles(in ScreenView view)
    {
        var center = Target!.Position;
        if (!view.IsAhead(center)) return [];

        var sight = IsDragging ? sightAtStart : view.SightOf(center);
        var length = WorldHandleLength(view, center);
        var middle = view.Project(center);
        var handles = new List<Handle>();
        for (var axis = 0; axis < 3; axis++)
            if (PlaneHandle(view, sight, axis, center, length) is { } plane) handles.Add(plane);

        // The farthest first, so that the nearer are drawn over it.
        foreach (var axis in Enumerable.Range(0, 3).OrderByDescending(axis => Vector3.Dot(Direction(axis), sight)))
        {
            var isHeld = Held?.Name == AxisNames[axis];
            if (!IsAxisVisible(axis) && !isHeld) continue;
            var tip = view.Project(center + Direction(axis) * length);
            handles.Add(new Handle(AxisNames[axis], axis, Vector2.Lerp(middle, tip, GripAt)) { Outline = [middle, tip] });
        }

        handles.Add(new Handle("All", Handle.AllAxes, middle));
        return handles;
    }

    internal override LocalPose? DragTo(in ScreenView view, Vector2 pointer)
    {
        if (PointAt(Held!, view, pointer) is not { } point) return null;

        var worldPosition = point - grabbed + origin;
        var localPosition = Target!.Parent is { } parent ? parent.InverseTransformPoint(worldPosition) : worldPosition;
        var position = Start.Position;
        for (var axis = 0; axis < 3; axis++)
            if (Moves(Held!, axis)) position[axis] = Snap(localPosition[axis], position[axis]);
        return Start with { Position = position };
    }

    internal override void Draw(OverlayPen pen, Handle? hovered)
    {
        for (var axis = 0; axis < 3; axis++)
            if (Held is { IsCenter: false } && Moves(Held, axis)) DrawGuide(pen, Target!.Position, Direction(axis), axis);

        foreach (var handle in Handles(pen.View))
        {
            var color = ColorOf(handle, hovered);
            var isHighlighted = IsHighlighted(handle, hovered);
            if (handle.IsCenter) pen.Disc(handle.Grip, radius: isHighlighted ? 11 : 9, color);
            else if (handle.IsPlane) pen.Polygon(handle.Outline, color.WithAlpha(color.a * (isHighlighted ? 0.75f : 0.4f)), outline: color);
            else DrawArrow(pen, handle, color, isHighlighted);
        }
    }

    private protected override void Grab(Handle handle, in ScreenView view, Vector2 pointer)
    {
        origin = Target!.Position;
        sightAtStart = view.SightOf(origin);
        normal = handle.IsPlane ? NormalOf(handle.Axis) : view.Forward;
        grabbed = PointAt(handle, view, pointer) ?? origin;
    }

    private static bool Moves(Handle handle, int axis)
    {
        if (handle.IsCenter) return true;
        return handle.IsPlane ? axis != handle.Axis : axis == handle.Axis;
    }

    /// <summary>Converts the pointer to a point on the plane or axis of a handle, in world space.</summary>
    private Vector3? PointAt(Handle handle, in ScreenView view, Vector2 pointer)
    {
        if (handle.IsPlane || handle.IsCenter) return view.OnPlane(pointer, origin, normal);
        return origin + Direction(handle.Axis) * view.AlongLine(pointer, origin, Direction(handle.Axis));
    }

    private Vector3 Direction(int axis) => Target!.Parent?.TransformVector(UnitAxis(axis)).Normalized ?? UnitAxis(axis);

    /// <summary>Reverses an axis that points away from the viewer. This puts the squares between the axes at the front.</summary>
    private Vector3 TowardsViewer(int axis, Vector3 sight) =>
        Vector3.Dot(Direction(axis), sight) > 0.01f ? -Direction(axis) : Direction(axis);

    private Vector3 NormalOf(int axis) => Vector3.Cross(Direction((axis + 1) % 3), Direction((axis + 2) % 3)).Normalized;

    /// <summary>Returns the square handle that moves the object along two axes. Null if it is hidden, or seen almost edge-on.</summary>
    /// <param name="axis">The axis that is perpendicular to the plane.</param>
    private Handle? PlaneHandle(in ScreenView view, Vector3 sight, int axis, Vector3 center, float length)
    {
        // The two axes in the plane, in alphabetical order, as in the handle's name.
        var first = axis == 0 ? 1 : 0;
        var second = axis == 2 ? 1 : 2;
        if (MathF.Abs(Vector3.Dot(NormalOf(axis), sight)) < MinPlaneTilt) return null;
        if (!IsDragging && !(IsAxisVisible(first) && IsAxisVisible(second))) return null;

        var along = TowardsViewer(first, sight) * length;
        var across = TowardsViewer(second, sight) * length;
        Vector2[] corners =
        [
            view.Project(center + along * PlaneFrom + across * PlaneFrom),
            view.Project(center + along * PlaneTo + across * PlaneFrom),
            view.Project(center + along * PlaneTo + across * PlaneTo),
            view.Project(center + along * PlaneFrom + across * PlaneTo),
        ];
        return new Handle(AxisNames[first] + AxisNames[second], axis, (corners[0] + corners[2]) / 2) { Outline = corners, IsPlane = true };
    }

    private void DrawArrow(OverlayPen pen, Handle arrow, Color color, bool isHighlighted)
    {
        var from = arrow.Outline[0];
        var tip = arrow.Outline[1];
        var direction = (tip - from).Normalized;

        // An arrow that points towards the viewer looks short, so its head has to be shorter too.
        var neck = tip - direction * MathF.Min(HeadLength * ScreenView.Unit, Vector2.Distance(from, tip) * 0.6f);
        var side = new Vector2(-direction.y, direction.x) * ((isHighlighted ? HeadWidth + 2 : HeadWidth) * ScreenView.Unit);
        pen.Line(from, neck, color, isHighlighted ? HighlightWidth : ShaftWidth);
        pen.Polygon([tip, neck + side, neck - side], color);
        DrawName(pen, arrow, gap: 19);
    }
}
