using Rollendra.Engine.App;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws the world as all cameras see it.</summary>
internal sealed class WorldPainter : IDisposable
{
    /// <summary>In pixels. Textures up to this size are drawn twice as large and then shrunk, which is cheap and smooths edges.</summary>
    private const int LargestDoubled = 512;

    private const int LongestQueue = 64;
    private const int BlankSide = 2048;

    private readonly GL gl;
    private readonly uint emptyArray;
    private readonly ShaderLibrary shaders;
    private readonly WindowPicture window;
    private readonly FilterPass filters;
    private readonly QualityChooser chooser;
    private readonly List<Camera> order = [];
    private CameraPainter painter;
    private DrawTarget? doubled;

    public WorldPainter(GL gl)
    {
        this.gl = gl;
        emptyArray = gl.GenVertexArray();
        shaders = new ShaderLibrary(gl);
        painter = new CameraPainter(gl, shaders, emptyArray);
        window = new WindowPicture(gl, shaders, emptyArray);
        filters = new FilterPass(gl, shaders, emptyArray);
        chooser = new QualityChooser(gl.GetStringS(StringName.Renderer) ?? "");
        DrawCalls.IsSoftware = chooser.IsSoftware;
        Camera.RenderNow = Render;
        Leftovers.Clearing += StartAfresh;
    }

    /// <summary>Frees everything that was uploaded for drawing the world; it is uploaded again when next drawn.</summary>
    private void StartAfresh()
    {
        painter.Dispose();
        painter = new CameraPainter(gl, shaders, emptyArray);
        order.Clear();
        StillWorld.Requested = StillWorld.IsGathered;
        if (chooser.IsSoftware) FlushDriver();
    }

    /// <summary>
    /// A software renderer has a queue of frames, and each place in it keeps the triangles and textures of the last frame that waited
    /// there: hundreds of megabytes after a heavy level. To free them, this fills the whole queue with empty frames.
    /// </summary>
    private void FlushDriver()
    {
        GlState.Reset(gl);
        using var blank = new DrawTarget(gl, BlankSide, BlankSide, withDepth: false);
        for (var i = 0; i < LongestQueue; i++)
        {
            gl.Clear(ClearBufferMask.ColorBufferBit);
            gl.Flush();
        }

        gl.Finish();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
    }

    public void Draw()
    {
        if (WorldCover.IsUp) return;
        DrawCalls.BeginFrame();
        painter.BeginFrame();
        SortCameras();
        var quality = chooser.Level(order);

        // Behind the loading screen there is often no camera, and so no edge to smooth.
        if (order.Count == 0) quality = QualityLevel.Low;

        // Cameras that draw into textures come first, because the window may show those textures.
        foreach (var camera in order)
            if (camera.TargetTexture is { IsAlive: true } texture) DrawInto(texture, camera);
        order.RemoveAll(static camera => camera.TargetTexture is { IsAlive: true });
        if (order.FindIndex(SeesSomething) != order.FindLastIndex(SeesSomething))
            foreach (var camera in order) painter.DrawShadowsAhead(camera, quality);
        window.Begin(quality);
        for (var i = 0; i < order.Count; i++) DrawWindow(order[i], quality, hasNoDepths: !LiesOverOthers(i));

        window.Finish(quality, order);
    }

    /// <summary>Sorts by depth. Cameras of the same depth keep the order in which they were switched on.</summary>
    private void SortCameras()
    {
        order.Clear();
        foreach (var camera in VisibleWorld.Cameras)
        {
            var at = order.Count;
            while (at > 0 && order[at - 1].Depth > camera.Depth) at--;
            order.Insert(at, camera);
        }
    }

    private static bool SeesSomething(Camera camera) => camera.CullingMask != 0;

    private bool LiesOverOthers(int camera)
    {
        for (var i = 0; i < camera; i++)
            if (SeesSomething(order[i]) && order[i].Viewport.Overlaps(order[camera].Viewport)) return true;
        return false;
    }

    private void Render(Camera camera)
    {
        painter.BeginShot(camera);
        if (camera.TargetTexture is { IsAlive: true } texture) DrawInto(texture, camera);
        else DrawWindow(camera, Quality.Level, hasNoDepths: false);
    }

    private void DrawWindow(Camera camera, QualityLevel quality, bool hasNoDepths)
    {
        painter.Draw(camera, window.Framebuffer, Screen.Width, Screen.Height, false, quality, hasNoDepths);
        Filter(camera, window.Framebuffer);
    }

    private void DrawInto(RenderTexture texture, Camera camera)
    {
        var target = texture.Target ??= new DrawTarget(gl, texture.Width, texture.Height);
        var isBlurred = camera.GetComponent<BlurFilter>() is { Running: true };
        if (camera.Quick || isBlurred || Math.Max(texture.Width, texture.Height) > LargestDoubled)
        {
            painter.Draw(camera, target.Framebuffer, texture.Width, texture.Height, true, camera.Quick ? QualityLevel.Low : Quality.Level);
            Filter(camera, target.Framebuffer);
            return;
        }

        var (width, height) = (texture.Width * 2, texture.Height * 2);
        if (doubled == null || doubled.Width != width || doubled.Height != height)
        {
            doubled?.Dispose();
            doubled = new DrawTarget(gl, width, height);
        }

        painter.Draw(camera, doubled.Framebuffer, width, height, true, Quality.Level);
        Filter(camera, doubled.Framebuffer);
        Shrink(doubled, target, camera);
    }

    private void Shrink(DrawTarget from, DrawTarget to, Camera camera)
    {
        gl.Disable(EnableCap.ScissorTest);
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, from.Framebuffer);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, to.Framebuffer);
        var rect = camera.Viewport;
        var left = (int)MathF.Round(rect.x * to.Width);
        var bottom = (int)MathF.Round(rect.y * to.Height);
        var right = (int)MathF.Round(rect.XMax * to.Width);
        var top = (int)MathF.Round(rect.YMax * to.Height);
        gl.BlitFramebuffer(left * 2, bottom * 2, right * 2, top * 2, left, bottom, right, top,
            ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Linear);
    }

    private void Filter(Camera camera, uint framebuffer)
    {
        foreach (var component in camera.SceneObject.Components)
            if (component is CameraFilter { Running: true } filter) filters.Run(filter, framebuffer, painter.LastPixels);
    }

    /// <summary>What was drawn last into the window, the interface included.</summary>
    public Texture2D ReadScreen()
    {
        var picture = new Texture2D(Screen.Width, Screen.Height, TextureFormat.RGB24);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
        DrawTarget.Read(gl, picture);
        return picture;
    }

    public void Dispose()
    {
        Camera.RenderNow = null;
        Leftovers.Clearing -= StartAfresh;
        doubled?.Dispose();
        filters.Dispose();
        window.Dispose();
        painter.Dispose();
        gl.DeleteVertexArray(emptyArray);
    }
}
