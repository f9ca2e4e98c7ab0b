using Rollendra.Engine.Maths;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>Detects when an element of the interface changes, and when it has been the same for a while.</summary>
internal struct PaintTrace
{
    /// <summary>In frames. After this time without a change, an element counts as unchanging and can be cached.</summary>
    private const int ShortCooldown = 5;

    /// <summary>In frames. Used for elements that change regularly, such as a blinking caret, so that they are never cached.</summary>
    private const int LongCooldown = 60;

    /// <summary>In frames. An element that changes again after a shorter pause is expected to change regularly.</summary>
    private const int MaxRegularPause = 2 * LongCooldown;

    private SKMatrix matrix;
    private Vector2 size;
    private int seenVersion;
    private long lastChange;

    /// <summary>Increases whenever the element changes, except for its position and size.</summary>
    public int Version;

    /// <summary>The frame in which the current cooldown ends.</summary>
    private long cooldownEnd;

    /// <summary>Whether the element has changed recently, so that it will probably change again soon.</summary>
    public readonly bool IsChanging(long frame) => cooldownEnd > frame;

    /// <summary>Checks whether the element has changed since the last call. If so, it isn't cached until a cooldown has ended.</summary>
    public void Update(in SKMatrix newMatrix, Vector2 newSize, long frame)
    {
        var wasSeen = lastChange > 0;
        if (wasSeen && Version == seenVersion && newSize.Equals(size) && newMatrix == matrix) return;
        var changesRegularly = wasSeen && frame - lastChange is > ShortCooldown and < MaxRegularPause;
        cooldownEnd = Math.Max(cooldownEnd, frame + (changesRegularly ? LongCooldown : ShortCooldown));
        matrix = newMatrix;
        size = newSize;
        seenVersion = Version;
        lastChange = frame;
    }
}
