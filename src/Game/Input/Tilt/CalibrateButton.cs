using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>The button in a race that makes the way in which the device is held now neutral.</summary>
public sealed class CalibrateButton : Component, IView
{
    private const int CursorPriority = 2;
    private const float Radius = 56;

    /// <summary>Above the lane of the hint that speaks of it.</summary>
    private const float AboveMiddle = 220;

    private OldButton button = null!;

    void IView.Build() => this.OnLayer(UiLayer.Race).Holds(
        button = RoundButton(GoogleIcons.screen_rotation, Radius).At(Corner.Left, Space.Large, AboveMiddle, 2 * Radius, 2 * Radius)
            .Does(static () => SceneManager.Find<GyroControl>()!.CacheReference()).Hidden());

    protected override void Update() => Show(Context.Settings.GyroSettings.Experimental && SomebodyTilts());

    protected override void OnDisable() => Show(false);

    /// <summary>Where there is a mouse, it must be able to click.</summary>
    private void Show(bool shown)
    {
        if (shown == button.SceneObject.Active) return;
        button.SceneObject.Active = shown;
        if (shown) CursorManager.Instance.Add(SceneObject, CursorPriority, cursorVisble: true);
        else CursorManager.Instance?.Remove(SceneObject);
    }

    private static bool SomebodyTilts()
    {
        foreach (var player in GameManager.Instance?.Settings?.Players ?? [])
        {
            if (player.ActorType != ActorType.Player || !Context.Settings.Input.TryGetValue(player.Slot, out var chosen)) continue;
            if (chosen.InputDevices.Exists(static device => device.name == SteeringDevices.Gyro.Name)) return true;
        }

        return false;
    }
}
