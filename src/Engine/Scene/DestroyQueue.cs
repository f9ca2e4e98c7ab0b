using Rollendra.Engine.App;

namespace Rollendra.Engine.Scene;

/// <summary>Objects that are waiting to be destroyed, at the end of the frame or later.</summary>
internal static class DestroyQueue
{
    /// <summary>Due time of objects that are destroyed at the end of this frame. It is earlier than any game time.</summary>
    private const double AtEndOfFrame = double.NegativeInfinity;

    private static readonly List<(EngineObject Target, double Due)> waiting = [];

    public static void Add(EngineObject target, float seconds) =>
        waiting.Add((target, seconds > 0 ? Clock.Time + seconds : AtEndOfFrame));

    public static void Run()
    {
        // Destroying an object can add more objects to the list, which are then destroyed in this loop as well. Objects that aren't due yet
        // move to the front of the list.
        var keptCount = 0;
        for (var i = 0; i < waiting.Count; i++)
        {
            var entry = waiting[i];
            if (entry.Due > Clock.Time) waiting[keptCount++] = entry;
            else EngineObject.DestroyNow(entry.Target);
        }

        waiting.RemoveRange(keptCount, waiting.Count - keptCount);
    }

    public static void Clear() => waiting.Clear();
}
