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

            // The last column needs no spacing after it, and a column that just fits must not be lost by rounding.
            const float roundingError = 0.01f;
            var pitch = CellSize.x + Spacing.x;
            var room = Rect.Size.x - Padding.Sum(0) + Spacing.x;
            return pitch > 0 ? Math.Max(1, (int)((room + roundingError) / pitch)) : 1;
        }
    }

    private static float LengthOf(int cells, float cellSize, float spacing) => cells == 0 ? 0 : cells * (cellSize + spacing) - spacing;

    private int RowsFor(int columns) => (Elements.Count + columns - 1) / columns;

    private protected override (float Minimum, float Preferred, float Flexible) MeasureElements(int axis)
    {
        // -1 means that other components of the object decide whether it takes extra space; see ILayoutSized.
        const float flexible = -1;
        if (axis == 0)
        {
            // Without a fixed number of columns, the minimum is one column, and the preferred form is a square grid.
            var minimumColumns = Columns > 0 ? Math.Min(Columns, Elements.Count) : 1;
            var preferredColumns = Columns > 0 ? minimumColumns : (int)MathF.Ceiling(MathF.Sqrt(Elements.Count));
            var minimum = LengthOf(minimumColumns, CellSize.x, Spacing.x) + Padding.Sum(0);
            var preferred = LengthOf(preferredColumns, CellSize.x, Spacing.x) + Padding.Sum(0);
            return (minimum, preferred, flexible);
        }

        var height = LengthOf(RowsFor(ShownColumns), CellSize.y, Spacing.y) + Padding.Sum(1);
        return (height, height, flexible);
    }

    private protected override void ArrangeElements(int axis)
    {
        var columns = ShownColumns;
        var cells = axis == 0 ? Math.Min(columns, Elements.Count) : RowsFor(columns);
        var freeRoom = Rect.Size[axis] - Padding.Sum(axis) - LengthOf(cells, CellSize[axis], Spacing[axis]);
        var start = PaddingBefore(axis) + RoomBefore(axis, freeRoom);
        for (var i = 0; i < Elements.Count; i++)
        {
            var cell = axis == 0 ? i % columns : i / columns;
            Elements[i].PlaceFromTopLeft(axis, start + cell * (CellSize[axis] + Spacing[axis]), CellSize[axis]);
        }
    }
}
