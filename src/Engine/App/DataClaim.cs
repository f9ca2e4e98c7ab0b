namespace Rollendra.Engine.App;

/// <summary>Locks the data folder. Two instances of the program with the same data would overwrite each other's files.</summary>
public sealed class DataClaim : IDisposable
{
    /// <summary>Error codes for a locked file: two of Unix and one of Windows.</summary>
    private static readonly int[] lockErrors = [11, 35, unchecked((int)0x80070020)];

    /// <summary>The operating system releases this lock no matter how the program ends.</summary>
    private readonly FileStream? file;

    public DataClaim(string folder)
    {
        try
        {
            file = new FileStream(Path.Combine(folder, "running.lock"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException error) when (lockErrors.Contains(error.HResult))
        {
            throw new StartException($"Rollendra is already running with the data in {folder}.");
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // The game can be played even if the disk is full or doesn't support locks.
            EngineLog.Exception(error);
        }
    }

    public void Dispose() => file?.Dispose();
}
