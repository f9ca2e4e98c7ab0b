using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>Puts elements side by side or below each other.</summary>
public abstract class LineLayout : LayoutGroup
{
    [field: Stored]
    public float Spacing
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Whether the layout sets the width of its elements. If not, they keep their current width.</summary>
    [field: Stored]
    public bool ControlWidth
    {
        get;
        set => Change(ref field, value);
    } = true;

    [field: Stored]
    public bool ControlHeight
    {
        get;
        set => Change(ref field, value);
    } = true;

    /// <summary>Distributes extra width among all elements, including those with a flexible width of 0.</summary>
    [field: Stored]
    public bool ExpandWidth
    {
        get;
        set => Change(ref field, value);
    }

    [field: Stored]
    public bool ExpandHeight
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>If there isn't enough room, shortens only the longest elements instead of all.</summary>
    [field: Stored]
    public bool ShortenLongest
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>The axis along which the elements follow each other.</summary>
    private protected abstract int Along { get; }

    private bool ControlsSize(int axis) => axis == 0 ? ControlWidth : ControlHeight;

    private bool Expands(int axis) => axis == 0 ? ExpandWidth : ExpandHeight;

    /// <summary>How much room the element asks for.</summary>
    private (float Minimum, float Preferred, float Flexible) WishesOf(RectTransform element, int axis)
    {
        if (!ControlsSize(axis))
        {
            var size = element.Size[axis];
            return (size, size, Expands(axis) ? 1 : 0);
        }

        var flexible = Layout.FlexibleOf(element, axis);
        if (Expands(axis)) flexible = MathF.Max(flexible, 1);
        return (Layout.MinimumOf(element, axis), Layout.PreferredOf(element, axis), flexible);
    }

    /// <summary>Along the line, the wishes of all elements add up. Across it, the largest wish counts.</summary>
    private protected override (float Minimum, float Preferred, float Flexible) MeasureElements(int axis)
    {
        var minimum = 0f;
        var preferred = 0f;
        var flexible = 0f;
        foreach (var element in Elements)
        {
            var wishes = WishesOf(element, axis);
            if (axis == Along)
            {
                minimum += wishes.Minimum + Spacing;
                preferred += wishes.Preferred + Spacing;
                flexible += wishes.Flexible;
            }
            else
            {
                minimum = MathF.Max(minimum, wishes.Minimum);
                preferred = MathF.Max(preferred, wishes.Preferred);
                flexible = MathF.Max(flexible, wishes.Flexible);
            }
        }

        // There is no spacing after the last element.
        var edges = Padding.Sum(axis) - (axis == Along && Elements.Count > 0 ? Spacing : 0);
        return (minimum + edges, preferred + edges, flexible);
    }

    private protected override void ArrangeElements(int axis)
    {
        if (axis == Along) ArrangeAlong(axis);
        else ArrangeAcross(axis);
    }

    /// <summary>
    /// Places the elements across the line: vertically in a row, and horizontally in a column. They get their preferred size, as far as
    /// there is room. Flexible elements fill the whole room.
    /// </summary>
    private void ArrangeAcross(int axis)
    {
        var room = Rect.Size[axis] - Padding.Sum(axis);
        foreach (var element in Elements)
        {
            var wishes = WishesOf(element, axis);
            var maximum = MathF.Max(wishes.Minimum, wishes.Flexible > 0 ? room : wishes.Preferred);
            var size = ControlsSize(axis) ? Math.Clamp(room, wishes.Minimum, maximum) : element.Size[axis];
            element.PlaceFromTopLeft(axis, PaddingBefore(axis) + RoomBefore(axis, room - size), size);
        }
    }

    /// <summary>Places the elements one after the other, and distributes the room among them.</summary>
    private void ArrangeAlong(int axis)
    {
        var room = Rect.Size[axis];
        var minimum = Minimum(axis);
        var preferred = Preferred(axis);
        var flexible = Flexible(axis);

        // If there is more room than the elements prefer, flexible elements share the rest.
        var freeRoom = room - preferred;
        var extraPerFlexible = freeRoom > 0 && flexible > 0 ? freeRoom / flexible : 0;

        // If there is less room than they prefer, either the longest elements are shortened, or all shrink evenly towards their minimum.
        var limitsLength = ShortenLongest && freeRoom < 0;
        var maximum = limitsLength ? LongestThatFits(axis) : float.PositiveInfinity;
        var growth = preferred > minimum ? Math.Clamp((room - minimum) / (preferred - minimum), 0, 1) : 1;

        var isFilled = extraPerFlexible > 0 || freeRoom < 0;
        var position = PaddingBefore(axis) + (isFilled ? 0 : RoomBefore(axis, freeRoom));
        foreach (var element in Elements)
        {
            var wishes = WishesOf(element, axis);

            // From the minimum (growth = 0) to the preferred length (growth = 1), and beyond that only if there is extra room.
            var evenLength = wishes.Minimum + (wishes.Preferred - wishes.Minimum) * growth + wishes.Flexible * extraPerFlexible;
            var length = limitsLength ? MathF.Min(wishes.Preferred, maximum) : evenLength;
            var size = ControlsSize(axis) ? length : element.Size[axis];
            element.PlaceFromTopLeft(axis, position + RoomBefore(axis, length - size), size);
            position += length + Spacing;
        }
    }

    /// <summary>The length to which the longest elements must be shortened so that all fit.</summary>
    private float LongestThatFits(int axis)
    {
        var room = Rect.Size[axis] - Padding.Sum(axis) - Spacing * (Elements.Count - 1);
        var remaining = Elements.Count;
        foreach (var length in Elements.Select(element => WishesOf(element, axis).Preferred).Order())
        {
            // From here on, the elements are too long, and share the remaining room equally.
            if (length * remaining > room) break;
            room -= length;
            remaining--;
        }

        return MathF.Max(0, room / Math.Max(1, remaining));
    }
}

/// <summary>Side by side, from left to right.</summary>
public sealed class RowLayout : LineLayout
{
    private protected override int Along => 0;
}

/// <summary>Below each other, from top to bottom.</summary>
public sealed class ColumnLayout : LineLayout
{
    private protected override int Along => 1;
}
