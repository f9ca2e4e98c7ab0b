using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>The button in a race that makes the way in which the device is held now neutral.</summary>
public sealed class CalibrateButton : Component, IView
{
    private const float Radius = 56;

    /// <summary>Above the lane of the hint that speaks of it.</summary>
    private const float AboveMiddle = 220;

    void IView.Build() => this.At(Corner.Left, Space.Large, AboveMiddle, 2 * Radius, 2 * Radius).Holds(
        RoundButton(GoogleIcons.screen_rotation, Radius).Fill().Does(static () => SceneManager.Find<GyroControl>()!.CacheReference()));
}
