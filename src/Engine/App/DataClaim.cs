namespace Rollendra.Engine.App;

/// <summary>
/// Prevents a second instance of the program from using the same data, because each would overwrite what the other has saved.
/// </summary>
public sealed class DataClaim : IDisposable
{
    /// <summary>The error codes for a file that another program has locked: two of Unix and one of Windows.</summary>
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
