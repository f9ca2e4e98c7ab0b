using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>A player's disc in the main menu: coloured, with a check, while the player takes part, else dark with a plus.</summary>
public sealed class PlayerDisc : ValueFormatter
{
    private const float Size = 120;
    private const float MarkSize = 44;

    private static readonly TextStyle nameStyle = new(static () => Style.DisplayFont, 48, 4);

    private TintStateFormatter face = null!;
    private TintStateFormatter lip = null!;
    private Label playerName = null!;

    /// <summary>A round button for one player, with a small mark that says whether the player takes part.</summary>
    public static ListViewItem MakeRow()
    {
        var row = Element<ListViewItem>("Player").Sized(Size, Size).WithSound("toggle");
        var disc = row.SceneObject.AddComponent<PlayerDisc>();

        // OnValueChanged replaces the last colour of these two by the player's own.
        disc.lip = Tint(row.Add(Box(default, Shape.Pill).Fill(bottom: -Style.Lip)), Color.Clear, Color.Clear);
        disc.face = Tint(row.Add(Box(default, Shape.Pill).Stroked(Color.White, 6).Fill()), Style.Ink1.WithAlpha(0.7f), Color.Clear);
        disc.playerName = row.Add(Text("", nameStyle, align: TextAlign.Center).Fill());
        FocusRing.Attach(row, Shape.Pill, Style.Lip);

        var mark = row.Add(Box(default, Shape.Pill).Stroked(Color.White, Style.Stroke).At(Corner.TopRight, -8, -8, MarkSize, MarkSize));
        Tint(mark, Style.Ink0, Color.White);
        Tint(mark.Add(Icon(GoogleIcons.add, 32).Fill()), Color.White, Color.Clear);
        Tint(mark.Add(Icon(GoogleIcons.check, 32).Fill()), Color.Clear, Style.OnPaper);
        return row;
    }

    public override void OnValueChanged(object? value)
    {
        if (value is not PlayerSlot slot) return;
        var color = Extensions.hexToColor(Player.Defaults.First(player => player.Slot == slot).Color);
        playerName.Text = slot.ToString();
        face.HighlightedColor = Color.Lerp(face.DefaultColor, color, 0.5f);
        face.SelectedColor = color;
        lip.SelectedColor = Style.LipOf(color);
    }

    /// <summary>Gives a part of the disc one colour while the player doesn't take part, and another otherwise.</summary>
    private static TintStateFormatter Tint(Graphic part, Color off, Color on) =>
        TintStateFormatter.Attach(part, normal: off, highlighted: off, selected: on);
}
