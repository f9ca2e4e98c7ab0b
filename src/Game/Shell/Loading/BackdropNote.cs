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
    private const string Trying = ".trying";
    private const string Stuck = ".stuck";

    private readonly Lock guard = new();
    private readonly string place;
    private readonly string name;
    private bool isWritten;

    /// <summary>Kept open, so that other running copies of the game see that this one is still trying the level.</summary>
    private FileStream? file;

    public BackdropNote(Level level)
    {
        place = Path.Combine(Context.SettingsFolder, Prefix + Hash(level.Path!));
        name = $"{place}-{Hash(Look(level.Path!))}";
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

    public Finding Find()
    {
        if (File.Exists(name + Stuck)) return Finding.Known;
        if (!File.Exists(name + Trying)) return Finding.None;
        try
        {
            File.Open(name + Trying, FileMode.Open, FileAccess.ReadWrite, FileShare.None).Dispose();
            File.Move(name + Trying, name + Stuck);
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
                foreach (var old in Directory.GetFiles(Context.SettingsFolder, Path.GetFileName(place) + "*")) File.Delete(old);
                file = new FileStream(name + Trying, FileMode.Create, FileAccess.ReadWrite, FileShare.None);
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
            Leave();
            File.Delete(name + Trying);
            isWritten = false;
        }
    }

    /// <summary>Closes the file but doesn't delete it, so that the next search finds it.</summary>
    public void Leave()
    {
        lock (guard) file?.Dispose();
    }

    /// <summary>Changes with every save and installation, since they change a file's time. The editor's backups are left out.</summary>
    private static string Look(string folder) => !Directory.Exists(folder) ? "" : string.Join('\n', PlainFile.In(new DirectoryInfo(folder))
        .Where(file => file.Directory!.Name != PrefabManipulation.BackupFolder)
        .Select(file => $"{file.FullName} {file.Length} {file.LastWriteTimeUtc.Ticks}")
        .Order(StringComparer.Ordinal));

    private static string Hash(string text) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(text)))[..16];
}
