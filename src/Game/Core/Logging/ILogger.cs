namespace Rollendra.Game.Core;

/// <summary>Receives the errors of loading code that continues after an error.</summary>
public interface ILogger
{
    void LogError(Exception? exception, string? message);

    void LogError(string? message);
}
