namespace Rollendra.Engine.App;

/// <summary>Work beside the main thread that must be finished before the program ends, such as writing files.</summary>
public static class Background
{
    private static readonly Lock guard = new();
    private static readonly HashSet<Task> pending = [];

    public static Task Run(Action work) => Track(Task.Run(work));

    public static Task<T> Run<T>(Func<T> work)
    {
        var task = Task.Run(work);
        Track(task);
        return task;
    }

    /// <summary>Makes the program, and a headless host's step, wait for a task that runs already.</summary>
    public static Task Track(Task task)
    {
        lock (guard) pending.Add(task);
        task.ContinueWith(done =>
        {
            lock (guard) pending.Remove(done);
        }, TaskScheduler.Default);
        return task;
    }

    /// <summary>Returns whether there was anything to wait for. Errors stay with those who await the tasks.</summary>
    public static bool Finish()
    {
        Task[] tasks;
        lock (guard) tasks = [.. pending];
        if (tasks.Length == 0) return false;

        try
        {
            Task.WaitAll(tasks);
        }
        catch (AggregateException)
        {
        }

        lock (guard) pending.ExceptWith(tasks);
        return true;
    }
}
