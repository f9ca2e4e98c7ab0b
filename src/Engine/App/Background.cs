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

    /// <summary>Returns whether there was anything to wait for. Errors stay with those who await the tasks.</summary>
    public static bool Finish() => Finish(pending);

    public static void FinishWriting() => Finish(writing);

    private static Func<object?> WithoutResult(Action work) => () =>
    {
        work();
        return null;
    };

    /// <summary>Begins work on another thread. Its result can be awaited there or on the main thread.</summary>
    private static Task<T> Start<T>(Func<T> work, bool writes)
    {
        // SetResult posts the code that awaits the result to the main thread. The task below ends only after that, so whoever waits for the
        // task finds this code posted. Code that awaits the result on other threads doesn't run inside the task, because it could wait for
        // this very task, and block for ever.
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

        task.ContinueWith(ended => Forget(ended), TaskScheduler.Default);
        task.Start(TaskScheduler.Default);
        return result.Task;
    }

    private static bool Finish(HashSet<Task> unfinished)
    {
        Task[] tasks;
        lock (guard) tasks = [.. unfinished];
        if (tasks.Length == 0) return false;

        Task.WaitAll(tasks);
        Forget(tasks);
        return true;
    }

    private static void Forget(params Task[] tasks)
    {
        lock (guard)
        {
            pending.ExceptWith(tasks);
            writing.ExceptWith(tasks);
        }
    }
}
