using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Creates buttons that have the size and shape of the cards beside them.</summary>
public static class SignCard
{
    private const float IconSize = 160;

    /// <summary>Creates a button that looks like a level card. It shows an icon until its hidden slideshow is activated.</summary>
    public static OldButton Pictured(string icon, string text)
    {
        // Delays Awake() of the new components until the button is complete.
        using var hold = Waking.DeferAwake();
        var button = PushButton(null, text, radius: Card.Radius);
        button.GetComponent<RowLayout>()!.Padded(new Padding(Card.Radius, 0)).Aligned(Corner.BottomLeft);
        button.Content!.Sized(height: Card.SmallBar);

        // Slightly smaller than the radius of the button. Otherwise, the button's white background would be visible at the corners.
        const float radius = Card.Radius - Style.Stroke / 2;
        var pictureArea = button.Add(Box(Style.Ink3, radius).Fill(bottom: Card.SmallBar).OutsideLayout());
        pictureArea.RoundCorners = Corners.Top;
        pictureArea.RaycastTarget = false;
        pictureArea.Holds(
            Icon(icon, IconSize).Fill(),
            View<Slideshow>().Rounded(radius, Corners.Top).Fill().Hidden());
        return button;
    }

    /// <summary>Creates a dark button with an outline, to set it apart from the cards. The workshop's button looks like this.</summary>
    public static OldButton Outlined(string icon, string text)
    {
        // Delays Awake() of the new components until the button is complete.
        using var hold = Waking.DeferAwake();
        var button = PushButton(icon, text, ButtonLook.Dark, Style.LargeButton, Card.Radius);
        button.IconSize = IconSize;
        button.Content!.Holds(Column(gap: Space.Wide, button.IconLabel, button.TextLabel));
        button.Depth = 0;
        button.Face!.Stroked(Style.Text2, Style.Stroke);
        return button;
    }
}
