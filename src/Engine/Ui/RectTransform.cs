using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>
/// The place of an interface element: a rectangle that hangs on a part of its parent's rectangle. y points up; the local position
/// is where the pivot lies, seen from the parent's pivot.
/// </summary>
public sealed class RectTransform : Transform
{
    [Stored] private Vector2 anchorMin = new(0.5f, 0.5f);
    [Stored] private Vector2 anchorMax = new(0.5f, 0.5f);
    [Stored] private Vector2 pivot = new(0.5f, 0.5f);
    [Stored] private Vector2 anchoredPosition;
    [Stored] private Vector2 sizeDelta = new(100, 100);

    /// <summary>The lower left corner of the part of the parent that the rectangle hangs on, from 0 to 1.</summary>
    public Vector2 AnchorMin { get => anchorMin; set => anchorMin = value; }
    public Vector2 AnchorMax { get => anchorMax; set => anchorMax = value; }

    /// <summary>The point of the rectangle that its position names and round which it turns and grows.</summary>
    public Vector2 Pivot { get => pivot; set => pivot = value; }

    /// <summary>Where the pivot lies, seen from the same point of the anchored part.</summary>
    public Vector2 AnchoredPosition { get => anchoredPosition; set => anchoredPosition = value; }

    /// <summary>How much larger the rectangle is than the anchored part.</summary>
    public Vector2 SizeDelta { get => sizeDelta; set => sizeDelta = value; }

    /// <summary>From the lower left anchor to the lower left corner.</summary>
    public Vector2 OffsetMin { get; set; }

    /// <summary>From the upper right anchor to the upper right corner.</summary>
    public Vector2 OffsetMax { get; set; }

    /// <summary>The rectangle in its own space, round the pivot.</summary>
    public Rect Rect => new(-sizeDelta.x * pivot.x, -sizeDelta.y * pivot.y, sizeDelta.x, sizeDelta.y);
}
