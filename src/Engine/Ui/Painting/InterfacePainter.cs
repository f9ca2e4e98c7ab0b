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
    private const uint TextureUnitsToReset = 8;

    private readonly GL gl;
    private readonly GRGlInterface functions;
    private readonly GRContext context;
    private readonly Painter painter;
    private GRBackendRenderTarget? target;
    private SKSurface? surface;
    private long seenVersion = -1;
    private int stillFrames;

    public InterfacePainter(GL gl)
    {
        this.gl = gl;

        // On GLX, Skia must find none of the EGL functions, or it calls them without a display and crashes.
        var onEgl = SDL_EGL_GetCurrentDisplay() != 0;
        nint FindFunction(string name)
        {
            var isHidden = name.StartsWith("egl", StringComparison.Ordinal) && !onEgl;
            return isHidden ? 0 : SDL_GL_GetProcAddress(name);
        }

        functions = GRGlInterface.CreateOpenGl(FindFunction)
            ?? throw new StartException("The graphics driver lacks what the interface needs.");
        context = GRContext.CreateGl(functions) ?? throw new StartException("The graphics driver lacks what the interface needs.");
        painter = new Painter(context);
    }

    /// <summary>
    /// Checks for changes since the last call. Returns true after several frames without any change. The first of these frames must still
    /// be drawn, because they replace stretched text by sharp text; see <see cref="StretchedText"/>.
    /// </summary>
    public bool UpdateIdleState()
    {
        var hasChanged = Canvases.DetectTextureChanges() || Canvases.Version != seenVersion;
        stillFrames = hasChanged ? 0 : stillFrames + 1;
        seenVersion = Canvases.Version;
        return stillFrames > FramesUntilStill;
    }

    public void Draw()
    {
        context.ResetContext();
        painter.Canvas = SurfaceForWindow().Canvas;
        Canvases.Paint(painter);
        context.Flush();

        // Otherwise Skia keeps pictures of past screens until they fill hundreds of megabytes.
        if (App.Clock.Frame % FramesBetweenTidying == 0) context.PurgeUnusedResources(MillisecondsUnused);
        RestoreState();
    }

    /// <summary>Skia's surface for the window. A new one is made when the window's size has changed.</summary>
    private SKSurface SurfaceForWindow()
    {
        if (surface != null && target!.Width == Screen.Width && target.Height == Screen.Height) return surface;
        surface?.Dispose();
        target?.Dispose();
        var window = new GRGlFramebufferInfo(0, Rgba8);
        target = new GRBackendRenderTarget(Screen.Width, Screen.Height, sampleCount: 0, stencilBits: 8, window);
        surface = SKSurface.Create(context, target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888);
        return surface ?? throw new StartException("The graphics driver can't show the interface.");
    }

    /// <summary>Resets the OpenGL state that Skia has changed, because the code that draws next relies on the defaults.</summary>
    private void RestoreState()
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
        gl.BindVertexArray(0);
        gl.UseProgram(0);
        for (uint unit = 0; unit < TextureUnitsToReset; unit++) gl.BindSampler(unit, 0);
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
