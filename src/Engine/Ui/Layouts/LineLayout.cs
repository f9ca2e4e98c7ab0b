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

    /// <summary>Whether elements get the width that they ask for. Otherwise they keep their own.</summary>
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

    /// <summary>Shares left-over width among all elements, also those that don't ask for it.</summary>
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

    /// <summary>Whether only the longest elements are shortened when room is short. Otherwise all of them are.</summary>
    [field: Stored]
    public bool ShortenLongest
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>The axis along which the elements follow each other.</summary>
    private protected abstract int Along { get; }

    private bool Controls(int axis) => axis == 0 ? ControlWidth : ControlHeight;

    private bool Expands(int axis) => axis == 0 ? ExpandWidth : ExpandHeight;

    private (float Minimum, float Preferred, float Flexible) WishesOf(RectTransform element, int axis)
    {
        if (!Controls(axis))
        {
            var size = element.Size[axis];
            return (size, size, Expands(axis) ? 1 : 0);
        }

        var flexible = Layout.FlexibleOf(element, axis);
        return (Layout.MinimumOf(element, axis), Layout.PreferredOf(element, axis), Expands(axis) ? MathF.Max(flexible, 1) : flexible);
    }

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

        var edges = Padding.Sum(axis) - (axis == Along && Elements.Count > 0 ? Spacing : 0);
        return (minimum + edges, preferred + edges, flexible);
    }

    private protected override void ArrangeElements(int axis)
    {
        if (axis == Along) ArrangeAlong(axis);
        else ArrangeAcross(axis);
    }

    private void ArrangeAcross(int axis)
    {
        var room = Rect.Size[axis] - Padding.Sum(axis);
        foreach (var element in Elements)
        {
            var wishes = WishesOf(element, axis);
            var size = Controls(axis)
                ? Math.Clamp(room, wishes.Minimum, MathF.Max(wishes.Minimum, wishes.Flexible > 0 ? room : wishes.Preferred))
                : element.Size[axis];
            element.PlaceFromTopLeft(axis, PaddingBefore(axis) + Before(axis, room - size), size);
        }
    }

    private void ArrangeAlong(int axis)
    {
        var room = Rect.Size[axis];
        var minimum = Minimum(axis);
        var preferred = Preferred(axis);
        var flexible = Flexible(axis);
        var free = room - preferred;
        var share = free > 0 && flexible > 0 ? free / flexible : 0;
        var part = preferred > minimum ? Math.Clamp((room - minimum) / (preferred - minimum), 0, 1) : 1;
        var longest = ShortenLongest && free < 0 ? LongestThatFits(axis) : float.PositiveInfinity;
        var at = PaddingBefore(axis) + (share > 0 || free < 0 ? 0 : Before(axis, free));
        foreach (var element in Elements)
        {
            var wishes = WishesOf(element, axis);
            var wanted = longest < float.PositiveInfinity
                ? MathF.Min(wishes.Preferred, longest)
                : wishes.Minimum + (wishes.Preferred - wishes.Minimum) * part + wishes.Flexible * share;
            var size = Controls(axis) ? wanted : element.Size[axis];
            element.PlaceFromTopLeft(axis, at + Before(axis, wanted - size), size);
            at += wanted + Spacing;
        }
    }

    private float LongestThatFits(int axis)
    {
        var room = Rect.Size[axis] - Padding.Sum(axis) - Spacing * (Elements.Count - 1);
        var left = Elements.Count;
        foreach (var length in Elements.Select(element => WishesOf(element, axis).Preferred).Order())
        {
            if (length * left > room) break;
            room -= length;
            left--;
        }

        return MathF.Max(0, room / Math.Max(1, left));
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
