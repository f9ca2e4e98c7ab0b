using Rollendra.Engine.App;

namespace Rollendra.Game.Tests.Limits;

/// <summary>Listens to the log for errors and warnings that come in frame after frame.</summary>
internal sealed class RepeatedErrors : IDisposable
{
    private const int MaxFrames = 10;

    private readonly Dictionary<string, HashSet<int>> frames = [];
    private int frame;

    public RepeatedErrors() => EngineLog.Written += Record;

    public IEnumerable<string> All => frames.Keys;

    public IEnumerable<string> Repeated => frames.Where(error => error.Value.Count > MaxFrames).Select(error => error.Key);

    public void NextFrame() => frame++;

    private void Record(LogLevel level, string text, Exception? error)
    {
        if (level == LogLevel.Info) return;

        // Three calls tell errors with the same text apart.
        var calls = error?.StackTrace?.Split('\n').Take(3).Select(call => " " + call.Split('(')[0].Trim());
        var line = text + string.Concat(calls ?? []);
        lock (frames)
        {
            frames.TryAdd(line, []);
            frames[line].Add(frame);
        }
    }

    public void Dispose() => EngineLog.Written -= Record;
}
