using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Lets the user choose one of a few values from a drop-down list. Setting the value in code raises no event.</summary>
public sealed class Combobox : PickerField
{
    private const int MostRowsSeen = 10;
    private const float WidestList = 800;

    private object? typed;

    public Combobox<T> As<T>() => TypedView.Of(this, ref typed, () => new Combobox<T>(this));

    protected override string OwnText(object value) => base.OwnText(value).ToUpperInvariant();

    protected override void Open(List<object?> values)
    {
        var popup = View<ContextDialog>().Named("Drop-down");
        popup.Anchor = this;
        popup.OnBackgroundClicked += popup.Close;
        popup.Offsets = Vector4.Zero;

        var column = Column(gap: 0).Padded(Look.IsWork ? Space.Tiny : Space.Small);
        var list = ListView.On(column, MakeRow);
        list.List.Value = values;
        list.Values.Value = [Selected.Value];
        list.OnItemClicked += value => popup.Closing(() => Pick(value))();

        var area = Neighbours.AreaOf(this.Rect());
        var scale = popup.Transform.LossyScale.x;
        var edges = column.Padding.Sum(0);
        var widestText = list.Rows.Max(row => row.GetComponentInChildren<Label>()!.PreferredWidth);
        var rowsSeen = values.Count > MostRowsSeen ? MostRowsSeen - 0.5f : values.Count;
        var height = edges + rowsSeen * list.Rows[0].GetComponent<LayoutElement>()!.PreferredHeight;
        popup.Width = MathF.Max(area.width / scale, MathF.Min(WidestList, widestText + edges + 2 * Look.FieldMargin + 1));
        popup.Body = Scroll(column).Sized(height: height).Transform;

        var needed = (height + Look.Stroke) * scale;
        var fitsOnlyAbove = area.YMin < needed && area.YMax + needed < Screen.Height;
        popup.Move(new Vector3(area.XMin, fitsOnlyAbove ? area.YMax + needed : area.YMin - Look.Stroke * scale));
        (list.Rows.FirstOrDefault(row => row.IsChosen) ?? list.Rows[0]).SelectAndReveal();
    }

    private void Pick(object? value)
    {
        if (Equals(value, Selected.Value)) return;
        Selected.Value = value;
        Choice.Announce(value);
    }
}
