using System.Runtime.InteropServices;

namespace Rollendra.Engine.App;

/// <summary>
/// Receives the signals with which the operating system ends the program, for example at a shutdown, and delays the end until the program
/// has closed properly.
/// </summary>
internal sealed partial class EndSignal : IDisposable
{
    /// <summary>
    /// How long the main thread may take to end the program, and how long files may be written after that: together less than three
    /// seconds.
    /// </summary>
    private static readonly TimeSpan timeToEnd = TimeSpan.FromSeconds(2.5);
    private static readonly TimeSpan timeToWriteFiles = TimeSpan.FromSeconds(0.4);

    /// <summary>
    /// Added once the main thread has begun to end the program, because a slow machine may need this long to back up a large level.
    /// </summary>
    private static readonly TimeSpan extraTimeToEnd = TimeSpan.FromSeconds(10);
    private static readonly PosixSignal[] signals = [PosixSignal.SIGTERM, PosixSignal.SIGINT, PosixSignal.SIGHUP];
    private readonly ManualResetEventSlim ended = new();
    private readonly PosixSignalRegistration[] registrations;
    private volatile bool isReceived;

    public EndSignal() => registrations = Array.ConvertAll(signals, signal => PosixSignalRegistration.Create(signal, DelayEnd));

    /// <summary>Whether a signal has arrived. The main loop then ends the program.</summary>
    public bool IsReceived => isReceived;

    public void Dispose()
    {
        ended.Set();
        foreach (var registration in registrations) registration.Dispose();
    }

    /// <summary>
    /// Signal handler. Delays the end of the process until the main thread has saved everything and quit. Runs on another thread, because
    /// the main thread may still be starting up, or may hang.
    /// </summary>
    private void DelayEnd(PosixSignalContext context)
    {
        isReceived = true;

        // If IsTerminated is set, the main thread is quitting already and only needs more time.
        var hasEnded = ended.Wait(timeToEnd) || (Application.IsTerminated && ended.Wait(extraTimeToEnd));

        // A cancelled signal doesn't kill the process, which is about to exit by itself.
        context.Cancel = hasEnded;
        if (hasEnded) return;

        Task.Run(Background.FinishWriting).Wait(timeToWriteFiles);

        // Windows ends the process itself as soon as this method returns.
        if (!OperatingSystem.IsWindows()) ExitNow(0);
    }

    /// <summary>Ends the process at once. A normal exit would let libraries clean up what the main thread is still using.</summary>
    [LibraryImport("libc", EntryPoint = "_exit")]
    internal static partial void ExitNow(int code);
}
