namespace Rollendra.Game.Core;

/// <summary>Logs errors that don't stop the operation, such as an unreadable file that is skipped while loading.</summary>
public interface ILogger
{
    void LogError(Exception? exception, string? message);

    void LogError(string? message);
}
