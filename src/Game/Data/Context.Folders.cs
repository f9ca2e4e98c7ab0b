using System.Text.RegularExpressions;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>Where the data lies.</summary>
public sealed partial class Context
{
    /// <summary>All that any version of the game puts into the data folder, which can be any folder: nothing else is ours.</summary>
    private static readonly string[] ownFolders =
        ["Blocks", "Campaigns", "Exports", "Levels", "Replays", "Saves", "Scripts", "Settings", "Temp", "temp"];
    private static readonly string[] ownFiles = ["platform.json", "prefs.json", "ProgressExport.json", "Shared.json"];

    public static string UserRootPath => Application.DataFolder;

    public static string SettingsFolder => Path.Combine(UserRootPath, "Settings");

    /// <summary>For the script editor when it is opened without a level.</summary>
    public static string LooseScriptsFolder => Path.Combine(UserRootPath, "Scripts");

    public static string ProgressFile => Path.Combine(UserRootPath, "Saves", "save.json.enc");

    /// <summary>
    /// The built-in data as its authors edit it: the folder that ROLLENDRA_ASSETS names. None for those who only play; they read what
    /// lies beside the program.
    /// </summary>
    public static string? InternalRootPath =>
        Environment.GetEnvironmentVariable("ROLLENDRA_ASSETS") is { Length: > 0 } folder ? Path.GetFullPath(folder) : null;

    public static string RootPath => InternalRootPath ?? UserRootPath;

    public static Storage GetInternalStorage(string folder) => InternalRootPath is { } root
        ? new JsonFileStorage(Path.Combine(root, folder), "_meta.txt$", ".meta$") { Custom = false }
        : new JsonAssetStorage(folder);

    public static Storage GetUserStorage(string folder) => new JsonFileStorage(Path.Combine(UserRootPath, folder));

    /// <summary>Whether the file is a draft or a kept copy of another, which nothing loads.</summary>
    public static bool IsSpareCopy(string fileName) => CopyEnding().IsMatch(fileName);

    /// <summary>Deletes all that the game has stored but the logs, which may tell the cause. The program must end afterwards.</summary>
    public void DeleteAllUserData()
    {
        // Saves that are still on their way would bring their files back.
        DestroyNow(Saves);
        PlatformStore.DeleteAll();
        foreach (var entry in new DirectoryInfo(UserRootPath).GetFileSystemInfos())
        {
            var isOwnFolder = ownFolders.Contains(entry.Name);
            if (entry is DirectoryInfo folder && isOwnFolder) folder.Delete(recursive: true);
            else if (entry is FileInfo && (isOwnFolder || ownFiles.Contains(CopyEnding().Replace(entry.Name, "")))) entry.Delete();
        }
    }

    /// <summary>Of drafts, of files that were set aside, and of those kept from before a migration.</summary>
    [GeneratedRegex(@"\.(\d+\.new|unreadable\d*|old\d*)$")]
    private static partial Regex CopyEnding();
}
