using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Arranges the children of a rectangle in a grid that fills it.</summary>
public sealed class GridToFit : Component
{
    /// <summary>Number of columns and rows. Further children are placed in additional rows below the rectangle.</summary>
    [field: Stored]
    public Vector2 Dimensions
    {
        get;
        set
        {
            field = value;
            Arrange();
        }
    }

    [field: Stored]
    public Vector2 Spacing
    {
        get;
        set
        {
            field = value;
            Arrange();
        }
    }

    protected override void OnEnable() => Arrange();

    protected override void OnRectChanged() => Arrange();

    protected override void OnChildrenChanged() => Arrange();

    /// <summary>Places the children in the cells, row by row from the top left.</summary>
    private void Arrange()
    {
        var columns = (int)Dimensions.x;
        if (!Running || columns < 1 || Dimensions.y <= 0) return;

        var rect = (RectTransform)Transform;
        var cell = (rect.Size - (Dimensions - Vector2.One) * Spacing) / Dimensions;
        for (var i = 0; i < rect.ChildCount; i++)
        {
            if (rect.GetChild(i) is not RectTransform child) continue;
            var (column, row) = (i % columns, i / columns);
            child.AnchorMin = child.AnchorMax = Ui.Corner.TopLeft;
            child.Pivot = Ui.Corner.Center;

            // Centres the child in its cell plus one gap, so the whole grid is shifted right and down by half a gap.
            child.AnchoredPosition = new Vector2((column + 0.5f) * (cell.x + Spacing.x), -(row + 0.5f) * (cell.y + Spacing.y));
            child.SizeDelta = cell;
        }
    }
}
