namespace Rollendra.Engine.Scene;

/// <summary>A handle to a running routine or delayed call, with which it can be stopped early.</summary>
public readonly struct Routine
{
    private readonly RunningRoutine? entry;
    private readonly int turn;

    internal Routine(RunningRoutine entry)
    {
        this.entry = entry;
        turn = entry.Turn;
    }

    public bool IsRunning => entry is { } running && running.Turn == turn && running.Active;

    public void Stop()
    {
        if (IsRunning) entry!.Active = false;
    }
}
