namespace Rollendra.Engine.App;

public static class Unawaited
{
    /// <summary>Lets a task run without awaiting it, and logs its exception.</summary>
    public static async void Forget(this Task task)
    {
        try
        {
            await task;
        }
        catch (OperationCanceledException)
        {
            // Cancelled on purpose, so there is nothing to log.
        }
        catch (Exception error)
        {
            EngineLog.Exception(error);
        }
    }
}
