using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>The interface as a picture, painted without window and graphics card; for tests and for looking at pages.</summary>
public static class InterfacePicture
{
    /// <summary>What all canvases show now, on a transparent background.</summary>
    public static Texture2D Take()
    {
        Canvases.Fit();
        Layout.ArrangeNow();
        using var painter = new Painter(graphicsCard: null) { Once = true };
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
