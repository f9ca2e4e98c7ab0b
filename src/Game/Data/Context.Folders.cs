using System.Text.RegularExpressions;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>The folders and files in which the data is stored.</summary>
public sealed partial class Context
{
    /// <summary>All that any version puts into the data folder. That can be any folder, so nothing else in it may be deleted.</summary>
    private static readonly string[] ownFolders =
        ["Blocks", "Campaigns", "Exports", "Levels", "Replays", "Saves", "Scripts", "Settings", "Temp", "temp"];
    private static readonly string[] ownFiles = ["platform.json", "prefs.json", "ProgressExport.json", "Shared.json"];

    public static string UserRootPath => Application.DataFolder;

    public static string SettingsFolder => Path.Combine(UserRootPath, "Settings");

    /// <summary>For the script editor when it is opened without a level.</summary>
    public static string LooseScriptsFolder => Path.Combine(UserRootPath, "Scripts");

    public static string ProgressFile => Path.Combine(UserRootPath, "Saves", "save.json.enc");

    /// <summary>
    /// The folder of the built-in data for authors who edit it, named by ROLLENDRA_ASSETS. Null for those who only play: they read the data
    /// that lies beside the program.
    /// </summary>
    public static string? InternalRootPath =>
        Environment.GetEnvironmentVariable("ROLLENDRA_ASSETS") is { Length: > 0 } folder ? Path.GetFullPath(folder) : null;

    public static string RootPath => InternalRootPath ?? UserRootPath;

    public static Storage GetInternalStorage(string folder) => InternalRootPath is { } root
        ? new JsonFileStorage(Path.Combine(root, folder), "_meta.txt$", ".meta$") { Custom = false }
        : new JsonAssetStorage(folder);

    public static Storage GetUserStorage(string folder) => new JsonFileStorage(Path.Combine(UserRootPath, folder));

    /// <summary>Whether the file is an unfinished draft or a kept copy of another file. Nothing loads these.</summary>
    public static bool IsSpareCopy(string fileName) => CopyEnding().IsMatch(fileName);

    /// <summary>Deletes all stored data except the logs, which may tell the cause. The program must end afterwards.</summary>
    public void DeleteAllUserData()
    {
        // Finishes all pending saves first; otherwise they would create their files again.
        DestroyNow(Saves);
        PlatformStore.DeleteAll();
        foreach (var entry in new DirectoryInfo(UserRootPath).GetFileSystemInfos())
        {
            // A file in the place of one of the folders is deleted too, since it would prevent the folder from being made.
            var hasFolderName = ownFolders.Contains(entry.Name);
            var nameWithoutCopyEnding = CopyEnding().Replace(entry.Name, "");
            if (entry is DirectoryInfo folder && hasFolderName) folder.Delete(recursive: true);
            else if (entry is FileInfo && (hasFolderName || ownFiles.Contains(nameWithoutCopyEnding))) entry.Delete();
        }
    }

    /// <summary>The endings of drafts, of unreadable files that were set aside, and of kept copies of replaced files.</summary>
    [GeneratedRegex(@"\.(\d+\.new|unreadable\d*|old\d*)$")]
    private static partial Regex CopyEnding();
}
