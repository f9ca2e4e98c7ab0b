namespace Rollendra.Engine.Scene;

/// <summary>A handle on something that waits, good for ending it early.</summary>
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
