using Rollendra.Engine.Scene;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>
/// For elements that are moved about as a whole, many at a time: while nothing below the object changes but its place, it is shown as
/// a picture, on whole pixels.
/// </summary>
public sealed class Sticker : Component
{
    /// <summary>A hash of all that it shows, apart from where.</summary>
    internal int Look { get; private set; }

    internal SKImage? Picture { get; set; }

    /// <summary>In pixels: where the object lay when it was last painted itself, and what the picture covered then.</summary>
    internal SKPoint Origin { get; set; }
    internal SKRectI Area { get; set; }

    internal void Begin(int look, SKPoint origin)
    {
        Forget();
        Look = look;
        Origin = origin;
    }

    protected override void OnEnable() => Canvases.MarkReordered(Transform);

    protected override void OnDisable()
    {
        Forget();
        Canvases.MarkReordered(Transform);
    }

    private void Forget()
    {
        Picture?.Dispose();
        Picture = null;
    }
}
