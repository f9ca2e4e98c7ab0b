using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Formats a list item that shows a player of a replay. The item has the player's colour while it is selected.</summary>
public sealed class ReplayListItemFormatter : ValueFormatter
{
    private Shape dot = null!;
    private Label text = null!;

    public static ListViewItem MakeRow()
    {
        var dot = Box(Color.White, Shape.Pill).Stroked(Color.White, Style.Stroke).Sized(40, 40);

        // The label fills the row. A long name gets a smaller font.
        var label = Text("", Style.SmallButton).WithoutMarkup().Shrinking().Stretching();
        var text = ListViewItem.Tinted(label);
        var row = ListViewItem.Create(dot, text).Sized(height: 72);
        var formatter = row.SceneObject.AddComponent<ReplayListItemFormatter>();
        formatter.dot = dot;
        formatter.text = text;
        return row;
    }

    public override void OnValueChanged(object? value)
    {
        if (value is not Player player) return;

        var color = Extensions.hexToColor(player.Color);
        dot.Color = color;
        text.Text = player.Name?.ToUpperInvariant() ?? "";
        text.GetComponent<TintStateFormatter>()!.SelectedColor = Style.TextOn(color);

        var tint = GetComponent<TintStateFormatter>()!;
        tint.HighlightedColor = Color.Lerp(tint.DefaultColor, color, 0.5f);
        tint.SelectedColor = color;
    }
}
