/*
 * Collects what is logged between construction and Dispose by listening to EngineLog.Written: Info
 * texts go to Lines and other levels to Errors, so warnings count there too.
 */
using Rollendra.Engine.App;

namespace Rollendra.Game.Tests.Scripting;

/// <summary>What scripts print, and the errors in the program's log.</summary>
internal sealed class Heard : IDisposable
{
    public Heard() => EngineLog.Written += Hear;

    public List<string> Lines { get; } = [];
    public List<string> Errors { get; } = [];

    public string Printed => string.Join(' ', Lines);

    public void Dispose() => EngineLog.Written -= Hear;

    private void Hear(LogLevel level, string text, Exception? error) => (level == LogLevel.Info ? Lines : Errors).Add(text);
}
