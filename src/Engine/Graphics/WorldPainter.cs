using Rollendra.Engine.App;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws the views of all cameras.</summary>
internal sealed class WorldPainter : IDisposable
{
    /// <summary>In pixels. Textures up to this size get smooth edges by supersampling: they are drawn twice as large and shrunk.</summary>
    private const int MaxSupersampledSide = 512;

    /// <summary>Number and size of the frames for <see cref="FillQueueWithEmptyFrames"/>. No software renderer queues that many.</summary>
    private const int EmptyFrameCount = 64;
    private const int EmptyFrameSide = 2048;

    private readonly GL gl;
    private readonly uint emptyArray;
    private readonly ShaderLibrary shaders;
    private readonly WindowPicture window;
    private readonly FilterPass filters;
    private readonly QualityChooser chooser;

    /// <summary>The enabled cameras in drawing order.</summary>
    private readonly List<Camera> cameras = [];
    private CameraPainter painter;

    /// <summary>The target for supersampling. It keeps the size that the last texture needed.</summary>
    private DrawTarget? supersampled;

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
        MemoryTrimmer.Clearing += FreeUploads;
    }

    /// <summary>Frees all meshes, textures and shadow maps on the graphics card. They are uploaded again when next needed.</summary>
    private void FreeUploads()
    {
        painter.Dispose();
        painter = new CameraPainter(gl, shaders, emptyArray);
        cameras.Clear();
        LevelStage.IsBuildRequested = LevelStage.IsActive;
        if (chooser.IsSoftware) FillQueueWithEmptyFrames();
    }

    /// <summary>
    /// Frees memory in a software renderer by filling its frame queue with empty frames. Each slot of the queue keeps the triangles and
    /// textures of its last frame, which takes hundreds of megabytes after a large level.
    /// </summary>
    private void FillQueueWithEmptyFrames()
    {
        GlState.Reset(gl);
        using var target = new DrawTarget(gl, EmptyFrameSide, EmptyFrameSide, withDepth: false);
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, target.Framebuffer);
        for (var i = 0; i < EmptyFrameCount; i++)
        {
            gl.Clear(ClearBufferMask.ColorBufferBit);
            gl.Flush();
        }

        gl.Finish();
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, 0);
    }

    /// <summary>Draws the views of all cameras.</summary>
    public void Draw()
    {
        if (WorldCover.IsUp) return;
        DrawCalls.BeginFrame();
        painter.BeginFrame();
        CollectCameras();
        var quality = chooser.Update(cameras);

        // Without a camera, as behind the loading screen, smoothing and glow would be wasted.
        if (cameras.Count == 0) quality = QualityLevel.Low;

        // Cameras that draw into textures come first, because the window may show those textures.
        foreach (var camera in cameras)
            if (camera.TargetTexture is { IsAlive: true } texture) DrawIntoTexture(camera, texture);
        cameras.RemoveAll(static camera => camera.TargetTexture is { IsAlive: true });

        // With several views, a software renderer is faster if all shadow maps are drawn before the first view. There are several if the
        // first one that shows something isn't the last one.
        var hasSeveralViews = cameras.FindIndex(SeesSomething) != cameras.FindLastIndex(SeesSomething);
        if (hasSeveralViews)
            foreach (var camera in cameras) painter.DrawShadowsAhead(camera, quality);

        window.Begin(quality, cameras.Exists(IsFiltered));
        for (var i = 0; i < cameras.Count; i++) DrawIntoWindow(cameras[i], quality, clearDepth: OverlapsEarlierCamera(i));
        window.Finish(quality, cameras);
    }

    /// <summary>Sorts the enabled cameras by <see cref="Camera.Depth"/>. Equal ones keep the order in which they were enabled.</summary>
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

    private bool OverlapsEarlierCamera(int index)
    {
        for (var earlier = 0; earlier < index; earlier++)
            if (SeesSomething(cameras[earlier]) && cameras[earlier].Viewport.Overlaps(cameras[index].Viewport)) return true;
        return false;
    }

    private void Render(Camera camera)
    {
        painter.BeginShot(camera);
        if (camera.TargetTexture is { IsAlive: true } texture) DrawIntoTexture(camera, texture);
        else DrawIntoWindow(camera, Quality.Level, clearDepth: true);
    }

    /// <param name="clearDepth">Not needed if nothing has been drawn in the viewport since the window was cleared.</param>
    private void DrawIntoWindow(Camera camera, QualityLevel quality, bool clearDepth)
    {
        painter.Draw(camera, window.Framebuffer, Screen.Width, Screen.Height, intoTexture: false, quality, clearDepth);
        ApplyFilters(camera, window.Framebuffer);
    }

    /// <summary>Draws a camera's view into its texture, with supersampling if the texture is small.</summary>
    private void DrawIntoTexture(Camera camera, RenderTexture texture)
    {
        var target = texture.Target ??= new DrawTarget(gl, texture.Width, texture.Height);
        var isBlurred = camera.GetComponent<BlurFilter>() is { Running: true };
        var isLarge = Math.Max(texture.Width, texture.Height) > MaxSupersampledSide;

        // Supersampling would be too slow here, or its effect would be invisible.
        if (camera.LowestQuality || isBlurred || isLarge)
        {
            var quality = camera.LowestQuality ? QualityLevel.Low : Quality.Level;
            painter.Draw(camera, target.Framebuffer, texture.Width, texture.Height, intoTexture: true, quality);
            ApplyFilters(camera, target.Framebuffer);
            return;
        }

        var (width, height) = (texture.Width * 2, texture.Height * 2);
        if (supersampled == null || supersampled.Width != width || supersampled.Height != height)
        {
            supersampled?.Dispose();
            supersampled = new DrawTarget(gl, width, height);
        }

        painter.Draw(camera, supersampled.Framebuffer, width, height, intoTexture: true, Quality.Level);
        ApplyFilters(camera, supersampled.Framebuffer);
        CopyAtHalfSize(supersampled, target, camera);
    }

    /// <summary>Copies the camera's viewport into a target that is half as wide and half as high.</summary>
    private void CopyAtHalfSize(DrawTarget from, DrawTarget to, Camera camera)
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

    private static bool IsFiltered(Camera camera) =>
        camera.SceneObject.Components.Any(static component => component is CameraFilter { Running: true });

    /// <summary>Takes a screenshot of the window, including the user interface.</summary>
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
        MemoryTrimmer.Clearing -= FreeUploads;
        supersampled?.Dispose();
        filters.Dispose();
        window.Dispose();
        painter.Dispose();
        gl.DeleteVertexArray(emptyArray);
    }
}
