namespace Rollendra.Engine.App;

/// <summary>For tasks that nobody awaits.</summary>
public static class Unawaited
{
    /// <summary>Logs the task's failure, since nobody will await the task. Use this instead of a discard.</summary>
    public static async void Forget(this Task task)
    {
        try
        {
            await task;
        }
        catch (OperationCanceledException)
        {
            // Nothing to log: the code that cancelled the task knows about it.
        }
        catch (Exception error)
        {
            EngineLog.Exception(error);
        }
    }
}
