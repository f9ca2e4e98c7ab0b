namespace Rollendra.Game.Workshop;

/// <summary>Puts a finished item in its place, and knows later whether anybody has worked on it there.</summary>
internal static class InstalledFolder
{
    /// <summary>Files that only the old folder has stay. After a failure the old folder is as it was.</summary>
    /// <param name="aside">Where the old folder waits until the new one stands.</param>
    public static void Put(string finished, string target, string aside)
    {
        var replaces = Directory.Exists(target);
        string PlaceOf(FileSystemInfo old) => Path.Combine(finished, Path.GetRelativePath(target, old.FullName));
        if (replaces) Utils.CopyDirectory(target, finished, old => IsFree(old, PlaceOf(old)));

        var now = DateTime.UtcNow;
        foreach (var file in Files(finished)) File.SetLastWriteTimeUtc(file, now);

        Directory.CreateDirectory(Path.GetDirectoryName(target)!);
        if (replaces) Swap(finished, target, aside);
        else Directory.Move(finished, target);
    }

    /// <summary>An install gives all its files the same time; whatever is saved later has another.</summary>
    public static bool IsUntouched(string folder) => Files(folder).Select(File.GetLastWriteTimeUtc).Distinct().Count() <= 1;

    private static void Swap(string finished, string target, string aside)
    {
        if (Directory.Exists(aside)) Directory.Delete(aside, recursive: true);
        Directory.Move(target, aside);
        try
        {
            Directory.Move(finished, target);
        }
        catch
        {
            Directory.Move(aside, target);
            throw;
        }

        try
        {
            Directory.Delete(aside, recursive: true);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            EngineLog.Warning($"[{aside}] is left over from an install: {error.Message}");
        }
    }

    private static bool IsFree(FileSystemInfo old, string place) => old is DirectoryInfo ? !File.Exists(place) : !Path.Exists(place);

    private static IEnumerable<string> Files(string folder) => Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories);
}
