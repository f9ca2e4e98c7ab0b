using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Editing;

/// <summary>Shafts that stretch the object from its origin along its own axes, and a square that enlarges all of it.</summary>
internal sealed class ScaleGizmo() : Gizmo(step: 0.5f)
{
    /// <summary>As a fraction of a handle's default length.</summary>
    private const float Length = 0.88f;

    private Vector2 pressed;

    /// <summary>The distance from the object's origin at which the shaft was grabbed.</summary>
    private float grabbedAt;

    /// <summary>How much longer the held shaft is drawn than usual, so that its end stays under the pointer.</summary>
    private float stretch = 1;

    /// <summary>A shaft with a square for each axis, and a square in the middle that scales all three.</summary>
    internal override List<Handle> Handles(in ScreenView view)
    {
        var center = Target!.Position;
        if (!view.IsAhead(center)) return [];

        var sight = view.SightOf(center);
        var handles = new List<Handle>();

        // The farthest first, so that the nearer are drawn over it.
        foreach (var axis in Enumerable.Range(0, 3).OrderByDescending(axis => Vector3.Dot(Direction(axis), sight)))
        {
            if (!IsAxisVisible(axis) && Held?.Axis != axis) continue;
            var isStretched = Held?.Axis == axis || Held?.Axis == Handle.AllAxes;
            var length = ReachAt(view, center) * Length * (isStretched ? stretch : 1);
            if (view.Project(center, center + Direction(axis) * length, out var from, out var end))
                handles.Add(new Handle(AxisNames[axis], axis, end) { Outline = [from, end] });
        }

        handles.Add(new Handle("All", Handle.AllAxes, view.Project(center)));
        return handles;
    }

    /// <summary>The pose with the held square moved to the pointer.</summary>
    internal override LocalPose? PoseAt(in ScreenView view, Vector2 pointer)
    {
        var scale = Start.Scale;
        if (Held!.Axis == Handle.AllAxes)
        {
            // Doubles the size for each handle's length that the pointer moves to the right or up. All sides are scaled alike, so the
            // smallest one limits how far the object can shrink.
            var movement = pointer - pressed;
            var largest = MathF.Max(SizeOf(scale.x), MathF.Max(SizeOf(scale.y), SizeOf(scale.z)));
            var smallest = MathF.Min(SizeOf(scale.x), MathF.Min(SizeOf(scale.y), SizeOf(scale.z)));
            var wanted = largest * MathF.Pow(2, (movement.x + movement.y) / (Reach * ScreenView.Unit));
            stretch = SnapSize(wanted, largest, SmallestScale * largest / smallest) / largest;
            return Start with { Scale = scale * stretch };
        }

        if (view.AlongLine(pointer, Target!.Position, Direction(Held.Axis)) is not { } along) return null;

        var startSize = SizeOf(scale[Held.Axis]);
        var size = SnapSize(startSize * along / grabbedAt, startSize, SmallestScale);
        stretch = size / startSize;
        scale[Held.Axis] = MathF.CopySign(size, scale[Held.Axis]);
        return Start with { Scale = scale };
    }

    internal override void Draw(OverlayPen pen, Handle? hovered)
    {
        if (Held is { Axis: < Handle.AllAxes } held) DrawGuide(pen, Target!.Position, Direction(held.Axis), held.Axis);
        foreach (var handle in Handles(pen.View))
        {
            var color = ColorOf(handle, hovered);
            var lit = IsLit(handle, hovered);
            if (!handle.IsKnob) pen.Line(handle.Outline[0], handle.Grip, color, lit ? LitWidth : ShaftWidth);
            pen.Square(handle.Grip, half: lit ? 13 : 11, color);
            if (!handle.IsKnob) DrawName(pen, handle, gap: 32);
        }
    }

    private protected override void Grab(Handle handle, in ScreenView view, Vector2 pointer)
    {
        pressed = pointer;
        stretch = 1;
        if (handle.IsKnob) return;

        var reach = ReachAt(view, Target!.Position);

        // Near the origin, the smallest movement would change the scale by far too much.
        var smallest = reach / 20;
        grabbedAt = MathF.Max(view.AlongLine(pointer, Target.Position, Direction(handle.Axis)) ?? reach, smallest);
    }

    private static float SizeOf(float scale) => MathF.Max(MathF.Abs(scale), SmallestScale);

    private Vector3 Direction(int axis) => Rotation * UnitAxis(axis);
}
