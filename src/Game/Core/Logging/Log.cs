namespace Rollendra.Game.Core;

/// <summary>An entry of the error console.</summary>
public class Log
{
    public SeverityType Severity;
    public string? Message;

    /// <summary>Message of the exception that caused the error.</summary>
    public string? Exception;

    public enum SeverityType
    {
        None,
        Info,
        Warning,
        Error,
    }
}
