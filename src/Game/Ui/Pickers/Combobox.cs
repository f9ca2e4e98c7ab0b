using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Lets the user choose one of a few values from a drop-down list. Setting the value in code raises no event.</summary>
public sealed class Combobox : PickerField
{
    private const int MaxVisibleRows = 10;
    private const float MaxListWidth = 800;

    private object? typed;

    public Combobox<T> As<T>() => TypedView.Of(this, ref typed, () => new Combobox<T>(this));

    protected override string DefaultText(object value) => base.DefaultText(value).ToUpperInvariant();

    /// <summary>Opens the drop-down list, with the focus on the chosen value.</summary>
    protected override void Open(List<object?> values)
    {
        var popup = View<ContextDialog>().Named("Drop-down");
        popup.Anchor = this;
        popup.OnBackgroundClicked += popup.Close;
        popup.Offsets = Vector4.Zero;

        var column = Column(gap: 0).Padded(Theme.IsEditor ? Space.Tiny : Space.Small);
        var list = ListView.AddTo(column, MakeRow);
        list.List.Value = values;
        list.Values.Value = [Selected.Value];
        list.OnItemClicked += value =>
        {
            // Ignore further choices once the list is closed.
            if (!popup.IsOpen) return;
            popup.Close();
            Pick(value);
        };

        SizeAndPlace(popup, column, list.Rows);
        var chosenRow = list.Rows.FirstOrDefault(row => row.IsChosen);
        (chosenRow ?? list.Rows[0]).SelectAndReveal();
    }

    /// <summary>Puts the column into the pop-up, and places the pop-up below the field, or above it if it only fits there.</summary>
    private void SizeAndPlace(ContextDialog popup, ColumnLayout column, IReadOnlyList<ListViewItem> rows)
    {
        var fieldArea = Neighbours.PixelAreaOf(this.Rect());
        var scale = popup.Transform.LossyScale.x;

        // The list is as wide as its longest text, but not narrower than the field. The extra unit is for rounding errors.
        var longestText = rows.Max(row => row.GetComponentInChildren<Label>()!.PreferredWidth);
        var neededWidth = longestText + column.Padding.Sum(axis: 0) + 2 * Theme.FieldMargin + 1;
        popup.Width = MathF.Max(fieldArea.width / scale, MathF.Min(MaxListWidth, neededWidth));

        // If there are more rows than the maximum, the last visible one is cut in half to show that the list can be scrolled.
        var visibleRows = rows.Count > MaxVisibleRows ? MaxVisibleRows - 0.5f : rows.Count;
        var rowHeight = rows[0].GetComponent<LayoutElement>()!.PreferredHeight;
        var height = column.Padding.Sum(axis: 1) + visibleRows * rowHeight;
        popup.Body = Scroll(column).Sized(height: height).Transform;

        var neededHeight = (height + Theme.Stroke) * scale;
        var fitsOnlyAbove = fieldArea.YMin < neededHeight && fieldArea.YMax + neededHeight < Screen.Height;
        popup.Move(new Vector3(fieldArea.XMin, fitsOnlyAbove ? fieldArea.YMax + neededHeight : fieldArea.YMin - Theme.Stroke * scale));
    }

    private void Pick(object? value)
    {
        if (Equals(value, Selected.Value)) return;
        Selected.Value = value;
        Choice.ReportChoice(value);
    }
}
