using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Editing;

/// <summary>Shafts that stretch the object from its origin along its own axes, and a square that enlarges all of it.</summary>
internal sealed class ScaleGizmo() : Gizmo(step: 0.5f)
{
    /// <summary>Length of a shaft, as a fraction of <see cref="Gizmo.HandleLength"/>.</summary>
    private const float RelativeLength = 0.88f;

    /// <summary>In handle units: half the side of a square, and the distance of a letter from the end of its shaft.</summary>
    private const float HalfSquare = 11;
    private const float HalfHighlightedSquare = 13;
    private const float LetterGap = 32;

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
            var length = WorldHandleLength(view, center) * RelativeLength * (isStretched ? stretch : 1);
            if (view.Project(center, center + Direction(axis) * length, out var from, out var end))
                handles.Add(new Handle(AxisNames[axis], axis, end) { Outline = [from, end] });
        }

        handles.Add(new Handle("All", Handle.AllAxes, view.Project(center)));
        return handles;
    }

    internal override LocalPose? DragTo(in ScreenView view, Vector2 pointer)
    {
        var scale = Start.Scale;
        if (Held!.IsCenter)
        {
            // Moving the pointer to the right or up by the length of a handle doubles the size.
            var movement = pointer - pressed;
            var largest = MathF.Max(Magnitude(scale.x), MathF.Max(Magnitude(scale.y), Magnitude(scale.z)));
            var smallest = MathF.Min(Magnitude(scale.x), MathF.Min(Magnitude(scale.y), Magnitude(scale.z)));
            var wanted = largest * MathF.Pow(2, (movement.x + movement.y) / (HandleLength * ScreenView.Unit));

            // All axes are scaled by the same factor. This is the largest one's scale when the smallest one has reached the minimum.
            var largestAtMinScale = MinScale * largest / smallest;
            stretch = SnapSize(wanted, largest, largestAtMinScale) / largest;
            return Start with { Scale = scale * stretch };
        }

        if (view.AlongLine(pointer, Target!.Position, Direction(Held.Axis)) is not { } along) return null;

        var startSize = Magnitude(scale[Held.Axis]);
        var size = SnapSize(startSize * along / grabbedAt, startSize, MinScale);
        stretch = size / startSize;
        scale[Held.Axis] = MathF.CopySign(size, scale[Held.Axis]);
        return Start with { Scale = scale };
    }

    internal override void Draw(OverlayPen pen, Handle? hovered)
    {
        if (Held is { IsCenter: false } held) DrawGuide(pen, Target!.Position, Direction(held.Axis), held.Axis);
        foreach (var handle in Handles(pen.View))
        {
            var color = ColorOf(handle, hovered);
            var isHighlighted = IsHighlighted(handle, hovered);
            if (!handle.IsCenter) pen.Line(handle.Outline[0], handle.Grip, color, isHighlighted ? HighlightWidth : ShaftWidth);
            pen.Square(handle.Grip, isHighlighted ? HalfHighlightedSquare : HalfSquare, color);
            if (!handle.IsCenter) DrawName(pen, handle, LetterGap);
        }
    }

    private protected override void Grab(Handle handle, in ScreenView view, Vector2 pointer)
    {
        pressed = pointer;
        stretch = 1;

        // The central square only depends on how far the pointer moves, not on where it was grabbed.
        if (handle.IsCenter) return;

        var length = WorldHandleLength(view, Target!.Position);

        // Near the origin, the smallest movement would change the scale by far too much.
        var minDistance = length / 20;
        grabbedAt = MathF.Max(view.AlongLine(pointer, Target.Position, Direction(handle.Axis)) ?? length, minDistance);
    }

    /// <summary>Returns a scale without its sign, which is negative if the object is mirrored. At least MinScale.</summary>
    private static float Magnitude(float scale) => MathF.Max(MathF.Abs(scale), MinScale);

    private Vector3 Direction(int axis) => Rotation * UnitAxis(axis);
}
