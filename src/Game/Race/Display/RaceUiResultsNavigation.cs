using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>The navigation buttons on both sides of the results: main menu, play again, next level.</summary>
public sealed class RaceUiResultsNavigation : Component, IView
{
    public const string MenuIcon = GoogleIcons.exit_to_app;
    public const string AgainIcon = GoogleIcons.refresh;
    public const string NextIcon = GoogleIcons.navigate_next;

    private const float SmallRadius = 68;
    private const float LargeRadius = 76;

    /// <summary>The rows that contain the buttons and slide in from both sides.</summary>
    private SideButtonAnimation leftNavContainer = null!;
    private SideButtonAnimation rightNavContainer = null!;

    void IView.Build() => this.Fill().Holds(
        leftNavContainer = SideRow(Corner.BottomLeft, bottom: 44),
        rightNavContainer = SideRow(Corner.BottomRight, bottom: 36));

    public void AddNavLeft(Action callback, string icon, bool focus) =>
        SetupButton(leftNavContainer, RoundButton(icon, SmallRadius), callback, focus);

    /// <param name="focus">Whether the button is initially focused and highlighted.</param>
    public void AddNavRight(Action callback, string icon, bool focus) =>
        SetupButton(rightNavContainer, RoundButton(icon, LargeRadius, focus ? ButtonLook.Confirm : null), callback, focus);

    private static void SetupButton(Component row, OldButton button, Action callback, bool focus)
    {
        row.Add(button.WhenClicked(callback));
        UiNavElement.For(button).PreSelected = focus;
    }

    /// <summary>Creates a row of buttons that is hidden outside the screen, and slides in when it is shown.</summary>
    private static SideButtonAnimation SideRow(Vector2 corner, float bottom)
    {
        // The visible row has its pivot in the corner (x = 0 or 1). Shifting the pivot by 2 hides the row two widths further out.
        var hiddenPivot = new Vector2(corner.x == 0 ? 2 : -1, 0);
        var row = Row(gap: Space.Large).At(corner, Space.Page, bottom, 0, 0).FittingContent().Pivoted(hiddenPivot);
        return row.SceneObject.AddComponent<SideButtonAnimation>().With(side => side.pivotTarget = corner);
    }

    public void Show()
    {
        leftNavContainer.Show(animate: true);
        rightNavContainer.Show(animate: true);

        // Highlight the focused button, because the players are probably still using the keyboard. Moving the mouse ends this mode.
        EventSystem.Navigating = true;
    }
}
