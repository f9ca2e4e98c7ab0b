using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>Something that has a say in what a canvas looks like.</summary>
internal interface IPainted
{
    ref PaintTrace Trace { get; }
}

/// <summary>How a part of the interface looked when it was last seen, and when that changed.</summary>
internal struct PaintTrace
{
    private SKMatrix matrix;
    private Vector2 size;
    private int seenVersion;

    /// <summary>Grows when the part looks different for other reasons than its place.</summary>
    public int Version;

    public long LastChange { get; private set; }

    public void Follow(in SKMatrix newMatrix, Vector2 newSize, long frame)
    {
        if (Version == seenVersion && newSize.Equals(size) && newMatrix == matrix && LastChange > 0) return;
        (matrix, size, seenVersion, LastChange) = (newMatrix, newSize, Version, frame);
    }
}
