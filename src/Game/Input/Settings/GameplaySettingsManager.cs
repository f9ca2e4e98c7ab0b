/*
 * Exposes gameplay, camera and display choices from the settings record as bindings. Each getter
 * and setter goes through Settings at the moment it is called, so the bindings keep working on the
 * current record after loading has replaced it.
 */
using Rollendra.Game.Race;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Input;

/// <summary>The options for gameplay. They have no callbacks: the game reads <see cref="AppSetttings"/> when it needs them.</summary>
public sealed class GameplaySettingsManager : SettingsGroup
{
    /// <summary>
    /// The properties have no setters, so each one must be assigned here; one left out would stay
    /// null.
    /// </summary>
    public GameplaySettingsManager()
    {
        // Stores the value unchecked. The range is enforced when AppSetttings is deserialized,
        // where for example 1.5 gives way to the default scale.
        UiScale = Option(() => Settings.CanvasScale, value => Settings.CanvasScale = value);
        ShowErrors = Option(() => Settings.ShowErrors, value => Settings.ShowErrors = value);
        CameraMode = Option(() => Settings.CameraMode, value => Settings.CameraMode = value);
        InstantStart = Option(() => Settings.InstantStart, value => Settings.InstantStart = value);
        RealisticHandling = Option(() => Settings.RealisticHandling, value => Settings.RealisticHandling = value);
        ShowInputHelp = Option(() => Settings.ShowInputHelp, value => Settings.ShowInputHelp = value);
        HintsEnabled = Option(() => Settings.HintsEnabled, value => Settings.HintsEnabled = value);
        DebugStatsEnabled = Option(() => Settings.DebugStatsEnabled, value => Settings.DebugStatsEnabled = value);
    }

    /// <summary>From 0 to 1.</summary>
    public PropertyBinding<float> UiScale { get; }
    public PropertyBinding<bool> ShowErrors { get; }
    public PropertyBinding<CameraManager.Mode> CameraMode { get; }
    public PropertyBinding<bool> InstantStart { get; }
    public PropertyBinding<bool> RealisticHandling { get; }
    public PropertyBinding<bool> ShowInputHelp { get; }
    public PropertyBinding<bool> HintsEnabled { get; }
    public PropertyBinding<bool> DebugStatsEnabled { get; }
}
