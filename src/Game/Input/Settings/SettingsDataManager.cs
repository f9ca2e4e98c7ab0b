using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Holds the settings. Loading replaces the record, so don't keep a reference to it: ask here each time.</summary>
public sealed class SettingsDataManager
{
    public SettingsDataManager(Data<AppSetttings> settings)
    {
        Settings = settings;
        settings.OnSave += KeepCanvasScale;
    }

    public Data<AppSetttings> Settings { get; }

    public AppSetttings Value => Settings.Value;

    public void Load() => Settings.Load();

    public void Save() => Settings.Save();

    /// <summary>The loading screen needs the scale before the settings are loaded.</summary>
    private void KeepCanvasScale()
    {
        FilePreferences.Instance.SetFloat("CanvasScale", Value.CanvasScale);
        FilePreferences.Instance.Save();
    }
}
