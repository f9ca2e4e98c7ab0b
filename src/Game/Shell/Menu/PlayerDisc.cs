using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>A player's button in the main menu: coloured with a check mark if the player takes part, or else dark with a plus.</summary>
public sealed class PlayerDisc : ValueFormatter
{
    private const float Size = 120;
    private const float MarkSize = 44;

    private static readonly TextStyle nameStyle = new(static () => Style.DisplayFont, 48, 4);

    private TintStateFormatter face = null!;
    private TintStateFormatter lip = null!;
    private Label playerName = null!;

    /// <summary>Creates the round button for one player, with a small check mark or plus in the corner.</summary>
    public static ListViewItem MakeRow()
    {
        var row = Element<ListViewItem>("Player").Sized(Size, Size).WithSound("toggle");
        var disc = row.SceneObject.AddComponent<PlayerDisc>();

        // The player isn't known yet. OnValueChanged sets the "on" colours of the lip and the face later.
        var lip = row.Add(Box(default, Shape.Pill).Fill(bottom: -Style.Lip));
        disc.lip = Tint(lip, off: Color.Clear, on: Color.Clear);
        var face = row.Add(Box(default, Shape.Pill).Stroked(Color.White, 6).Fill());
        disc.face = Tint(face, off: Style.Ink1.WithAlpha(0.7f), on: Color.Clear);
        disc.playerName = row.Add(Text("", nameStyle, align: TextAlign.Center).Fill());
        FocusRing.Attach(row, Shape.Pill, Style.Lip);

        var mark = row.Add(Box(default, Shape.Pill).Stroked(Color.White, Style.Stroke).At(Corner.TopRight, -8, -8, MarkSize, MarkSize));
        Tint(mark, off: Style.Ink0, on: Color.White);
        Tint(mark.Add(Icon(GoogleIcons.add, 32).Fill()), off: Color.White, on: Color.Clear);
        Tint(mark.Add(Icon(GoogleIcons.check, 32).Fill()), off: Color.Clear, on: Style.OnPaper);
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

    /// <summary>Sets the colours of a graphic for inactive players (off) and for those who take part (on).</summary>
    private static TintStateFormatter Tint(Graphic graphic, Color off, Color on) =>
        TintStateFormatter.Attach(graphic, normal: off, highlighted: off, selected: on);
}
