using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>Paints screenshots of the interface without a window or graphics card. Used by tests.</summary>
public static class InterfacePicture
{
    /// <summary>Returns the current look of all canvases on a transparent background.</summary>
    public static Texture2D Take()
    {
        Canvases.Fit();
        Layout.ArrangeNow();
        using var painter = new Painter(graphicsCard: null) { IsSingleFrame = true };
        return PaintedTexture.Make(Screen.Width, Screen.Height, canvas =>
        {
            // The texture's canvas has a matrix that flips it, and painting the interface would reset that.
            using var surface = painter.NewSurface(Screen.Width, Screen.Height);
            surface.Canvas.Clear(SKColors.Transparent);
            painter.Canvas = surface.Canvas;
            Canvases.Paint(painter);
            canvas.DrawSurface(surface, 0, 0);
        });
    }
}
