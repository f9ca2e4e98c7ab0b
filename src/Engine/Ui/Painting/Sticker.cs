using Rollendra.Engine.Scene;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Caches an object and its children as a picture, which is shown as long as only the position changes, rounded to whole pixels. Makes it
/// cheap to move many objects at the same time.
/// </summary>
public sealed class Sticker : Component
{
    /// <summary>Hash of everything that affects the sticker's look, except its position.</summary>
    internal int Look { get; private set; }

    internal SKImage? Picture { get; set; }

    /// <summary>The object's position, in pixels, when its look last changed or its picture was made.</summary>
    internal SKPoint Origin { get; set; }

    /// <summary>The area that the picture covered when it was made, in pixels.</summary>
    internal SKRectI Area { get; set; }

    internal void ChangeLook(int look, SKPoint origin)
    {
        DropPicture();
        Look = look;
        Origin = origin;
    }

    protected override void OnEnable() => Canvases.MarkReordered(Transform);

    protected override void OnDisable()
    {
        DropPicture();
        Canvases.MarkReordered(Transform);
    }

    private void DropPicture()
    {
        Picture?.Dispose();
        Picture = null;
    }
}
