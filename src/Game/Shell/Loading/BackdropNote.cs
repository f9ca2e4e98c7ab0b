using System.Security.Cryptography;
using System.Text;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;

namespace Rollendra.Game.Shell;

/// <summary>
/// A file which says that the game may be stuck in a level behind the menu. The next start finds it, however this run ends. It holds only
/// for the level's present files: after the level was saved or installed anew, it gets another try.
/// </summary>
internal sealed class BackdropNote
{
    private const string Prefix = "backdrop-";

    private readonly Lock guard = new();

    /// <summary>How the paths of all notes about this level begin, also of those about its earlier files.</summary>
    private readonly string levelPrefix;

    private readonly string tryingPath;
    private readonly string stuckPath;
    private bool isWritten;

    /// <summary>Kept open, so that other running copies of the game see that this one is still trying the level.</summary>
    private FileStream? file;

    public BackdropNote(Level level)
    {
        levelPrefix = Path.Combine(Context.SettingsFolder, Prefix + Hash(level.Path!));

        // The second hash changes when the level is saved or installed again, so that the level gets another try.
        var pathWithoutExtension = $"{levelPrefix}-{Hash(DescribeFiles(level.Path!))}";
        tryingPath = pathWithoutExtension + ".trying";
        stuckPath = pathWithoutExtension + ".stuck";
    }

    public enum Finding
    {
        None,

        /// <summary>Another running copy of the game is trying the level right now.</summary>
        InUse,

        /// <summary>An earlier run ended while it was stuck in the level, and this is the first start since then.</summary>
        New,

        Known,
    }

    /// <summary>If there are no notes at all, the levels' files needn't be looked at.</summary>
    public static bool AnyExist =>
        Directory.Exists(Context.SettingsFolder) && Directory.EnumerateFiles(Context.SettingsFolder, Prefix + "*").Any();

    /// <summary>Looks for a note of an earlier run. If the game got stuck, renames the note, so that it's new only once.</summary>
    public Finding FindAndMarkAsKnown()
    {
        if (File.Exists(stuckPath)) return Finding.Known;
        if (!File.Exists(tryingPath)) return Finding.None;
        try
        {
            // Fails while another running copy of the game holds the file open.
            File.Open(tryingPath, FileMode.Open, FileAccess.ReadWrite, FileShare.None).Dispose();
            File.Move(tryingPath, stuckPath);
            return Finding.New;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return Finding.InUse;
        }
    }

    /// <summary>The file is empty: even a full disk has room for it.</summary>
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

    /// <summary>Closes the file but doesn't delete it, so that the next search finds it.</summary>
    public void CloseFile()
    {
        lock (guard) file?.Dispose();
    }

    /// <summary>Changes with every save and installation, since they change a file's time. The editor's backups are left out.</summary>
    private static string DescribeFiles(string folder)
    {
        if (!Directory.Exists(folder)) return "";
        var lines = PlainFile.In(new DirectoryInfo(folder))
            .Where(file => file.Directory!.Name != PrefabManipulation.BackupFolder)
            .Select(file => $"{file.FullName} {file.Length} {file.LastWriteTimeUtc.Ticks}");
        return string.Join('\n', lines.Order(StringComparer.Ordinal));
    }

    private static string Hash(string text) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(text)))[..16];
}
