namespace Rollendra.Engine.Scene;

/// <summary>A handle to a running routine or delayed callback, to stop it early.</summary>
public readonly struct Routine
{
    private readonly RunningRoutine? entry;
    private readonly int use;

    internal Routine(RunningRoutine entry)
    {
        this.entry = entry;
        use = entry.Use;
    }

    public bool IsRunning => entry != null && entry.Use == use && entry.Active;

    public void Stop()
    {
        if (IsRunning) entry!.Active = false;
    }
}
