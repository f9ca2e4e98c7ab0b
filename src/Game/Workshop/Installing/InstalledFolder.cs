using Rollendra.Game.Data;

namespace Rollendra.Game.Workshop;

/// <summary>Moves a downloaded workshop item to its final folder, and detects whether files there have been changed since.</summary>
internal static class InstalledFolder
{
    /// <summary>Temporary location of the old folder while it is being replaced.</summary>
    private static string ReplacedFolder => Path.Combine(Context.UserRootPath, "Temp", "Replaced");

    /// <summary>A text file with the original path of the folder in <see cref="ReplacedFolder"/>.</summary>
    private static string OriginNote => ReplacedFolder + ".txt";

    /// <summary>
    /// Moves the staging folder to the target. If the target exists, it is replaced, but files that only exist there are kept. After an
    /// error, the old folder is unchanged.
    /// </summary>
    public static void Install(string staging, string target)
    {
        var isReplacement = Directory.Exists(target);
        if (isReplacement) Utils.CopyDirectory(target, staging, ShouldKeep);

        // IsUntouched compares these times to detect whether a file has been saved since.
        var now = DateTime.UtcNow;
        foreach (var file in Files(staging)) File.SetLastWriteTimeUtc(file, now);

        if (isReplacement) Replace(target, staging);
        else Move(staging, target);

        bool ShouldKeep(FileSystemInfo old)
        {
            var newPath = Path.Combine(staging, Path.GetRelativePath(target, old.FullName));

            // Keep old files that the new version lacks. File.Exists is false for folders, so folders that exist in both are merged.
            return old is DirectoryInfo ? !File.Exists(newPath) : !Path.Exists(newPath);
        }
    }

    /// <summary>Whether no file has been saved since the installation, which gave all files the same time.</summary>
    public static bool IsUntouched(string folder) => Files(folder).Select(File.GetLastWriteTimeUtc).Distinct().Count() <= 1;

    /// <summary>
    /// Cleans up after a replacement. If the new folder isn't in place, moves the old folder back. Otherwise, deletes the old folder.
    /// </summary>
    public static void Recover()
    {
        if (File.Exists(OriginNote) && Directory.Exists(ReplacedFolder))
        {
            var target = SafePath.RequireInside(Context.UserRootPath, File.ReadAllText(OriginNote));
            if (!Directory.Exists(target)) Move(ReplacedFolder, target);
        }

        try
        {
            // Delete the note first, so that an incompletely deleted folder is never moved back.
            if (File.Exists(OriginNote)) File.Delete(OriginNote);
            if (Directory.Exists(ReplacedFolder)) Directory.Delete(ReplacedFolder, recursive: true);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            EngineLog.Warning($"[{ReplacedFolder}] is left over from an install: {error.Message}");
        }
    }

    /// <summary>Replaces the target by the staging folder. If this is interrupted, the next start calls <see cref="Recover"/>.</summary>
    private static void Replace(string target, string staging)
    {
        Recover();
        if (Directory.Exists(ReplacedFolder)) throw new IOException($"[{ReplacedFolder}] is in the way.");

        SafeFile.Write(OriginNote, Path.GetRelativePath(Context.UserRootPath, target).Replace('\\', '/'));
        try
        {
            Move(target, ReplacedFolder);
            Move(staging, target);
        }
        finally
        {
            // Deletes the old folder, or moves it back if there was an error.
            Recover();
        }
    }

    private static void Move(string source, string target)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(target)!);
        Directory.Move(source, target);
    }

    private static IEnumerable<string> Files(string folder) =>
        PlainFile.EnumerateFiles(new DirectoryInfo(folder)).Select(file => file.FullName);
}
