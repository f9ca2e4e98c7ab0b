using System.Runtime.InteropServices;

namespace Rollendra.Engine.App;

/// <summary>Hears that the system ends the program, as at a shutdown, and holds it up until the program has ended in order.</summary>
internal sealed partial class EndSignal : IDisposable
{
    /// <summary>For the frame that is being played. In the rest of three seconds, files that are being written are finished.</summary>
    private static readonly TimeSpan patience = TimeSpan.FromSeconds(2.5);
    private static readonly TimeSpan rest = TimeSpan.FromSeconds(0.4);

    /// <summary>A slow machine may need it to back up a large level.</summary>
    private static readonly TimeSpan patienceAtWork = TimeSpan.FromSeconds(10);
    private static readonly PosixSignal[] signals = [PosixSignal.SIGTERM, PosixSignal.SIGINT, PosixSignal.SIGHUP];
    private readonly ManualResetEventSlim ended = new();
    private readonly PosixSignalRegistration[] registrations;
    private volatile bool isHeard;

    public EndSignal() => registrations = Array.ConvertAll(signals, signal => PosixSignalRegistration.Create(signal, HoldUp));

    /// <summary>Whether the program has to end, which its main loop then begins to do.</summary>
    public bool IsHeard => isHeard;

    public void Dispose()
    {
        ended.Set();
        foreach (var registration in registrations) registration.Dispose();
    }

    /// <summary>Runs on another thread. The main one may still be starting, or never come back.</summary>
    private void HoldUp(PosixSignalContext context)
    {
        isHeard = true;
        context.Cancel = ended.Wait(patience) || (Application.IsTerminated && ended.Wait(patienceAtWork));
        if (context.Cancel) return;

        Task.Run(Background.FinishWriting).Wait(rest);
        if (!OperatingSystem.IsWindows()) ExitNow(0);
    }

    /// <summary>Lets no library tidy up what the main thread is using.</summary>
    [LibraryImport("libc", EntryPoint = "_exit")]
    internal static partial void ExitNow(int code);
}
