using Rollendra.Engine.Input;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Input;

/// <summary>The options for the devices that the players steer with.</summary>
public sealed class InputSettingsManager : SettingsGroup
{
    /// <summary>The human players of the current level. Null outside levels.</summary>
    private static List<PlayerSlot>? humansInLevel;

    static InputSettingsManager() => Application.Ended += static () => humansInLevel = null;

    public InputSettingsManager()
    {
        DeviceTilt = Option(() => Settings.GyroSettings.DeviceTilt, value => Settings.GyroSettings.DeviceTilt = value, Apply);
        ExperimentalTilt = Option(() => Settings.GyroSettings.Experimental, value => Settings.GyroSettings.Experimental = value, Apply);
    }

    /// <summary>The player whose devices are being set up. The slot None stands for all players. Not stored.</summary>
    public PropertyBinding<PlayerSlot> Player { get; } = new();

    /// <summary>The device that is being set up. Not stored.</summary>
    public PropertyBinding<InputController?> SelectedInput { get; } = new();

    /// <summary>The neutral forward tilt in degrees.</summary>
    public PropertyBinding<float> DeviceTilt { get; }
    public PropertyBinding<bool> ExperimentalTilt { get; }

    public CustomController GyroController => SteeringDevices.Gyro;
    public CustomController JoystickController => SteeringDevices.Of(Player.Value).Joystick;
    public CustomController SwipeController => SteeringDevices.Of(Player.Value).Swipe;

    /// <summary>Shares the devices among the human players of a level or, if null, among the players who are set for races.</summary>
    public static void ShareAmong(IEnumerable<Player>? players)
    {
        humansInLevel = players?.Where(player => player.ActorType == ActorType.Player).Select(player => player.Slot).ToList();
        if (Context.Settings != null) Apply();
    }

    public static void ApplyAndSave()
    {
        Apply();
        Context.Instance.SettingsDataManager.Save();
    }

    /// <summary>Gives the players their devices. Call this when the chosen devices or the racing players have changed.</summary>
    public static void Apply()
    {
        TiltSteering.DeviceTilt = Settings.GyroSettings.DeviceTilt;
        TiltSteering.Experimental = Settings.GyroSettings.Experimental;

        var chosenDevices = new Dictionary<PlayerSlot, IReadOnlyList<InputDevice>>();
        foreach (var (slot, input) in Settings.Input) chosenDevices.Add(slot, [.. input.InputDevices]);
        PlayerControls.Apply(new PlayerControlSettings
        {
            Racing = humansInLevel ?? Settings.RaceSettings,
            Chosen = chosenDevices,
            ChangedMaps = Settings.ControllerMaps,
        });
    }
}
