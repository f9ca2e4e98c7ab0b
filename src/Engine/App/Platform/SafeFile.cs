using System.Diagnostics;
using System.Text;

namespace Rollendra.Engine.App;

/// <summary>
/// Writes files so that the old content survives a crash or an error: the new content goes to a temporary file, which then replaces the old
/// one. Creates missing folders.
/// </summary>
public static class SafeFile
{
    /// <summary>Error codes for a full disk or an exceeded quota: three of Unix and two of Windows.</summary>
    private static readonly int[] diskFull = [28, 122, 69, unchecked((int)0x80070070), unchecked((int)0x80070027)];

    /// <summary>How long to wait for a locked file. Virus scanners and backup programs lock files only for a moment.</summary>
    private static readonly TimeSpan lockTimeout = TimeSpan.FromSeconds(1);

    /// <summary>
    /// Reads a text file. Waits if it is locked, and throws if it still can't be opened. Callers must not overwrite the file then, because
    /// its content may be intact.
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
            catch (Exception error) when (watch.Elapsed < lockTimeout && MayBeLocked(error))
            {
                Thread.Sleep(millisecondsTimeout: 50);
            }
        }
    }

    private static bool MayBeLocked(Exception error)
    {
        var isMissing = error is FileNotFoundException or DirectoryNotFoundException;
        return !isMissing && error is IOException or UnauthorizedAccessException;
    }

    public static void Write(string path, string text) => Write(path, new UTF8Encoding(false).GetBytes(text));

    public static void Write(string path, byte[] bytes) => Write(path, stream => stream.Write(bytes));

    public static void Write(string path, Action<Stream> write)
    {
        using var file = new TemporaryFile(path);
        write(file.Stream);
        file.ReplaceTarget();
    }

    public static async Task WriteAsync(string path, Func<Stream, Task> write)
    {
        using var file = new TemporaryFile(path);
        await write(file.Stream).ConfigureAwait(false);
        file.ReplaceTarget();
    }

    /// <summary>Renames a file that can't be used, so that it isn't overwritten and the user may still repair it.</summary>
    public static void SetAside(string path)
    {
        if (!File.Exists(path)) return;
        var newPath = FreePath(path, ".unreadable");
        File.Move(path, newPath);
        EngineLog.Warning($"[{path}] can't be used. It is kept as [{Path.GetFileName(newPath)}].");
    }

    /// <summary>Keeps a copy of a file that is about to be replaced by one with less content.</summary>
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

    private sealed class TemporaryFile : IDisposable
    {
        private readonly string path;
        private readonly string temporaryPath;

        public TemporaryFile(string path)
        {
            this.path = Path.GetFullPath(path);

            // The process id gives each instance of the program its own temporary file.
            temporaryPath = $"{this.path}.{Environment.ProcessId}.new";
            Directory.CreateDirectory(Path.GetDirectoryName(this.path)!);
            DeleteAbandoned();
            Stream = new FileStream(temporaryPath, FileMode.Create, FileAccess.Write, FileShare.Read);
        }

        public FileStream Stream { get; }

        /// <summary>Deletes temporary files that crashed programs have left behind.</summary>
        private void DeleteAbandoned()
        {
            foreach (var file in Directory.GetFiles(Path.GetDirectoryName(path)!, Path.GetFileName(path) + ".*.new"))
                if (File.GetLastWriteTimeUtc(file) < DateTime.UtcNow.AddHours(-1)) File.Delete(file);
        }

        public void ReplaceTarget()
        {
            // Without this, a power cut after the renaming could leave an empty file.
            Stream.Flush(flushToDisk: true);
            Stream.Dispose();
            File.Move(temporaryPath, path, overwrite: true);
        }

        public void Dispose()
        {
            // If the disk is full, closing the file fails too. The temporary file must be deleted nevertheless.
            try
            {
                Stream.Dispose();
            }
            finally
            {
                File.Delete(temporaryPath);
            }
        }
    }
}
