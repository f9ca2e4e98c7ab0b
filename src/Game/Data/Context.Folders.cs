using System.Text.RegularExpressions;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>The folders and files in which the data is stored.</summary>
public sealed partial class Context
{
    /// <summary>All that any version of the game creates in the data folder. Other files there must never be deleted.</summary>
    private static readonly string[] ownFolders =
        ["Blocks", "Campaigns", "Exports", "Levels", "Replays", "Saves", "Scripts", "Settings", "Temp", "temp"];
    private static readonly string[] ownFiles = ["platform.json", "prefs.json", "ProgressExport.json", "Shared.json"];

    public static string UserRootPath => Application.DataFolder;

    public static string SettingsFolder => Path.Combine(UserRootPath, "Settings");

    /// <summary>Folder for scripts that are edited while no level is open.</summary>
    public static string LooseScriptsFolder => Path.Combine(UserRootPath, "Scripts");

    public static string ProgressFile => Path.Combine(UserRootPath, "Saves", "save.json.enc");

    /// <summary>
    /// Writable folder with the built-in data, for developers who edit the game's own levels. Set by the environment variable
    /// ROLLENDRA_ASSETS. Null for players: their built-in data is read-only and comes from the program's folder.
    /// </summary>
    public static string? InternalRootPath =>
        Environment.GetEnvironmentVariable("ROLLENDRA_ASSETS") is { Length: > 0 } folder ? Path.GetFullPath(folder) : null;

    public static string RootPath => InternalRootPath ?? UserRootPath;

    public static Storage GetInternalStorage(string folder) => InternalRootPath is { } root
        ? new JsonFileStorage(Path.Combine(root, folder), "_meta.txt$", ".meta$") { Custom = false }
        : new JsonAssetStorage(folder);

    public static Storage GetUserStorage(string folder) => new JsonFileStorage(Path.Combine(UserRootPath, folder));

    /// <summary>Whether the file is a temporary or backup copy of another file. Such copies are never loaded.</summary>
    public static bool IsBackupOrTemporary(string fileName) => CopySuffix().IsMatch(fileName);

    /// <summary>Deletes all data except the logs, which show why the game couldn't start. The program must quit afterwards.</summary>
    public void DeleteAllUserData()
    {
        // Finish all pending saves first; otherwise they would create their files again.
        DestroyNow(Saves);
        PlatformStore.DeleteAll();
        foreach (var entry in new DirectoryInfo(UserRootPath).GetFileSystemInfos())
        {
            // Also delete a file that has the name of one of the folders: it would prevent the folder from being created.
            var hasFolderName = ownFolders.Contains(entry.Name);
            var originalName = CopySuffix().Replace(entry.Name, "");
            if (entry is DirectoryInfo folder && hasFolderName) folder.Delete(recursive: true);
            else if (entry is FileInfo && (hasFolderName || ownFiles.Contains(originalName))) entry.Delete();
        }
    }

    /// <summary>Matches the suffixes of temporary files, unreadable files and backups that <see cref="SafeFile"/> creates.</summary>
    [GeneratedRegex(@"\.(\d+\.new|unreadable\d*|old\d*)$")]
    private static partial Regex CopySuffix();
}
