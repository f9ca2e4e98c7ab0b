using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Race;

/// <summary>The round buttons on both sides of the results: back, again, on.</summary>
public sealed class RaceUiResultsNavigation : Component
{
    private const float SmallRadius = 68;
    private const float LargeRadius = 76;

    /// <summary>The rows that slide in with their buttons.</summary>
    public SideButtonAnimation leftNavContainer = null!;
    public SideButtonAnimation rightNavContainer = null!;

    public void AddNavLeft(Action callback, string icon, bool focus) =>
        SetupButton(leftNavContainer.AddRoundButton(icon, SmallRadius), SmallRadius, callback, focus);

    public void AddNavRight(Action callback, string icon, bool focus) =>
        SetupButton(rightNavContainer.AddRoundButton(icon, LargeRadius, ButtonLook.Confirm), LargeRadius, callback, focus);

    private static void SetupButton(OldButton button, float radius, Action callback, bool focus)
    {
        button.Sized(radius * 2, radius * 2).OnClick += callback;
        UiNavElement.For(button).PreSelected = focus;
    }

    public void Show()
    {
        leftNavContainer.Show(animate: true);
        rightNavContainer.Show(animate: true);

        // The hands are still on the keys; whoever takes the mouse needs no mark.
        EventSystem.Navigating = true;
    }
}
