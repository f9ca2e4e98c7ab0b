using System.Runtime.InteropServices;
using System.Text;

namespace Rollendra.Engine.App;

/// <summary>
/// Writes what the program prints to a text file, since many players start it without a terminal. The previous run's file is kept too,
/// because after a crash, players usually start the game again before they look for the log.
/// </summary>
public sealed class LogFile : IDisposable
{
    private const int MaxBytes = 1 << 20;

    private readonly Lock guard = new();

    /// <summary>In memory until the folder is known, and where no file can be made.</summary>
    private Stream log = new MemoryStream();

    public LogFile()
    {
        Add($"Rollendra {Application.Version} on {RuntimeInformation.OSDescription}, {DateTime.UtcNow:u}");
        EngineLog.LinePrinted += Add;
        AppDomain.CurrentDomain.UnhandledException += AddFault;
    }

    /// <summary>
    /// Writes the log into this folder from now on, beginning with all that was logged before. The last run's log is kept beside it.
    /// </summary>
    public void Open(string folder)
    {
        // The data folder can be any folder: a plain "log.txt" may be somebody else's.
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

    /// <summary>Each line goes to the operating system at once, so that it's in the file even if the program crashes.</summary>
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
                // A log that can't be written must not disturb the game. If the disk is full, there may be room again for later lines.
            }
        }
    }

    private void AddFault(object sender, UnhandledExceptionEventArgs fault) => Add($"The program was ended by {fault.ExceptionObject}");

    /// <summary>Keeps the beginning and the end, because the first errors and the last lines tell the most.</summary>
    private void LeaveOutMiddle()
    {
        const int kept = MaxBytes / 3;
        var end = new byte[kept];
        log.Position -= kept;
        log.ReadExactly(end);

        // Of the rest, only the beginning stays.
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
