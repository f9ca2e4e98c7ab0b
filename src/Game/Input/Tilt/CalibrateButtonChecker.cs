using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>Shows the calibration button while a player of the race steers by tilting and the option "experimental tilt" is on.</summary>
public sealed class CalibrateButtonChecker : Component, IView
{
    private const int CursorPriority = 2;

    private CalibrateButton Wrap = null!;

    void IView.Build() => this.OnLayer(UiLayer.Race).Holds(Wrap = View<CalibrateButton>().Hidden());

    protected override void Update() => Show(Context.Settings.GyroSettings.Experimental && SomebodyTilts());

    protected override void OnDisable() => Show(false);

    /// <summary>Shows or hides the button, and with it the cursor, so that it can be clicked with a mouse.</summary>
    private void Show(bool shown)
    {
        if (shown == Wrap.SceneObject.Active) return;
        Wrap.SceneObject.Active = shown;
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
