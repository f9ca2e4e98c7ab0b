using System.Security.Cryptography;
using System.Text;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;

namespace Rollendra.Game.Shell;

/// <summary>
/// A marker file that exists while the level behind the main menu may be freezing the game. If the game is killed then, the file stays, and
/// the next start doesn't show that level. The file no longer applies after the level was saved or installed again.
/// </summary>
internal sealed class BackdropNote
{
    private const string Prefix = "backdrop-";

    private readonly Lock guard = new();

    /// <summary>Common path prefix of all notes about this level, including those about older versions of it.</summary>
    private readonly string levelPrefix;

    /// <summary>Path of the note until a later start of the game finds it. Then the note is renamed to stuckPath.</summary>
    private readonly string tryingPath;
    private readonly string stuckPath;
    private bool isWritten;

    /// <summary>The note's file. It stays open and locked, so that other running copies of the game see that the level is in use.</summary>
    private FileStream? file;

    public BackdropNote(Level level)
    {
        levelPrefix = Path.Combine(Context.SettingsFolder, Prefix + Hash(level.Path!));

        // The second hash identifies the version of the level. After the level was changed, old notes no longer apply.
        var pathWithoutExtension = $"{levelPrefix}-{Hash(DescribeFiles(level.Path!))}";
        tryingPath = pathWithoutExtension + ".trying";
        stuckPath = pathWithoutExtension + ".stuck";
    }

    public enum Finding
    {
        None,

        /// <summary>Another running copy of the game is showing the level, and may be stuck in it.</summary>
        InUse,

        /// <summary>An earlier run got stuck in the level. The note is found for the first time.</summary>
        New,

        /// <summary>An earlier run got stuck in the level. The note was found before.</summary>
        Known,
    }

    /// <summary>Whether there is a note about any level. If not, callers can skip the slow check of each level's files.</summary>
    public static bool AnyExist =>
        Directory.Exists(Context.SettingsFolder) && Directory.EnumerateFiles(Context.SettingsFolder, Prefix + "*").Any();

    /// <summary>Looks for a note about this level from another run. Renames a new note, so that the next search returns Known.</summary>
    public Finding FindAndMarkAsKnown()
    {
        if (File.Exists(stuckPath)) return Finding.Known;
        if (!File.Exists(tryingPath)) return Finding.None;
        try
        {
            // Throws if another running copy of the game has the file open.
            File.Open(tryingPath, FileMode.Open, FileAccess.ReadWrite, FileShare.None).Dispose();
            File.Move(tryingPath, stuckPath);
            return Finding.New;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return Finding.InUse;
        }
    }

    /// <summary>
    /// Creates the note and keeps its file open. Deletes older notes about the same level. The file is empty, so that it fits on a full
    /// disk.
    /// </summary>
    public void Write()
    {
        lock (guard)
        {
            if (isWritten) return;
            isWritten = true;
            try
            {
                foreach (var old in Directory.GetFiles(Context.SettingsFolder, Path.GetFileName(levelPrefix) + "*")) File.Delete(old);
                file = new FileStream(tryingPath, FileMode.Create, FileAccess.ReadWrite, FileShare.None);
                file.Flush(flushToDisk: true);
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                EngineLog.Warning($"If the game gets stuck in the menu's level, the next start won't know: {error.Message}");
            }
        }
    }

    public void Delete()
    {
        lock (guard)
        {
            if (!isWritten) return;
            CloseFile();
            File.Delete(tryingPath);
            isWritten = false;
        }
    }

    /// <summary>Unlocks the file. <see cref="FindAndMarkAsKnown"/> then treats it like a note from an earlier run.</summary>
    public void CloseFile()
    {
        lock (guard) file?.Dispose();
    }

    /// <summary>Lists the files with their sizes and times. The result changes whenever the level is saved or reinstalled.</summary>
    private static string DescribeFiles(string folder)
    {
        if (!Directory.Exists(folder)) return "";
        var lines = PlainFile.EnumerateFiles(new DirectoryInfo(folder))
            .Where(file => file.Directory!.Name != PrefabManipulation.BackupFolder)
            .Select(file => $"{file.FullName} {file.Length} {file.LastWriteTimeUtc.Ticks}");
        return string.Join('\n', lines.Order(StringComparer.Ordinal));
    }

    private static string Hash(string text) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(text)))[..16];
}
