namespace Rollendra.Game.Core;

/// <summary>Collects logged errors. With scopes, the errors of a single operation can be retrieved.</summary>
public class ScopeLogger : ILogger
{
    /// <summary>Maximum number of logged stack traces. They are slow to create, and a level can cause thousands of exceptions.</summary>
    private const int MaxTraces = 1000;

    /// <summary>Maximum length of a message. All messages stay in memory, and they can quote long texts from downloaded levels.</summary>
    private const int MaxTextLength = 2000;

    public Action<Log>? OnLog;

    /// <summary>Oldest first.</summary>
    public List<Log> Logs { get; set; } = [];

    public void LogError(Exception? exception, string? message)
    {
        message = message?.Truncate(MaxTextLength);
        EngineLog.Error(message ?? "");
        if (exception != null && Logs.Count < MaxTraces) EngineLog.Exception(exception);

        var log = new Log { Severity = Log.SeverityType.Error, Message = message, Exception = exception?.Message.Truncate(MaxTextLength) };
        Logs.Add(log);
        OnLog?.Invoke(log);
    }

    public void LogError(string? message) => LogError(null, message);

    public Scope BeginScope() => new(this);

    /// <summary>Runs the action and returns the errors that were logged in the meantime.</summary>
    public async Task<List<Log>> Capture(Func<Task> action)
    {
        var scope = BeginScope();
        await action();
        return scope.Finish();
    }

    /// <summary>Returns the errors that were logged since it was created. Scopes can be nested.</summary>
    public class Scope(ScopeLogger logger)
    {
        private readonly int start = logger.Logs.Count;

        public List<Log> Finish() => [.. logger.Logs.Skip(start)];
    }
}
