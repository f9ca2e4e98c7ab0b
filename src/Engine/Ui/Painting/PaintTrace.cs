using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>How a part of the interface looked when it was last seen, and when that changed.</summary>
internal struct PaintTrace
{
    /// <summary>In frames. An element that has changed once, or has stopped moving, counts as resting after this time.</summary>
    private const int ShortCooling = 5;

    /// <summary>
    /// In frames. The longer time for an element that changes again and again with pauses, such as a blinking caret, so that it's never
    /// cached.
    /// </summary>
    private const int LongCooling = 60;

    private SKMatrix matrix;
    private Vector2 size;
    private int seenVersion;
    private long lastChange;

    /// <summary>Grows when the part looks different for other reasons than its place.</summary>
    public int Version;

    /// <summary>The frame from which on the part is expected to stay unchanged.</summary>
    public long RestsFrom { get; private set; }

    /// <summary>Compares the part with how it looked before, and notes the frame if it has changed.</summary>
    public void Update(in SKMatrix newMatrix, Vector2 newSize, long frame)
    {
        var wasSeen = lastChange > 0;
        if (wasSeen && Version == seenVersion && newSize.Equals(size) && newMatrix == matrix) return;
        var changesWithPauses = wasSeen && frame - lastChange is > ShortCooling and < 2 * LongCooling;
        RestsFrom = Math.Max(RestsFrom, frame + (changesWithPauses ? LongCooling : ShortCooling));
        matrix = newMatrix;
        size = newSize;
        seenVersion = Version;
        lastChange = frame;
    }
}
