using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>A button as large as a card, with a glyph in place of a picture.</summary>
public static class SignCard
{
    public static OldButton Create(string icon, string text, ButtonLook? look = null)
    {
        using var hold = Waking.HoldBack();
        var button = PushButton(icon, text, look, Style.LargeButton, Card.Radius);
        button.IconSize = 160;
        button.Content!.Holds(Column(gap: Space.Wide, button.IconLabel, button.TextLabel));
        return button;
    }

    /// <summary>For what leads away from the cards beside it.</summary>
    public static OldButton Outlined(string icon, string text) => Create(icon, text, ButtonLook.Dark).With(button =>
    {
        button.Depth = 0;
        button.Face!.Stroked(Style.Text2, Style.Stroke);
    });
}
