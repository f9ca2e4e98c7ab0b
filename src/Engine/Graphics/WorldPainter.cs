using Rollendra.Engine.App;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws the world as all cameras see it.</summary>
internal sealed class WorldPainter : IDisposable
{
    /// <summary>In pixels. Textures up to this size are drawn twice as large and then shrunk, which is cheap and smooths edges.</summary>
    private const int MaxDoubledSide = 512;

    /// <summary>More frames than a software renderer queues.</summary>
    private const int QueueLength = 64;

    /// <summary>The side of the empty frames, in pixels.</summary>
    private const int EmptyFrameSide = 2048;

    private readonly GL gl;
    private readonly uint emptyArray;
    private readonly ShaderLibrary shaders;
    private readonly WindowPicture window;
    private readonly FilterPass filters;
    private readonly QualityChooser chooser;

    /// <summary>The cameras that are drawn, in the order in which they draw.</summary>
    private readonly List<Camera> cameras = [];
    private CameraPainter painter;

    /// <summary>Twice as large as the texture that it was last used for.</summary>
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
        MemoryTrimmer.Clearing += StartAfresh;
    }

    /// <summary>Frees everything that was uploaded for drawing the world; it is uploaded again when next drawn.</summary>
    private void StartAfresh()
    {
        painter.Dispose();
        painter = new CameraPainter(gl, shaders, emptyArray);
        cameras.Clear();
        StillWorld.Requested = StillWorld.IsGathered;
        if (chooser.IsSoftware) FillQueueWithEmptyFrames();
    }

    /// <summary>
    /// A software renderer has a queue of frames, and each place in it keeps the triangles and textures of the last frame that waited
    /// there: hundreds of megabytes after a heavy level. To free them, this fills the whole queue with empty frames.
    /// </summary>
    private void FillQueueWithEmptyFrames()
    {
        GlState.Reset(gl);
        using var target = new DrawTarget(gl, EmptyFrameSide, EmptyFrameSide, withDepth: false);
        for (var i = 0; i < QueueLength; i++)
        {
            gl.Clear(ClearBufferMask.ColorBufferBit);
            gl.Flush();
        }

        gl.Finish();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
    }

    /// <summary>Draws what all cameras see: first those that draw into textures, then those in the window.</summary>
    public void Draw()
    {
        if (WorldCover.IsUp) return;
        DrawCalls.BeginFrame();
        painter.BeginFrame();
        CollectCameras();
        var quality = chooser.Update(cameras);

        // Behind the loading screen there is often no camera, and so no edge to smooth.
        if (cameras.Count == 0) quality = QualityLevel.Low;

        // Cameras that draw into textures come first, because the window may show those textures.
        foreach (var camera in cameras)
            if (camera.TargetTexture is { IsAlive: true } texture) DrawIntoTexture(camera, texture);
        cameras.RemoveAll(static camera => camera.TargetTexture is { IsAlive: true });

        var severalSeeSomething = cameras.FindIndex(SeesSomething) != cameras.FindLastIndex(SeesSomething);
        if (severalSeeSomething)
            foreach (var camera in cameras) painter.DrawShadowsAhead(camera, quality);

        window.Begin(quality);
        for (var i = 0; i < cameras.Count; i++) DrawIntoWindow(cameras[i], quality, hasNoDepths: !LiesOverOthers(i));
        window.Finish(quality, cameras);
    }

    /// <summary>Sorts by depth. Cameras of the same depth keep the order in which they were switched on.</summary>
    private void CollectCameras()
    {
        cameras.Clear();
        foreach (var camera in VisibleWorld.Cameras)
        {
            var index = cameras.Count;
            while (index > 0 && cameras[index - 1].Depth > camera.Depth) index--;
            cameras.Insert(index, camera);
        }
    }

    private static bool SeesSomething(Camera camera) => camera.CullingMask != 0;

    /// <summary>Whether a camera draws over something that an earlier one has drawn.</summary>
    private bool LiesOverOthers(int index)
    {
        for (var earlier = 0; earlier < index; earlier++)
            if (SeesSomething(cameras[earlier]) && cameras[earlier].Viewport.Overlaps(cameras[index].Viewport)) return true;
        return false;
    }

    private void Render(Camera camera)
    {
        painter.BeginShot(camera);
        if (camera.TargetTexture is { IsAlive: true } texture) DrawIntoTexture(camera, texture);
        else DrawIntoWindow(camera, Quality.Level, hasNoDepths: false);
    }

    /// <param name="hasNoDepths">Whether nothing was drawn yet where the camera draws, so that no depths need to be cleared.</param>
    private void DrawIntoWindow(Camera camera, QualityLevel quality, bool hasNoDepths)
    {
        painter.Draw(camera, window.Framebuffer, Screen.Width, Screen.Height, intoTexture: false, quality, hasNoDepths);
        ApplyFilters(camera, window.Framebuffer);
    }

    /// <summary>Draws what a camera sees into its texture. Small textures get smooth edges.</summary>
    private void DrawIntoTexture(Camera camera, RenderTexture texture)
    {
        var target = texture.Target ??= new DrawTarget(gl, texture.Width, texture.Height);
        var isBlurred = camera.GetComponent<BlurFilter>() is { Running: true };
        var isLarge = Math.Max(texture.Width, texture.Height) > MaxDoubledSide;

        // Smooth edges would cost too much here, or wouldn't be seen.
        if (camera.LowestQuality || isBlurred || isLarge)
        {
            var quality = camera.LowestQuality ? QualityLevel.Low : Quality.Level;
            painter.Draw(camera, target.Framebuffer, texture.Width, texture.Height, intoTexture: true, quality);
            ApplyFilters(camera, target.Framebuffer);
            return;
        }

        var (width, height) = (texture.Width * 2, texture.Height * 2);
        if (doubled == null || doubled.Width != width || doubled.Height != height)
        {
            doubled?.Dispose();
            doubled = new DrawTarget(gl, width, height);
        }

        painter.Draw(camera, doubled.Framebuffer, width, height, intoTexture: true, Quality.Level);
        ApplyFilters(camera, doubled.Framebuffer);
        CopyHalfAsLarge(doubled, target, camera);
    }

    /// <summary>Copies the camera's part of a picture into one that is half as wide and half as high.</summary>
    private void CopyHalfAsLarge(DrawTarget from, DrawTarget to, Camera camera)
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

    private void ApplyFilters(Camera camera, uint framebuffer)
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
        MemoryTrimmer.Clearing -= StartAfresh;
        doubled?.Dispose();
        filters.Dispose();
        window.Dispose();
        painter.Dispose();
        gl.DeleteVertexArray(emptyArray);
    }
}
