namespace Rollendra.Engine.App;

/// <summary>Work beside the main thread that must be finished before the program ends, such as writing files.</summary>
public static class Background
{
    private static readonly Lock guard = new();
    private static readonly HashSet<Task> pending = [];

    public static Task Run(Action work) => Run<object?>(() =>
    {
        work();
        return null;
    });

    public static Task<T> Run<T>(Func<T> work)
    {
        // Setting the result hands the main thread what awaits it. Only then the work counts as finished, so nobody is left half
        // told. All others go on elsewhere: they might wait for this very work to finish.
        var result = new TaskCompletionSource<T>(TaskCreationOptions.RunContinuationsAsynchronously);
        var whole = new Task(() =>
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
        lock (guard) pending.Add(whole);
        whole.ContinueWith(done =>
        {
            lock (guard) pending.Remove(done);
        }, TaskScheduler.Default);
        whole.Start(TaskScheduler.Default);
        return result.Task;
    }

    /// <summary>Returns whether there was anything to wait for. Errors stay with those who await the tasks.</summary>
    public static bool Finish()
    {
        Task[] tasks;
        lock (guard) tasks = [.. pending];
        if (tasks.Length == 0) return false;

        Task.WaitAll(tasks);
        lock (guard) pending.ExceptWith(tasks);
        return true;
    }
}
