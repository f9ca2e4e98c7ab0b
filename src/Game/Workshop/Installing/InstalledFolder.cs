using Rollendra.Game.Data;

namespace Rollendra.Game.Workshop;

/// <summary>Moves a finished workshop item to its folder, and can tell later whether anybody has changed files there.</summary>
internal static class InstalledFolder
{
    /// <summary>Where the old folder is kept until the new one is in its place.</summary>
    private static string Aside => Path.Combine(Context.UserRootPath, "Temp", "Replaced");

    /// <summary>A note that says where the folder in <see cref="Aside"/> came from.</summary>
    private static string Origin => Aside + ".txt";

    /// <summary>Keeps files that only exist in the old folder. After a failure, the old folder is as it was.</summary>
    public static void Put(string finished, string target)
    {
        var replaces = Directory.Exists(target);
        string PlaceOf(FileSystemInfo old) => Path.Combine(finished, Path.GetRelativePath(target, old.FullName));
        if (replaces) Utils.CopyDirectory(target, finished, old => IsFree(old, PlaceOf(old)));

        var now = DateTime.UtcNow;
        foreach (var file in Files(finished)) File.SetLastWriteTimeUtc(file, now);

        if (replaces) Swap(finished, target);
        else Move(finished, target);
    }

    /// <summary>Whether no file was saved since the install, which gave all files the same time.</summary>
    public static bool IsUntouched(string folder) => Files(folder).Select(File.GetLastWriteTimeUtc).Distinct().Count() <= 1;

    /// <summary>Puts the old folder back if a replacement was interrupted between its two moves, and deletes what is left over.</summary>
    public static void Recover()
    {
        if (File.Exists(Origin) && Directory.Exists(Aside))
        {
            var target = SafePath.Inside(Context.UserRootPath, File.ReadAllText(Origin));
            if (!Directory.Exists(target)) Move(Aside, target);
        }

        try
        {
            // The note is deleted first, so that a half-deleted folder is never put back.
            if (File.Exists(Origin)) File.Delete(Origin);
            if (Directory.Exists(Aside)) Directory.Delete(Aside, recursive: true);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            EngineLog.Warning($"[{Aside}] is left over from an install: {error.Message}");
        }
    }

    private static void Swap(string finished, string target)
    {
        Recover();
        if (Directory.Exists(Aside)) throw new IOException($"[{Aside}] is in the way.");

        SafeFile.Write(Origin, Path.GetRelativePath(Context.UserRootPath, target).Replace('\\', '/'));
        try
        {
            Move(target, Aside);
            Move(finished, target);
        }
        finally
        {
            Recover();
        }
    }

    private static void Move(string folder, string to)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(to)!);
        Directory.Move(folder, to);
    }

    private static bool IsFree(FileSystemInfo old, string place) => old is DirectoryInfo ? !File.Exists(place) : !Path.Exists(place);

    private static IEnumerable<string> Files(string folder) => PlainFile.In(new DirectoryInfo(folder)).Select(file => file.FullName);
}
