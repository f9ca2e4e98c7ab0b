namespace Rollendra.Game.Core;

/// <summary>One problem, as the error console shows it.</summary>
public class Log
{
    public SeverityType Severity;
    public string? Message;

    /// <summary>The text of the exception behind the problem.</summary>
    public string? Exception;

    public enum SeverityType
    {
        None,
        Info,
        Warning,
        Error,
    }
}
