using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Race;

/// <summary>The round buttons on both sides of the results: back, again, on.</summary>
public sealed class RaceUiResultsNavigation : Component
{
    private const float SmallRadius = 68;
    private const float LargeRadius = 76;
    private const float Margin = 68;
    private const float Step = 176;

    public RectTransform leftNavContainer = null!;
    public RectTransform rightNavContainer = null!;

    public void AddNavLeft(Action callback, string icon, bool focus) =>
        SetupButton(leftNavContainer, Corner.BottomLeft, SmallRadius, ButtonLook.White, callback, icon, focus);

    public void AddNavRight(Action callback, string icon, bool focus) =>
        SetupButton(rightNavContainer, Corner.BottomRight, LargeRadius, ButtonLook.Confirm, callback, icon, focus);

    private static void SetupButton(RectTransform row, Vector2 corner, float radius, ButtonLook look, Action callback, string icon, bool focus)
    {
        using var hold = Waking.HoldBack();
        var place = row.AddRect("Place").At(corner, Margin + row.ChildCount * Step, Margin - 24, radius * 2, radius * 2);
        var button = place.AddRoundButton(icon, radius, look);
        button.OnClick += callback;
        UiNavElement.For(button).PreSelected = focus;

        // Hidden, the button hangs outside of the screen by its pivot.
        var rect = button.Rect();
        (rect.AnchorMin, rect.AnchorMax) = (Corner.Center, Corner.Center);
        rect.Pivot = new Vector2(corner.x > 0.5f ? -1.5f : 2.5f, 0.5f);
        rect.AnchoredPosition = Vector2.Zero;
        button.SceneObject.AddComponent<SideButtonAnimation>().pivotTarget = Corner.Center;
    }

    public void Show()
    {
        foreach (var button in GetComponentsInChildren<SideButtonAnimation>()) button.Show(animate: true);
    }
}
