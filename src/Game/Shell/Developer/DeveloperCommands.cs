using Newtonsoft.Json;
using Rollendra.Game.Data;

namespace Rollendra.Game.Shell;

/// <summary>What the developer console does to the stored data.</summary>
public static class DeveloperCommands
{
    /// <summary>In seconds. A level counts as finished, and unlocks the next one, once it has any time.</summary>
    private const float UnlockingTime = 999;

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
            foreach (var level in progress.Campaign.AllLevels) progress.GetLevelResult(level.Name!)?.Time = UnlockingTime;

        data.GameProgressManager.Save();
        data.LevelManager.Reload();
        foreach (var skin in data.SkinManager.Skins) data.SkinManager.UnlockSkin(skin.Name);
    }
}
