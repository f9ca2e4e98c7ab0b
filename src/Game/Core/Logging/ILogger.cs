namespace Rollendra.Game.Core;

/// <summary>Where loading code reports a problem before it carries on.</summary>
public interface ILogger
{
    void LogError(Exception? exception, string? message);

    void LogError(string? message);
}
