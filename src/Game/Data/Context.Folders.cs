using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>Where the data lies.</summary>
public sealed partial class Context
{
    public static string UserRootPath => Application.DataFolder;

    public static string SettingsFolder => Path.Combine(UserRootPath, "Settings");

    public static string ProgressFile => Path.Combine(UserRootPath, "Saves", "save.json.enc");

    /// <summary>
    /// The built-in data as its authors edit it: the folder that ROLLENDRA_ASSETS names. None for those who only play; they read what
    /// lies beside the program.
    /// </summary>
    public static string? InternalRootPath => Environment.GetEnvironmentVariable("ROLLENDRA_ASSETS") is { Length: > 0 } folder ? Path.GetFullPath(folder) : null;

    public static string RootPath => InternalRootPath ?? UserRootPath;

    public static Storage GetInternalStorage(string folder) => InternalRootPath is { } root
        ? new JsonFileStorage(Path.Combine(root, folder), "_meta.txt$", ".meta$") { Custom = false }
        : new JsonAssetStorage(folder);

    public static Storage GetUserStorage(string folder) => new JsonFileStorage(Path.Combine(UserRootPath, folder));
}
