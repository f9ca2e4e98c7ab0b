using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>Puts elements into cells of one size, row by row.</summary>
public sealed class GridLayout : LayoutGroup
{
    [field: Stored]
    public Vector2 CellSize
    {
        get;
        set => Change(ref field, value);
    } = new(100, 100);

    [field: Stored]
    public Vector2 Spacing
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>If 0, a row gets as many elements as there is room for.</summary>
    [field: Stored]
    public int Columns
    {
        get;
        set => Change(ref field, value);
    }

    private int ShownColumns
    {
        get
        {
            if (Columns > 0) return Columns;
            var pitch = CellSize.x + Spacing.x;
            return pitch > 0 ? Math.Max(1, (int)((Rect.Size.x - Padding.Sum(0) + Spacing.x + 0.01f) / pitch)) : 1;
        }
    }

    private static float Length(int count, float cell, float spacing) => count == 0 ? 0 : count * (cell + spacing) - spacing;

    private protected override (float Minimum, float Preferred, float Flexible) MeasureElements(int axis)
    {
        var columns = ShownColumns;
        if (axis == 0)
        {
            // Without a fixed number of columns, the minimum is one column, and the preferred form is a square grid.
            var least = Columns > 0 ? Math.Min(Columns, Elements.Count) : 1;
            var nice = Columns > 0 ? least : (int)MathF.Ceiling(MathF.Sqrt(Elements.Count));
            return (Length(least, CellSize.x, Spacing.x) + Padding.Sum(0), Length(nice, CellSize.x, Spacing.x) + Padding.Sum(0), -1);
        }

        var height = Length((Elements.Count + columns - 1) / columns, CellSize.y, Spacing.y) + Padding.Sum(1);
        return (height, height, -1);
    }

    private protected override void ArrangeElements(int axis)
    {
        var columns = ShownColumns;
        var count = axis == 0 ? Math.Min(columns, Elements.Count) : (Elements.Count + columns - 1) / columns;
        var start = PaddingBefore(axis) + Before(axis, Rect.Size[axis] - Padding.Sum(axis) - Length(count, CellSize[axis], Spacing[axis]));
        for (var i = 0; i < Elements.Count; i++)
        {
            var place = axis == 0 ? i % columns : i / columns;
            Elements[i].PlaceFromTopLeft(axis, start + place * (CellSize[axis] + Spacing[axis]), CellSize[axis]);
        }
    }
}
