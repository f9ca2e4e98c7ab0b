using Rollendra.Engine.App;

namespace Rollendra.Engine.Scene;

/// <summary>Runs routines and delayed callbacks. They can wait for a time, a frame, a physics step or a condition.</summary>
public static class Routines
{
    private static readonly List<RunningRoutine> running = [];
    private static readonly Stack<RunningRoutine> unused = [];

    /// <summary>
    /// Starts a routine, and runs it up to its first wait. Without an owner, it continues until it ends or is stopped by its handle.
    /// </summary>
    public static Routine Start(Component? owner, IEnumerator<Wait> steps)
    {
        if (!CanRun(owner)) return default;
        var entry = TakeUnused(owner);
        entry.Steps = steps;
        var handle = new Routine(entry);
        running.Add(entry);
        Continue(entry);
        return handle;
    }

    /// <summary>Invokes a callback after a wait.</summary>
    public static Routine After(Component? owner, Wait wait, Action action)
    {
        if (!CanRun(owner)) return default;
        var entry = TakeUnused(owner);
        entry.Action = action;
        BeginWait(entry, wait);
        running.Add(entry);
        return new Routine(entry);
    }

    public static void StopAll(Component owner)
    {
        foreach (var entry in running)
            if (ReferenceEquals(entry.Owner, owner)) entry.Active = false;
    }

    private static bool CanRun(Component? owner) => owner is null || (owner.IsAlive && owner.SceneObject.ActiveInHierarchy);

    private static RunningRoutine TakeUnused(Component? owner)
    {
        var entry = unused.Count > 0 ? unused.Pop() : new RunningRoutine();
        entry.Use++;
        entry.Owner = owner;
        entry.Active = true;
        return entry;
    }

    private static void BeginWait(RunningRoutine entry, Wait wait)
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

    /// <summary>Runs a routine up to its next wait, or invokes the delayed callback.</summary>
    private static void Continue(RunningRoutine entry)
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
                BeginWait(entry, entry.Steps.Current);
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

    internal static void AfterUpdates() => ContinueDue(entry => entry.BeganInFrame < Clock.Frame && IsWaitOver(entry));

    /// <summary>
    /// Returns whether a routine can continue after the updates. Those that wait for the end of a step or frame are continued by
    /// <see cref="AfterStep"/> and <see cref="AfterFrame"/> instead.
    /// </summary>
    private static bool IsWaitOver(RunningRoutine entry) => entry.Wait.What switch
    {
        Wait.Kind.NextFrame => true,
        Wait.Kind.GameTime => Clock.Time >= entry.Due,
        Wait.Kind.RealTime => Clock.RealTime >= entry.Due,
        Wait.Kind.Until => entry.Wait.Condition!(),
        _ => false,
    };

    internal static void AfterStep() => ContinueDue(entry => entry.Wait.What == Wait.Kind.EndOfStep);

    internal static void AfterFrame() => ContinueDue(entry => entry.Wait.What == Wait.Kind.EndOfFrame);

    private static void ContinueDue(Func<RunningRoutine, bool> isDue)
    {
        // Routines that are started during this loop are first checked in the next one.
        var count = running.Count;
        for (var i = 0; i < count; i++)
        {
            var entry = running[i];
            if (entry.Active && CheckOrStop(entry, isDue)) Continue(entry);
        }

        RemoveEnded();
    }

    /// <summary>Removes ended routines from the list. Their objects are reused later.</summary>
    private static void RemoveEnded()
    {
        var keptCount = 0;
        for (var i = 0; i < running.Count; i++)
        {
            var entry = running[i];
            if (entry.Active)
            {
                running[keptCount++] = entry;
                continue;
            }

            entry.Owner = null;
            entry.Steps = null;
            entry.Action = null;
            entry.Wait = default;
            unused.Push(entry);
        }

        running.RemoveRange(keptCount, running.Count - keptCount);
    }

    /// <summary>Returns whether the routine is due. Stops it if the condition that it waits for throws.</summary>
    private static bool CheckOrStop(RunningRoutine entry, Func<RunningRoutine, bool> isDue)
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
