using System.Runtime.InteropServices;
using System.Text;

namespace Rollendra.Engine.App;

/// <summary>
/// Writes all printed lines to a text file. Also keeps the file of the previous run, because after a crash, players often restart the game
/// before they look for the log.
/// </summary>
public sealed class LogFile : IDisposable
{
    private const int MaxBytes = 1 << 20;

    private readonly Lock guard = new();

    /// <summary>A memory stream until <see cref="Open"/> has created the file.</summary>
    private Stream log = new MemoryStream();

    public LogFile()
    {
        Add($"Rollendra {Application.Version} on {RuntimeInformation.OSDescription}, {DateTime.UtcNow:u}");
        EngineLog.LinePrinted += Add;
        AppDomain.CurrentDomain.UnhandledException += AddFault;
    }

    /// <summary>Moves the log to a file in this folder. The file of the previous run is renamed.</summary>
    public void Open(string folder)
    {
        // The user may have chosen a folder with other files, so the name must be unmistakable.
        var path = Path.Combine(folder, "rollendra-log.txt");
        try
        {
            if (File.Exists(path)) File.Move(path, Path.Combine(folder, "rollendra-log-before.txt"), overwrite: true);
            var file = new FileStream(path, FileMode.Create, FileAccess.ReadWrite, FileShare.ReadWrite | FileShare.Delete, bufferSize: 0);
            lock (guard)
            {
                ((MemoryStream)log).WriteTo(file);
                log = file;
            }
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            EngineLog.Warning($"This run has no log: {error.Message}");
        }
    }

    /// <summary>Writes each line at once, so that it's in the file even if the program crashes.</summary>
    internal void Add(string line)
    {
        lock (guard)
        {
            try
            {
                log.Write(Encoding.UTF8.GetBytes(line + Environment.NewLine));
                if (log.Position > MaxBytes) LeaveOutMiddle();
            }
            catch (Exception)
            {
                // Ignore this, because the game can go on without a log. If the disk is full, later lines may work again.
            }
        }
    }

    private void AddFault(object sender, UnhandledExceptionEventArgs fault) => Add($"The program was ended by {fault.ExceptionObject}");

    /// <summary>Removes the middle of the log. The first errors and the last lines are the most useful ones.</summary>
    private void LeaveOutMiddle()
    {
        const int kept = MaxBytes / 3;
        var end = new byte[kept];
        log.Position -= kept;
        log.ReadExactly(end);

        // Cut the file off after the first part, and append the last one. SetLength() also moves the position to the new end.
        log.SetLength(kept);
        log.Write("\n[Lines are left out here.]\n"u8);
        log.Write(end);
    }

    public void Dispose()
    {
        EngineLog.LinePrinted -= Add;
        AppDomain.CurrentDomain.UnhandledException -= AddFault;
        log.Dispose();
    }
}
