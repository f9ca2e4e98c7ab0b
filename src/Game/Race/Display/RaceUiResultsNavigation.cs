using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>The round buttons on both sides of the results: back to the menu, play again, next level.</summary>
public sealed class RaceUiResultsNavigation : Component, IView
{
    public const string MenuIcon = GoogleIcons.exit_to_app;
    public const string AgainIcon = GoogleIcons.refresh;
    public const string NextIcon = GoogleIcons.navigate_next;

    private const float SmallRadius = 68;
    private const float LargeRadius = 76;

    /// <summary>The rows that slide in with their buttons.</summary>
    private SideButtonAnimation leftNavContainer = null!;
    private SideButtonAnimation rightNavContainer = null!;

    void IView.Build() => this.Fill().Holds(
        leftNavContainer = SideRow(Corner.BottomLeft, bottom: 44),
        rightNavContainer = SideRow(Corner.BottomRight, bottom: 36));

    public void AddNavLeft(Action callback, string icon, bool focus) =>
        SetupButton(leftNavContainer, RoundButton(icon, SmallRadius), callback, focus);

    /// <param name="focus">Whether the button is the suggested next step: it then has the focus from the start, and stands out.</param>
    public void AddNavRight(Action callback, string icon, bool focus) =>
        SetupButton(rightNavContainer, RoundButton(icon, LargeRadius, focus ? ButtonLook.Confirm : null), callback, focus);

    private static void SetupButton(Component row, OldButton button, Action callback, bool focus)
    {
        row.Add(button.WhenClicked(callback));
        UiNavElement.For(button).PreSelected = focus;
    }

    /// <summary>A row that waits outside the screen, and slides in when it is shown.</summary>
    private static SideButtonAnimation SideRow(Vector2 corner, float bottom)
    {
        // The pivot is what lies at the corner, in widths of the row. So the row waits one width beyond the left or right edge.
        var hiddenPivot = new Vector2(corner.x == 0 ? 2 : -1, 0);
        var row = Row(gap: Space.Large).At(corner, Space.Page, bottom, 0, 0).FittingContent().Pivoted(hiddenPivot);
        return row.SceneObject.AddComponent<SideButtonAnimation>().With(side => side.pivotTarget = corner);
    }

    public void Show()
    {
        leftNavContainer.Show(animate: true);
        rightNavContainer.Show(animate: true);

        // Shows which button has the focus, since the players' hands are still on the keys. Moving the mouse hides that again.
        EventSystem.Navigating = true;
    }
}
