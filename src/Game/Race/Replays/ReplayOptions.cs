using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Race;

/// <summary>Commands for replays: save a replay under a new name, open the folder with the replays, and merge several replays.</summary>
public static class ReplayOptions
{
    private const string Save = "save replay";
    private const string ShowFolder = "show replays in explorer";
    private const float ToastSeconds = 3;

    /// <summary>Adds the replay commands to the menu of the results panel.</summary>
    public static void AddTo(RaceResults results, RecordReplaySystem replays)
    {
        results.Options = [Save, ShowFolder];
        results.OnOptionSelected += option =>
        {
            if (option == Save) AskAndSave(replays).Forget();
            if (option == ShowFolder) OpenFolder(replays.FolderPath);
        };
    }

    public static void OpenFolder(string folder) => DialogUiManager.CheckError(null, () =>
    {
        Utils.EnsureDirectory(folder);
        Utils.OpenInExplorer(folder);
    });

    public static async Task AskAndMerge()
    {
        var paths = await Desktop.AskForFiles("Merge Replays", RecordReplaySystem.RootFolder, new FileKind("Replays", "rpl"));
        await Merge(paths);
    }

    public static async Task Merge(string[] paths)
    {
        if (paths.Length > 0) await WriteAndReport(() => Background.Write(() => Path.GetFileName(ReplayFiles.Merge(paths))));
    }

    private static async Task AskAndSave(RecordReplaySystem replays)
    {
        var name = await DialogUiManager.Instance.TextAsync(GoogleIcons.save, "Save Replay", "replay");
        await WriteAndReport(async () =>
        {
            var writtenName = await replays.SaveReplay(Utils.CheckFileName(name) + ReplayFiles.Extension, overwrite: false);
            return writtenName ?? throw new ArgumentException("Replay file is empty.");
        });
    }

    /// <summary>Writes a file and shows its name to the player, or the error message if it fails.</summary>
    private static async Task WriteAndReport(Func<Task<string>> write)
    {
        try
        {
            var name = await write();
            Toasts.Instance?.Bottom.Show(GoogleIcons.save, "Replay saved", name, ToastSeconds, independentUpdate: true);
        }
        catch (Exception error) when (error is ArgumentException or IOException or UnauthorizedAccessException)
        {
            await DialogUiManager.Instance.ErrorAsync(error.Message);
        }
    }
}
