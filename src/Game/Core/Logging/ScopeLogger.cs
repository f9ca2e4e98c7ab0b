namespace Rollendra.Game.Core;

/// <summary>Keeps all reported problems, and can return only those of one piece of work.</summary>
public class ScopeLogger : ILogger
{
    /// <summary>Limits the logged stack traces, because finding them is slow and a level can cause thousands of exceptions.</summary>
    private const int MaxTraces = 1000;

    /// <summary>Limits the messages, because they may quote a stranger's long text many times, and all of them stay in memory.</summary>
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

    /// <summary>Runs the action and returns the problems that were reported meanwhile.</summary>
    public async Task<List<Log>> Capture(Func<Task> action)
    {
        var scope = BeginScope();
        await action();
        return scope.Finish();
    }

    /// <summary>Remembers where a piece of work began. Scopes may be nested.</summary>
    public class Scope(ScopeLogger logger)
    {
        private readonly int start = logger.Logs.Count;

        public List<Log> Finish() => [.. logger.Logs.Skip(start)];
    }
}
