using System.Diagnostics;
using System.Text;

namespace Rollendra.Engine.App;

/// <summary>
/// Writes files so that a crash, an error or a lost connection leaves the old one whole: the new content grows beside it and takes
/// its place at the end. Missing folders are made.
/// </summary>
public static class SafeFile
{
    /// <summary>A code of Unix, one for each user's share of the disk on Linux and macOS, and two of Windows.</summary>
    private static readonly int[] diskFull = [28, 122, 69, unchecked((int)0x80070070), unchecked((int)0x80070027)];

    /// <summary>Virus scanners, backups and the like hold a file for a moment.</summary>
    private static readonly TimeSpan patience = TimeSpan.FromSeconds(1);

    /// <summary>Waits a moment for a file that is held. One that can't be opened even then may be whole: nobody may replace it.</summary>
    public static string ReadText(string path)
    {
        for (var watch = Stopwatch.StartNew(); ; Thread.Sleep(50))
        {
            try
            {
                return File.ReadAllText(path);
            }
            catch (Exception error) when (watch.Elapsed < patience
                && error is UnauthorizedAccessException or (IOException and not (FileNotFoundException or DirectoryNotFoundException)))
            {
            }
        }
    }

    public static void Write(string path, string text) => Write(path, new UTF8Encoding(false).GetBytes(text));

    public static void Write(string path, byte[] bytes) => Write(path, stream => stream.Write(bytes));

    public static void Write(string path, Action<Stream> write)
    {
        using var draft = new Draft(path);
        write(draft.Stream);
        draft.TakePlace();
    }

    public static async Task WriteAsync(string path, Func<Stream, Task> write)
    {
        using var draft = new Draft(path);
        await write(draft.Stream).ConfigureAwait(false);
        draft.TakePlace();
    }

    /// <summary>Gives a file that can't be used another name, so that nothing takes its place and somebody may still mend it.</summary>
    public static void SetAside(string path)
    {
        if (!File.Exists(path)) return;
        var place = FreePlace(path, ".unreadable");
        File.Move(path, place);
        EngineLog.Warning($"[{path}] can't be used. It is kept as [{Path.GetFileName(place)}].");
    }

    /// <summary>For a file that is about to be replaced by less than it holds.</summary>
    public static void KeepCopy(string path)
    {
        if (File.Exists(path)) File.Copy(path, FreePlace(path, ".old"));
    }

    public static bool IsDiskFull(Exception error) => error is IOException && diskFull.Contains(error.HResult);

    private static string FreePlace(string path, string ending)
    {
        var place = path + ending;
        for (var number = 2; File.Exists(place); number++) place = $"{path}{ending}{number}";
        return place;
    }

    private sealed class Draft : IDisposable
    {
        private readonly string path;
        private readonly string draftPath;

        public Draft(string path)
        {
            this.path = Path.GetFullPath(path);

            // The program may run twice on the same data; drafts that both wrote to would be neither's.
            draftPath = $"{this.path}.{Environment.ProcessId}.new";
            Directory.CreateDirectory(Path.GetDirectoryName(this.path)!);
            DeleteAbandoned();
            Stream = new FileStream(draftPath, FileMode.Create, FileAccess.Write, FileShare.Read);
        }

        public FileStream Stream { get; }

        /// <summary>A program that was killed while it wrote leaves its draft behind.</summary>
        private void DeleteAbandoned()
        {
            foreach (var draft in Directory.GetFiles(Path.GetDirectoryName(path)!, Path.GetFileName(path) + ".*.new"))
                if (File.GetLastWriteTimeUtc(draft) < DateTime.UtcNow.AddHours(-1)) File.Delete(draft);
        }

        public void TakePlace()
        {
            // Without this a power cut can leave the new name on an empty file.
            Stream.Flush(flushToDisk: true);
            Stream.Dispose();
            File.Move(draftPath, path, overwrite: true);
        }

        public void Dispose()
        {
            // On a full disk closing fails as well, and the half draft has to go all the same.
            try
            {
                Stream.Dispose();
            }
            finally
            {
                File.Delete(draftPath);
            }
        }
    }
}
