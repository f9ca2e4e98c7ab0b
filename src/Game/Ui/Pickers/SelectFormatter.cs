using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Writes an item's text into its own label. In a <see cref="FilterDialog"/>, the dialog decides the text.</summary>
public sealed class SelectFormatter : ValueFormatter
{
    /// <summary>The usual row of a picker.</summary>
    public static ListViewItem MakeRow()
    {
        var theme = UiTheme.Current;
        var label = ListViewItem.Tinted(Text("", theme.FieldText).WithoutMarkup().Shrinking().Stretching());
        label.SceneObject.AddComponent<SelectFormatter>();
        var row = ListViewItem.Create(label).Sized(height: theme.IsWork ? theme.FieldHeight : 64);
        row.GetComponent<RowLayout>()!.Padding = new Padding(theme.FieldMargin, 0);
        row.GetComponent<TintStateFormatter>()!.DefaultColor = Color.Clear;
        return row;
    }

    public override void OnValueChanged(object? value) =>
        GetComponent<Label>()!.Text = GetComponentInParent<FilterDialog>()?.TextOf(value) ?? $"{value}";
}
