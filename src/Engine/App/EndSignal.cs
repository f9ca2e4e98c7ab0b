using System.Runtime.InteropServices;

namespace Rollendra.Engine.App;

/// <summary>Hears that the system ends the program, as at a shutdown, and holds it up until the program has ended in order.</summary>
internal sealed class EndSignal : IDisposable
{
    /// <summary>A program that hangs must end all the same.</summary>
    private static readonly TimeSpan patience = TimeSpan.FromSeconds(3);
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

    /// <summary>Runs on another thread.</summary>
    private void HoldUp(PosixSignalContext context)
    {
        isHeard = true;
        context.Cancel = ended.Wait(patience);
    }
}
