using Newtonsoft.Json;
using Rollendra.Game.Data;

namespace Rollendra.Game.Shell;

/// <summary>The commands of the debug console that change or export stored data.</summary>
public static class DeveloperCommands
{
    /// <summary>The time that is recorded for each level, in seconds. Any recorded time makes a level count as finished.</summary>
    private const float RecordedTime = 999;

    public static void DeletePreferencesAndExit()
    {
        PlatformStore.DeleteAll();
        PlatformStore.Save();
        Application.RequestQuit();
    }

    public static void ExportProgress() => SafeFile.Write(
        Path.Combine(Application.DataFolder, "ProgressExport.json"),
        JsonConvert.SerializeObject(Context.Instance.GameProgressManager.GameProgress.Value, Formatting.Indented));

    public static void UnlockAll()
    {
        var data = Context.Instance;
        foreach (var progress in data.GameProgressManager.Managers.Values)
            foreach (var level in progress.Campaign.AllLevels) progress.GetLevelResult(level.Name!)?.Time = RecordedTime;

        data.GameProgressManager.Save();
        data.LevelManager.Reload();
        foreach (var skin in data.SkinManager.Skins) data.SkinManager.UnlockSkin(skin.Name);
    }
}
