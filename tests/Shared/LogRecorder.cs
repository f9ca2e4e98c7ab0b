using Rollendra.Engine.App;

namespace Rollendra;

/// <summary>What is written to the program's log until this is disposed of.</summary>
internal sealed class LogRecorder : IDisposable
{
    public LogRecorder() => EngineLog.Written += Hear;

    /// <summary>What is neither warning nor error, such as what scripts print.</summary>
    public List<string> Lines { get; } = [];

    /// <summary>Warnings and errors.</summary>
    public List<string> Problems { get; } = [];
    public List<string> Errors { get; } = [];

    public string Printed => string.Join(' ', Lines);

    public void Dispose() => EngineLog.Written -= Hear;

    private void Hear(LogLevel level, string text, Exception? error)
    {
        (level == LogLevel.Info ? Lines : Problems).Add(text);
        if (level == LogLevel.Error) Errors.Add(text);
    }
}
