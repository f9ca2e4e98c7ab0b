namespace Rollendra.Game.Core;

/// <summary>Keeps every problem reported to it, and hands back those of one stretch of work.</summary>
public class ScopeLogger : ILogger
{
    /// <summary>Telling where an exception came from is slow, and a level can cause thousands.</summary>
    private const int MostTraces = 1000;

    /// <summary>A stranger's texts are told of again and again, and all of it stays in memory.</summary>
    private const int LongestText = 2000;

    public Action<Log>? OnLog;

    /// <summary>Oldest first.</summary>
    public List<Log> Logs { get; set; } = [];

    public void LogError(Exception? exception, string? message)
    {
        message = message?.Truncate(LongestText);
        EngineLog.Error(message ?? "");
        if (exception != null && Logs.Count < MostTraces) EngineLog.Exception(exception);

        var log = new Log { Severity = Log.SeverityType.Error, Message = message, Exception = exception?.Message.Truncate(LongestText) };
        Logs.Add(log);
        OnLog?.Invoke(log);
    }

    public void LogError(string? message) => LogError(null, message);

    public Scope BeginScope() => new(this);

    /// <summary>The problems reported while the work ran.</summary>
    public async Task<List<Log>> Capture(Func<Task> action)
    {
        var scope = BeginScope();
        await action();
        return scope.Finish();
    }

    /// <summary>Remembers where a stretch of work began; scopes may lie within each other.</summary>
    public class Scope(ScopeLogger logger)
    {
        private readonly int start = logger.Logs.Count;

        public List<Log> Finish() => [.. logger.Logs.Skip(start)];
    }
}
