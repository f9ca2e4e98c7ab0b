using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Divides a rectangle among its children.</summary>
public sealed class GridToFit : Component
{
    /// <summary>The number of columns and rows. Children that don't fit go into further rows below, with cells of the same size.</summary>
    [field: Stored]
    public Vector2 Dimensions
    {
        get;
        set
        {
            field = value;
            Divide();
        }
    }

    [field: Stored]
    public Vector2 Spacing
    {
        get;
        set
        {
            field = value;
            Divide();
        }
    }

    protected override void OnEnable() => Divide();

    protected override void OnRectChanged() => Divide();

    protected override void OnChildrenChanged() => Divide();

    /// <summary>Puts the children into the cells, row by row from the top left.</summary>
    private void Divide()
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
            child.AnchoredPosition = new Vector2((column + 0.5f) * (cell.x + Spacing.x), -(row + 0.5f) * (cell.y + Spacing.y));
            child.SizeDelta = cell;
        }
    }
}
