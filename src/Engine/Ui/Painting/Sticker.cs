using Rollendra.Engine.Scene;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>
/// For objects that move as a whole, many at a time: as long as only the object's place changes, it's shown as a cached picture, placed on
/// whole pixels.
/// </summary>
public sealed class Sticker : Component
{
    /// <summary>A hash of everything that the sticker shows, except its place.</summary>
    internal int Look { get; private set; }

    internal SKImage? Picture { get; set; }

    /// <summary>In pixels: where the object was when its look last changed or its picture was made, and the area of that picture.</summary>
    internal SKPoint Origin { get; set; }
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
