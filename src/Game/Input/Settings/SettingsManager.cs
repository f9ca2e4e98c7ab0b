/*
 * Owns one instance of each settings group and applies their options to the running game, when the
 * singleton awakes and again whenever the settings data reports a load.
 */
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>All options, as screens show and change them.</summary>
public sealed class SettingsManager : Singleton<SettingsManager>
{
    public AudioSettingsManager AudioSettingsManager { get; } = new();
    public VideoSettingsManager VideoSettingsManager { get; } = new();
    public GameplaySettingsManager GameplaySettingsManager { get; } = new();
    public InputSettingsManager InputSettingsManager { get; } = new();
    public BuilderSettingsManager BuilderSettingsManager { get; } = new();

    protected override void OnSingletonAwake()
    {
        Refresh();
        Context.Instance.SettingsDataManager.Settings.OnLoad += Refresh;
    }

    private void Refresh()
    {
        // A group has to be listed here as well, or its stored options are not applied at startup
        // or after a load.
        SettingsGroup[] groups =
            [AudioSettingsManager, VideoSettingsManager, GameplaySettingsManager, InputSettingsManager, BuilderSettingsManager];
        foreach (var group in groups) group.Refresh();
    }
}
