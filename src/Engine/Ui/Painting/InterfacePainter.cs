using Rollendra.Engine.App;
using Silk.NET.OpenGL;
using SkiaSharp;
using static SDL.SDL3;

namespace Rollendra.Engine.Ui;

/// <summary>Paints all canvases over the picture of the world, in the same OpenGL context.</summary>
internal sealed unsafe class InterfacePainter : IDisposable
{
    private const uint Rgba8 = 0x8058;
    private const int FramesUntilStill = 3;
    private const int FramesBetweenTidying = 600;
    private const long MillisecondsUnused = 10000;

    private readonly GL gl;
    private readonly GRGlInterface functions;
    private readonly GRContext context;
    private readonly Painter painter;
    private GRBackendRenderTarget? target;
    private SKSurface? surface;
    private long drawnVersion = -1;
    private int stillFrames;

    public InterfacePainter(GL gl)
    {
        this.gl = gl;

        // On GLX, Skia must find none of the EGL functions, or it calls them without a display and crashes.
        var onEgl = SDL_EGL_GetCurrentDisplay() != 0;
        nint Find(string name) => name.StartsWith("egl", StringComparison.Ordinal) && !onEgl ? 0 : SDL_GL_GetProcAddress(name);
        functions = GRGlInterface.CreateOpenGl(Find)
            ?? throw new StartException("The graphics driver lacks what the interface needs.");
        context = GRContext.CreateGl(functions) ?? throw new StartException("The graphics driver lacks what the interface needs.");
        painter = new Painter(context);
    }

    /// <summary>
    /// Whether nothing has changed for some frames. The first frames after a change must still be drawn, because text that was stretched
    /// while it moved gets its sharp letters then.
    /// </summary>
    public bool IsStill
    {
        get
        {
            stillFrames = Canvases.HaveChanged() || Canvases.Version != drawnVersion ? 0 : stillFrames + 1;
            drawnVersion = Canvases.Version;
            return stillFrames > FramesUntilStill;
        }
    }

    public void Draw()
    {
        context.ResetContext();
        painter.Canvas = Surface().Canvas;
        Canvases.Paint(painter);
        context.Flush();

        // Otherwise Skia keeps pictures of past screens until they fill hundreds of megabytes.
        if (App.Clock.Frame % FramesBetweenTidying == 0) context.PurgeUnusedResources(MillisecondsUnused);
        RestoreState();
    }

    private SKSurface Surface()
    {
        if (surface != null && target!.Width == Screen.Width && target.Height == Screen.Height) return surface;
        surface?.Dispose();
        target?.Dispose();
        target = new GRBackendRenderTarget(Screen.Width, Screen.Height, 0, 8, new GRGlFramebufferInfo(0, Rgba8));
        return surface = SKSurface.Create(context, target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888)
            ?? throw new StartException("The graphics driver can't show the interface.");
    }

    /// <summary>Sets what Skia has changed in OpenGL back to the defaults, which the code that draws next relies on.</summary>
    private void RestoreState()
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
        gl.BindVertexArray(0);
        gl.UseProgram(0);
        for (uint unit = 0; unit < 8; unit++) gl.BindSampler(unit, 0);
        gl.ActiveTexture(TextureUnit.Texture0);
        gl.Disable(EnableCap.Blend);
        gl.Disable(EnableCap.ScissorTest);
        gl.Disable(EnableCap.StencilTest);
        gl.Disable(EnableCap.CullFace);
        gl.ColorMask(true, true, true, true);
        gl.DepthMask(true);
        gl.PixelStore(PixelStoreParameter.UnpackAlignment, 4);
        gl.PixelStore(PixelStoreParameter.UnpackRowLength, 0);
        gl.PixelStore(PixelStoreParameter.PackAlignment, 4);
        gl.PixelStore(PixelStoreParameter.PackRowLength, 0);
    }

    public void Dispose()
    {
        painter.Dispose();
        surface?.Dispose();
        target?.Dispose();
        context.Dispose();
        functions.Dispose();
    }
}
