using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>Puts elements side by side like the words of a text: one that doesn't fit begins a new line.</summary>
public sealed class FlowLayout : LayoutGroup
{
    [field: Stored]
    public float Spacing
    {
        get;
        set => Change(ref field, value);
    }

    private protected override (float Minimum, float Preferred, float Flexible) MeasureElements(int axis)
    {
        if (axis == 0) return (Padding.Sum(0), Padding.Sum(0), 1);
        var height = BreakIntoLines(axisToPlace: null) + Padding.Sum(1);
        return (height, height, 0);
    }

    private protected override void ArrangeElements(int axis) => BreakIntoLines(axisToPlace: axis);

    /// <summary>Returns the height of all lines.</summary>
    /// <param name="axisToPlace">The axis along which the elements are also put into their places. Null for only measuring.</param>
    private float BreakIntoLines(int? axisToPlace)
    {
        var room = MathF.Max(0, Rect.Size.x - Padding.Sum(0));
        var x = 0f;
        var top = 0f;
        var bottom = 0f;
        foreach (var element in Elements)
        {
            var width = MathF.Min(room, Layout.PreferredOf(element, 0));
            var height = Layout.PreferredOf(element, 1);
            if (x > 0 && x + width > room)
            {
                x = 0;
                top = bottom + Spacing;
            }

            if (axisToPlace == 0) element.PlaceFromTopLeft(0, PaddingBefore(0) + x, width);
            if (axisToPlace == 1) element.PlaceFromTopLeft(1, PaddingBefore(1) + top, height);
            x += width + Spacing;
            bottom = MathF.Max(bottom, top + height);
        }

        return bottom;
    }
}
