namespace Rollendra.Engine.App;

/// <summary>Runs work on other threads. When the program ends, it waits only for work that writes files.</summary>
public static class Background
{
    private static readonly Lock guard = new();
    private static readonly HashSet<Task> pending = [];
    private static readonly HashSet<Task> writing = [];

    public static Task Run(Action work) => Run(WithoutResult(work));

    public static Task<T> Run<T>(Func<T> work) => Start(work, writes: false);

    public static Task Write(Action work) => Write(WithoutResult(work));

    public static Task<T> Write<T>(Func<T> work) => Start(work, writes: true);

    /// <summary>
    /// Waits for all running tasks. Returns false if there were none. Exceptions only reach the code that awaits the tasks.
    /// </summary>
    public static bool Finish() => Finish(pending);

    public static void FinishWriting() => Finish(writing);

    private static Func<object?> WithoutResult(Action work) => () =>
    {
        work();
        return null;
    };

    /// <summary>Starts work on the thread pool, and returns a task for its result.</summary>
    private static Task<T> Start<T>(Func<T> work, bool writes)
    {
        // Continuations run outside of `task`. Otherwise one that calls Finish() would wait for itself. Those for the main thread are
        // posted before `task` ends, so they are in its queue when Finish() returns.
        var result = new TaskCompletionSource<T>(TaskCreationOptions.RunContinuationsAsynchronously);
        var task = new Task(() =>
        {
            try
            {
                result.SetResult(work());
            }
            catch (Exception error)
            {
                result.TrySetException(error);
            }
        });
        lock (guard)
        {
            pending.Add(task);
            if (writes) writing.Add(task);
        }

        task.ContinueWith(ended => RemoveFinished(ended), TaskScheduler.Default);
        task.Start(TaskScheduler.Default);
        return result.Task;
    }

    private static bool Finish(HashSet<Task> unfinished)
    {
        Task[] tasks;
        lock (guard) tasks = [.. unfinished];
        if (tasks.Length == 0) return false;

        // Doesn't throw: Start() catches all exceptions and stores them in the results.
        Task.WaitAll(tasks);
        RemoveFinished(tasks);
        return true;
    }

    private static void RemoveFinished(params Task[] tasks)
    {
        lock (guard)
        {
            pending.ExceptWith(tasks);
            writing.ExceptWith(tasks);
        }
    }
}
