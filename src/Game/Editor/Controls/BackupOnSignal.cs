using System.Runtime.InteropServices;

namespace Rollendra.Game.Editor;

/// <summary>Backs up unsaved work when the system ends the program, as at a shutdown: nobody can be asked then.</summary>
public sealed class BackupOnSignal : Component
{
    private static readonly PosixSignal[] signals = [PosixSignal.SIGTERM, PosixSignal.SIGINT, PosixSignal.SIGHUP];

    /// <summary>A program that hangs must end all the same.</summary>
    private static readonly TimeSpan patience = TimeSpan.FromSeconds(2);

    private readonly TaskCompletionSource kept = new();
    private PosixSignalRegistration[] registrations = [];
    private volatile bool ending;

    protected override void Awake() => registrations = Array.ConvertAll(signals, signal => PosixSignalRegistration.Create(signal, HoldUp));

    protected override void OnDestroy()
    {
        foreach (var registration in registrations) registration.Dispose();
    }

    protected override void Update()
    {
        if (!ending || kept.Task.IsCompleted) return;

        if (BuilderManager.Instance.isUnsaveChanged()) BuilderManager.Instance.backup.Keep();
        kept.SetResult();
    }

    /// <summary>Runs on another thread, from which the blocks can't be read; the program ends when it returns.</summary>
    private void HoldUp(PosixSignalContext context)
    {
        ending = true;
        kept.Task.Wait(patience);
    }
}
