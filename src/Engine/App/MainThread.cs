namespace Rollendra.Engine.App;

/// <summary>
/// Synchronization context of the main thread. Once per frame, it continues the async methods whose awaited work is done.
/// </summary>
public sealed class MainThread : SynchronizationContext
{
    private readonly Lock guard = new();
    private List<(SendOrPostCallback Call, object? State)> posted = [];
    private List<(SendOrPostCallback Call, object? State)> running = [];
    private readonly int thread = Environment.CurrentManagedThreadId;

    public override void Post(SendOrPostCallback call, object? state)
    {
        lock (guard) posted.Add((call, state));
    }

    /// <summary>Invokes a callback on the main thread, and waits until it has returned.</summary>
    public override void Send(SendOrPostCallback call, object? state)
    {
        if (Environment.CurrentManagedThreadId == thread)
        {
            call(state);
            return;
        }

        using var wasCalled = new ManualResetEventSlim();
        Post(_ =>
        {
            try
            {
                call(state);
            }
            finally
            {
                wasCalled.Set();
            }
        }, null);
        wasCalled.Wait();
    }

    public override SynchronizationContext CreateCopy() => this;

    internal bool HasWork
    {
        get
        {
            lock (guard) return posted.Count > 0;
        }
    }

    /// <summary>Invokes the callbacks that were posted since the last frame.</summary>
    internal void Run()
    {
        // Callbacks that are posted from now on wait for the next frame.
        lock (guard) (posted, running) = (running, posted);
        foreach (var (call, state) in running)
        {
            try
            {
                call(state);
            }
            catch (Exception error)
            {
                EngineLog.Exception(error);
            }
        }

        running.Clear();
    }
}
