using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Shows a value as text in the label on the same object. In a <see cref="FilterDialog"/>, the dialog provides the text.</summary>
public sealed class SelectFormatter : ValueFormatter
{
    /// <summary>Creates the default row of a picker.</summary>
    public static ListViewItem MakeRow()
    {
        const float largeRowHeight = 64;
        var theme = UiTheme.Current;
        var label = ListViewItem.Tinted(Text("", theme.FieldText).WithoutMarkup().Shrinking().Stretching());
        label.SceneObject.AddComponent<SelectFormatter>();
        var row = ListViewItem.Create(label).Sized(height: theme.IsEditor ? theme.FieldHeight : largeRowHeight);
        row.GetComponent<RowLayout>()!.Padding = new Padding(theme.FieldMargin, 0);
        row.GetComponent<TintStateFormatter>()!.DefaultColor = Color.Clear;
        return row;
    }

    public override void OnValueChanged(object? value) =>
        GetComponent<Label>()!.Text = GetComponentInParent<FilterDialog>()?.TextOf(value) ?? $"{value}";
}
