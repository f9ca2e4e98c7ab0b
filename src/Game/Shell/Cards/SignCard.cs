using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Buttons as large as the cards they stand among.</summary>
public static class SignCard
{
    private const float IconSize = 160;

    /// <summary>Looks like a level's card. The icon takes the picture's place until the button's hidden slideshow is activated.</summary>
    public static OldButton Pictured(string icon, string text)
    {
        using var hold = Waking.HoldBack();
        var button = PushButton(null, text, radius: Card.Radius);
        button.GetComponent<RowLayout>()!.Padded(new Padding(Card.Radius, 0)).Aligned(Corner.BottomLeft);
        button.Content!.Sized(height: Card.SmallBar);

        // A little less round, or the white face would shine through at the corners.
        const float radius = Card.Radius - Style.Stroke / 2;
        var pictureArea = button.Add(Box(Style.Ink3, radius).Fill(bottom: Card.SmallBar).OutsideLayout());
        pictureArea.RoundCorners = Corners.Top;
        pictureArea.RaycastTarget = false;
        pictureArea.Holds(Icon(icon, IconSize).Fill(), View<Slideshow>().Rounded(radius, Corners.Top).Fill().Hidden());
        return button;
    }

    /// <summary>For a button that doesn't open a campaign or level like the cards beside it, but for example the workshop.</summary>
    public static OldButton Outlined(string icon, string text)
    {
        using var hold = Waking.HoldBack();
        var button = PushButton(icon, text, ButtonLook.Dark, Style.LargeButton, Card.Radius);
        button.IconSize = IconSize;
        button.Content!.Holds(Column(gap: Space.Wide, button.IconLabel, button.TextLabel));
        button.Depth = 0;
        button.Face!.Stroked(Style.Text2, Style.Stroke);
        return button;
    }
}
