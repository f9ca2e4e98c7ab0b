using Rollendra.Game.Data;

namespace Rollendra.Game.Workshop;

/// <summary>Moves a finished workshop item to its folder, and can tell later whether anybody has changed files there.</summary>
internal static class InstalledFolder
{
    /// <summary>Where the old folder is kept until the new one is in its place.</summary>
    private static string ReplacedFolder => Path.Combine(Context.UserRootPath, "Temp", "Replaced");

    /// <summary>A note that says where the folder in <see cref="ReplacedFolder"/> came from.</summary>
    private static string OriginNote => ReplacedFolder + ".txt";

    /// <summary>
    /// Puts a finished folder into its place. If that replaces an old one, files that only exist there are kept. After a failure, the old
    /// folder is as it was.
    /// </summary>
    public static void Put(string finished, string target)
    {
        var isReplacement = Directory.Exists(target);
        if (isReplacement) Utils.CopyDirectory(target, finished, IsMissing);

        // All files get the same time, so that IsUntouched can tell later whether one of them was saved since.
        var now = DateTime.UtcNow;
        foreach (var file in Files(finished)) File.SetLastWriteTimeUtc(file, now);

        if (isReplacement) Swap(finished, target);
        else Move(finished, target);

        bool IsMissing(FileSystemInfo old)
        {
            var newPath = Path.Combine(finished, Path.GetRelativePath(target, old.FullName));

            // If both have a folder, it is copied as well, because the new one may lack some of its files.
            return old is DirectoryInfo ? !File.Exists(newPath) : !Path.Exists(newPath);
        }
    }

    /// <summary>Whether no file was saved since the install, which gave all files the same time.</summary>
    public static bool IsUntouched(string folder) => Files(folder).Select(File.GetLastWriteTimeUtc).Distinct().Count() <= 1;

    /// <summary>Puts the old folder back if a replacement was interrupted between its two moves, and deletes what is left over.</summary>
    public static void Recover()
    {
        if (File.Exists(OriginNote) && Directory.Exists(ReplacedFolder))
        {
            var target = SafePath.Inside(Context.UserRootPath, File.ReadAllText(OriginNote));
            if (!Directory.Exists(target)) Move(ReplacedFolder, target);
        }

        try
        {
            // The note is deleted first, so that a half-deleted folder is never put back.
            if (File.Exists(OriginNote)) File.Delete(OriginNote);
            if (Directory.Exists(ReplacedFolder)) Directory.Delete(ReplacedFolder, recursive: true);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            EngineLog.Warning($"[{ReplacedFolder}] is left over from an install: {error.Message}");
        }
    }

    /// <summary>
    /// Puts the finished folder in the place of the target. If that fails, or if the game is killed halfway, <see cref="Recover"/> brings
    /// the old folder back.
    /// </summary>
    private static void Swap(string finished, string target)
    {
        Recover();
        if (Directory.Exists(ReplacedFolder)) throw new IOException($"[{ReplacedFolder}] is in the way.");

        SafeFile.Write(OriginNote, Path.GetRelativePath(Context.UserRootPath, target).Replace('\\', '/'));
        try
        {
            Move(target, ReplacedFolder);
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

    private static IEnumerable<string> Files(string folder) => PlainFile.In(new DirectoryInfo(folder)).Select(file => file.FullName);
}
