namespace Rollendra.Engine.App;

/// <summary>For tasks that nobody awaits.</summary>
public static class Unawaited
{
    /// <summary>Nobody will await the task, so its failure goes to the log. Use this in place of a discard.</summary>
    public static async void Forget(this Task task)
    {
        try
        {
            await task;
        }
        catch (OperationCanceledException)
        {
            // Whoever cancelled it knows.
        }
        catch (Exception error)
        {
            EngineLog.Exception(error);
        }
    }
}
