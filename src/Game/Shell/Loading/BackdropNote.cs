using System.Security.Cryptography;
using System.Text;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;

namespace Rollendra.Game.Shell;

/// <summary>
/// Says on the disk that the game may be stuck in a level behind the menu, so that the next start knows, however this one ends. It holds
/// for the level as it looks now: saved or installed anew, it gets another try.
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

    /// <summary>Held open, which tells other programs that this one is still at it.</summary>
    private FileStream? file;

    public BackdropNote(Level level)
    {
        place = Path.Combine(Context.SettingsFolder, Prefix + Hash(level.Path!));
        name = $"{place}-{Hash(Look(level.Path!))}";
    }

    public enum Finding
    {
        None,

        /// <summary>Another program is trying the level right now.</summary>
        InUse,

        /// <summary>A program has ended without getting out of the level, and this is the first one to learn of it.</summary>
        New,

        Known,
    }

    /// <summary>As long as there are none, no level needs to be looked at.</summary>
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

    /// <summary>The note stays, for whoever looks for it next.</summary>
    public void Leave()
    {
        lock (guard) file?.Dispose();
    }

    /// <summary>Every save and every install changes the time of a file. The editor's backups are neither.</summary>
    private static string Look(string folder) => !Directory.Exists(folder) ? "" : string.Join('\n', PlainFile.In(new DirectoryInfo(folder))
        .Where(file => file.Directory!.Name != PrefabManipulation.BackupFolder)
        .Select(file => $"{file.FullName} {file.Length} {file.LastWriteTimeUtc.Ticks}")
        .Order(StringComparer.Ordinal));

    private static string Hash(string text) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(text)))[..16];
}
