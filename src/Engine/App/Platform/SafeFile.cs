using System.Diagnostics;
using System.Text;

namespace Rollendra.Engine.App;

/// <summary>
/// Writes files so that a crash, an error or a lost connection leaves the old file intact: the new content is written to a second file,
/// which replaces the old one at the end. Missing folders are created.
/// </summary>
public static class SafeFile
{
    /// <summary>The error codes for a full disk: one of Unix, those for a used-up quota on Linux and macOS, and two of Windows.</summary>
    private static readonly int[] diskFull = [28, 122, 69, unchecked((int)0x80070070), unchecked((int)0x80070027)];

    /// <summary>How long to wait for a locked file: virus scanners, backups and the like lock files only for a moment.</summary>
    private static readonly TimeSpan patience = TimeSpan.FromSeconds(1);

    /// <summary>
    /// Waits a moment if the file is locked, and throws if it still can't be opened. Such a file may be intact, so it must not be replaced.
    /// </summary>
    public static string ReadText(string path)
    {
        var watch = Stopwatch.StartNew();
        while (true)
        {
            try
            {
                return File.ReadAllText(path);
            }
            catch (Exception error) when (watch.Elapsed < patience
                && error is UnauthorizedAccessException or (IOException and not (FileNotFoundException or DirectoryNotFoundException)))
            {
                Thread.Sleep(millisecondsTimeout: 50);
            }
        }
    }

    public static void Write(string path, string text) => Write(path, new UTF8Encoding(false).GetBytes(text));

    public static void Write(string path, byte[] bytes) => Write(path, stream => stream.Write(bytes));

    public static void Write(string path, Action<Stream> write)
    {
        using var draft = new Draft(path);
        write(draft.Stream);
        draft.ReplaceTarget();
    }

    public static async Task WriteAsync(string path, Func<Stream, Task> write)
    {
        using var draft = new Draft(path);
        await write(draft.Stream).ConfigureAwait(false);
        draft.ReplaceTarget();
    }

    /// <summary>Renames a file that can't be used, so that it isn't overwritten and somebody may still repair it.</summary>
    public static void SetAside(string path)
    {
        if (!File.Exists(path)) return;
        var newPath = FreePath(path, ".unreadable");
        File.Move(path, newPath);
        EngineLog.Warning($"[{path}] can't be used. It is kept as [{Path.GetFileName(newPath)}].");
    }

    /// <summary>For a file that is about to be replaced by one with less content.</summary>
    public static void KeepCopy(string path)
    {
        if (File.Exists(path)) File.Copy(path, FreePath(path, ".old"));
    }

    public static bool IsDiskFull(Exception error) => error is IOException && diskFull.Contains(error.HResult);

    private static string FreePath(string path, string ending)
    {
        var freePath = path + ending;
        for (var number = 2; File.Exists(freePath); number++) freePath = $"{path}{ending}{number}";
        return freePath;
    }

    private sealed class Draft : IDisposable
    {
        private readonly string path;
        private readonly string draftPath;

        public Draft(string path)
        {
            this.path = Path.GetFullPath(path);

            // Two instances of the program may use the same data. The process id gives each its own draft.
            draftPath = $"{this.path}.{Environment.ProcessId}.new";
            Directory.CreateDirectory(Path.GetDirectoryName(this.path)!);
            DeleteAbandoned();
            Stream = new FileStream(draftPath, FileMode.Create, FileAccess.Write, FileShare.Read);
        }

        public FileStream Stream { get; }

        /// <summary>Deletes the drafts of programs that were killed while they wrote.</summary>
        private void DeleteAbandoned()
        {
            foreach (var draft in Directory.GetFiles(Path.GetDirectoryName(path)!, Path.GetFileName(path) + ".*.new"))
                if (File.GetLastWriteTimeUtc(draft) < DateTime.UtcNow.AddHours(-1)) File.Delete(draft);
        }

        public void ReplaceTarget()
        {
            // Otherwise, a power cut after the renaming could leave an empty file.
            Stream.Flush(flushToDisk: true);
            Stream.Dispose();
            File.Move(draftPath, path, overwrite: true);
        }

        public void Dispose()
        {
            // On a full disk, closing the file fails too, but the incomplete draft still has to be deleted.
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
