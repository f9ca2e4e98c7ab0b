using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Lets the user choose one of a few values from a drop-down list. Setting the value in code raises no event.</summary>
public sealed class Combobox : PickerField
{
    private const int MaxRowsSeen = 10;
    private const float MaxListWidth = 800;

    private object? typed;

    public Combobox<T> As<T>() => TypedView.Of(this, ref typed, () => new Combobox<T>(this));

    protected override string DefaultText(object value) => base.DefaultText(value).ToUpperInvariant();

    /// <summary>Opens the list below the field, or above it if there is more space.</summary>
    protected override void Open(List<object?> values)
    {
        var popup = View<ContextDialog>().Named("Drop-down");
        popup.Anchor = this;
        popup.OnBackgroundClicked += popup.Close;
        popup.Offsets = Vector4.Zero;

        var column = Column(gap: 0).Padded(Theme.IsWork ? Space.Tiny : Space.Small);
        var list = ListView.On(column, MakeRow);
        list.List.Value = values;
        list.Values.Value = [Selected.Value];
        list.OnItemClicked += value => popup.Closing(() => Pick(value)).Invoke();

        var fieldArea = Neighbours.PixelAreaOf(this.Rect());
        var scale = popup.Transform.LossyScale.x;
        var padding = column.Padding.Sum(0);
        var widestText = list.Rows.Max(row => row.GetComponentInChildren<Label>()!.PreferredWidth);

        // Half a row at the end shows that there are more.
        var rowsSeen = values.Count > MaxRowsSeen ? MaxRowsSeen - 0.5f : values.Count;
        var rowHeight = list.Rows[0].GetComponent<LayoutElement>()!.PreferredHeight;
        var height = padding + rowsSeen * rowHeight;
        var neededWidth = widestText + padding + 2 * Theme.FieldMargin + 1;
        popup.Width = MathF.Max(fieldArea.width / scale, MathF.Min(MaxListWidth, neededWidth));
        popup.Body = Scroll(column).Sized(height: height).Transform;

        var neededHeight = (height + Theme.Stroke) * scale;
        var fitsOnlyAbove = fieldArea.YMin < neededHeight && fieldArea.YMax + neededHeight < Screen.Height;
        popup.Move(new Vector3(fieldArea.XMin, fitsOnlyAbove ? fieldArea.YMax + neededHeight : fieldArea.YMin - Theme.Stroke * scale));
        var chosenRow = list.Rows.FirstOrDefault(row => row.IsChosen);
        (chosenRow ?? list.Rows[0]).SelectAndReveal();
    }

    private void Pick(object? value)
    {
        if (Equals(value, Selected.Value)) return;
        Selected.Value = value;
        Choice.ReportChoice(value);
    }
}
