using System.Runtime.InteropServices;

namespace Rollendra.Engine.App;

/// <summary>Hears that the system ends the program, as at a shutdown, and holds it up until the program has ended in order.</summary>
internal sealed partial class EndSignal : IDisposable
{
    /// <summary>With what is left of three seconds, saves on their way are finished.</summary>
    private static readonly TimeSpan patience = TimeSpan.FromSeconds(2.5);
    private static readonly TimeSpan rest = TimeSpan.FromSeconds(0.4);
    private static readonly PosixSignal[] signals = [PosixSignal.SIGTERM, PosixSignal.SIGINT, PosixSignal.SIGHUP];
    private readonly ManualResetEventSlim ended = new();
    private readonly PosixSignalRegistration[] registrations;
    private volatile bool isHeard;

    public EndSignal() => registrations = Array.ConvertAll(signals, signal => PosixSignalRegistration.Create(signal, HoldUp));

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
        context.Cancel = ended.Wait(patience);
        if (context.Cancel) return;

        Task.Run(Background.Finish).Wait(rest);
        if (!OperatingSystem.IsWindows()) ExitNow(0);
    }

    /// <summary>Lets no library tidy up what the main thread is using.</summary>
    [LibraryImport("libc", EntryPoint = "_exit")]
    private static partial void ExitNow(int code);
}
