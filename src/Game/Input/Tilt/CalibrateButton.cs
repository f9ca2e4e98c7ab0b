using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>A button in a race that makes the device's current tilt the neutral one.</summary>
public sealed class CalibrateButton : Component, IView
{
    private const float Radius = 56;

    /// <summary>High enough to leave room for the hint that explains this button.</summary>
    private const float AboveMiddle = 220;

    void IView.Build() => this.At(Corner.Left, Space.Large, AboveMiddle, 2 * Radius, 2 * Radius).Holds(
        RoundButton(GoogleIcons.screen_rotation, Radius).Fill()
            .WhenClicked(static () => SceneManager.Find<GyroControl>()!.CacheReference()));
}
