using Rollendra.Engine.App;

namespace Rollendra.Engine.Scene;

/// <summary>Everything in the game that waits: for a time, a frame, the end of a step or a condition.</summary>
public static class Routines
{
    private static readonly List<RunningRoutine> running = [];
    private static readonly Stack<RunningRoutine> free = [];

    /// <summary>
    /// Starts a routine, which runs at once up to its first wait. Without an owner, it runs until it ends or its handle stops it.
    /// </summary>
    public static Routine Start(Component? owner, IEnumerator<Wait> steps)
    {
        if (!CanRun(owner)) return default;
        var entry = Take(owner);
        entry.Steps = steps;
        var handle = new Routine(entry);
        running.Add(entry);
        GoOn(entry);
        return handle;
    }

    /// <summary>Calls an action when the wait is over.</summary>
    public static Routine After(Component? owner, Wait wait, Action action)
    {
        if (!CanRun(owner)) return default;
        var entry = Take(owner);
        entry.Action = action;
        Begin(entry, wait);
        running.Add(entry);
        return new Routine(entry);
    }

    public static void StopAll(Component owner)
    {
        foreach (var entry in running)
            if (ReferenceEquals(entry.Owner, owner)) entry.Active = false;
    }

    private static bool CanRun(Component? owner) => owner is null || (owner.IsAlive && owner.SceneObject.ActiveInHierarchy);

    private static RunningRoutine Take(Component? owner)
    {
        var entry = free.Count > 0 ? free.Pop() : new RunningRoutine();
        entry.Turn++;
        entry.Owner = owner;
        entry.Active = true;
        return entry;
    }

    private static void Begin(RunningRoutine entry, Wait wait)
    {
        entry.Wait = wait;
        entry.BeganInFrame = Clock.Frame;
        entry.Due = wait.What switch
        {
            Wait.Kind.GameTime => Clock.Time + wait.Time,
            Wait.Kind.RealTime => Clock.RealTime + wait.Time,
            _ => 0,
        };
    }

    private static void GoOn(RunningRoutine entry)
    {
        try
        {
            if (entry.Steps == null)
            {
                entry.Active = false;
                entry.Action!();
            }
            else if (entry.Steps.MoveNext())
            {
                Begin(entry, entry.Steps.Current);
            }
            else
            {
                entry.Active = false;
            }
        }
        catch (Exception error)
        {
            entry.Active = false;
            EngineLog.Exception(error, entry.Owner);
        }
    }

    internal static void AfterUpdates() => Run(entry => entry.BeganInFrame < Clock.Frame && entry.Wait.What switch
    {
        Wait.Kind.NextFrame => true,
        Wait.Kind.GameTime => Clock.Time >= entry.Due,
        Wait.Kind.RealTime => Clock.RealTime >= entry.Due,
        Wait.Kind.Until => entry.Wait.Condition!(),
        _ => false,
    });

    internal static void AfterStep() => Run(entry => entry.Wait.What == Wait.Kind.EndOfStep);

    internal static void AfterFrame() => Run(entry => entry.Wait.What == Wait.Kind.EndOfFrame);

    private static void Run(Func<RunningRoutine, bool> isDue)
    {
        // Routines that begin during this loop are first checked in the next one.
        var count = running.Count;
        for (var i = 0; i < count; i++)
        {
            var entry = running[i];
            if (entry.Active && IsDue(entry, isDue)) GoOn(entry);
        }

        var kept = 0;
        for (var i = 0; i < running.Count; i++)
        {
            var entry = running[i];
            if (entry.Active)
            {
                running[kept++] = entry;
                continue;
            }

            entry.Owner = null;
            entry.Steps = null;
            entry.Action = null;
            entry.Wait = default;
            free.Push(entry);
        }

        running.RemoveRange(kept, running.Count - kept);
    }

    private static bool IsDue(RunningRoutine entry, Func<RunningRoutine, bool> isDue)
    {
        try
        {
            return isDue(entry);
        }
        catch (Exception error)
        {
            entry.Active = false;
            EngineLog.Exception(error, entry.Owner);
            return false;
        }
    }

    internal static void Clear() => running.Clear();
}
