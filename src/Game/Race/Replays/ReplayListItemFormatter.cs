using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>A row with the name of a replay's player. While the player is chosen, it has the player's colour.</summary>
public sealed class ReplayListItemFormatter : ValueFormatter
{
    private Shape dot = null!;
    private Label text = null!;

    public static ListViewItem MakeRow()
    {
        var dot = Box(Color.White, Shape.Pill).Stroked(Color.White, Style.Stroke).Sized(40, 40);
        var text = ListViewItem.Tinted(Text("", Style.SmallButton).WithoutMarkup().Shrinking().Stretching());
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
