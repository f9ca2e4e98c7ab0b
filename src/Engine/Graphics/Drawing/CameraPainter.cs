using Rollendra.Engine.App;
using Silk.NET.OpenGL;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws what one camera sees.</summary>
internal sealed class CameraPainter : IDisposable
{
    /// <summary>After this many frames in which a camera hasn't drawn, its shadow maps are freed.</summary>
    private const int MaxFramesUnused = 120;

    /// <summary>In cells. How far in front of a surface its light is looked up, because the cells behind it are solid.</summary>
    private const float LightDistance = 0.54f;

    private readonly GL gl;
    private readonly MaterialTable materials;
    private readonly MeshStore meshes;
    private readonly TextureStore textures;
    private readonly ShaderLibrary shaders;
    private readonly SurfaceBinder surfaces;
    private readonly ObjectPainter objects;
    private readonly StageKeeper keeper;
    private readonly StagePainter stagePainter;
    private readonly MarblePainter marbles;
    private readonly CasterPainter casters;
    private readonly PaperPainter paper;
    private readonly EffectPainter effects;
    private readonly Dictionary<Camera, ViewShadows> shadows = [];
    private readonly OutlinePainter outlines;
    private readonly BlobShadows blobs = new();
    private readonly LooseMeshes loose = new();
    private readonly LampSet lamps = new();
    private readonly CameraView view = new();
    private readonly uint viewBuffer;
    private bool hasDrawnStage;

    public CameraPainter(GL gl, ShaderLibrary shaders, uint emptyArray)
    {
        this.gl = gl;
        this.shaders = shaders;
        viewBuffer = gl.GenBuffer();
        materials = new MaterialTable(gl);
        meshes = new MeshStore(gl);
        textures = new TextureStore(gl);
        surfaces = new SurfaceBinder(shaders, textures);
        objects = new ObjectPainter(gl, meshes, materials, surfaces, loose);
        keeper = new StageKeeper(gl, materials);
        stagePainter = new StagePainter(gl, surfaces);
        marbles = new MarblePainter(gl, shaders);
        outlines = new OutlinePainter(gl, shaders, marbles);
        casters = new CasterPainter(gl, meshes, loose);
        paper = new PaperPainter(gl, shaders, emptyArray);
        effects = new EffectPainter(gl, shaders, textures);
    }

    /// <summary>The part of the target into which the last camera drew.</summary>
    public (int Left, int Bottom, int Width, int Height) LastPixels => view.Pixels;

    public void BeginFrame()
    {
        hasDrawnStage = false;
        GlState.Reset(gl);
        materials.FreeUnused();
        meshes.FreeUnused();
        textures.FreeUnused();
        FreeUnusedShadows();
        DrawTarget.FreeLeftOver(gl);
        keeper.Refresh();
        loose.Find();
    }

    /// <summary>
    /// Call this before a single picture is drawn between two frames. If the camera doesn't see the stage (the still geometry of a level),
    /// changes to it are ignored. So an object can be put on another layer just for that picture, without the stage being gathered again.
    /// </summary>
    public void BeginShot(Camera camera)
    {
        var seesStage = keeper.Stage is { } stage && (stage.Layers & camera.CullingMask) != 0;
        if (seesStage) keeper.TakeOutChanged();
        loose.Find();
    }

    /// <summary>
    /// Draws the shadow maps for the camera's next picture in the window. A software renderer finishes all its work before it reads a
    /// map that was just drawn. If the maps of all views are drawn first, it has to do so only once.
    /// </summary>
    public void DrawShadowsAhead(Camera camera, QualityLevel quality)
    {
        var stage = Collect(camera, Screen.Width, Screen.Height, intoTexture: false, ref quality);
        ShadowsOf(camera).Draw(view, stage, keeper.Version, lamps.Shadowing, quality);
        gl.Flush();
    }

    /// <param name="hasNoDepths">Nothing was drawn here since the whole target was cleared, so depths needn't be cleared again.</param>
    public void Draw(Camera camera, uint framebuffer, int width, int height, bool intoTexture, QualityLevel quality,
        bool hasNoDepths = false)
    {
        var stage = Collect(camera, width, height, intoTexture, ref quality);
        var maps = ShadowsOf(camera);
        if (!maps.AreFresh) maps.Draw(view, stage, keeper.Version, lamps.Shadowing, quality);
        var features = SurfaceFeatures.Seams | lamps.Features | maps.Use(view);
        if (stage != null) features |= UseStage(stage);

        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        Clear(intoTexture, hasNoDepths);
        SendView();
        materials.Bind();
        surfaces.Forget();
        var glows = !intoTexture && quality == QualityLevel.High;
        DrawWorld(stage, features, intoTexture, glows);
    }

    /// <summary>Finds what the camera sees.</summary>
    /// <param name="quality">Becomes low if too much lies before the camera.</param>
    /// <returns>The stage, or null if the camera doesn't see it.</returns>
    private GpuStage? Collect(Camera camera, int width, int height, bool intoTexture, ref QualityLevel quality)
    {
        GlState.Reset(gl);
        var stage = keeper.Stage is { } gathered && (gathered.Layers & camera.CullingMask) != 0 ? gathered : null;
        view.Use(camera, width, height, intoTexture, stage != null);
        view.FloorColor = keeper.FloorColor;
        marbles.Collect(view);
        stagePainter.Collect(stage, view);
        objects.Collect(view, marbles);

        // At low quality there are no shadow maps. Otherwise everything that was too much for the view would be drawn into them.
        if (view.Overdraw.IsExceeded) quality = QualityLevel.Low;
        var maxLamps = quality == QualityLevel.Low ? LampSet.Most / 2 : LampSet.Most;
        lamps.Collect(view, maxLamps);
        return stage;
    }

    /// <summary>
    /// Draws the world in the order that it needs: opaque things, the background, then everything that one can see through.
    /// </summary>
    private void DrawWorld(GpuStage? stage, SurfaceFeatures features, bool intoTexture, bool glows)
    {
        gl.DepthFunc(DepthFunction.Less);
        if (stage != null) stagePainter.Draw(stage, view, features, marbles);

        // Lets a software renderer start filling pixels on the other cores, while this core computes the vertices of everything else.
        // After the first view, the other cores are busy anyway.
        if (!hasDrawnStage) gl.Flush();
        hasDrawnStage |= stage != null;
        objects.DrawOpaque(features);

        // The opaque marbles. The transparent ones follow further down.
        marbles.Draw(view, false, stage != null);
        if (stage != null && view.ShowsPaper) paper.Draw(view, stage.Sheet);

        gl.DepthFunc(DepthFunction.Lequal);
        surfaces.Forget();
        objects.DrawBlended(features, intoTexture, glows);
        gl.Enable(EnableCap.Blend);
        GlState.Blend(gl, BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha, intoTexture);
        marbles.Draw(view, true, stage != null);
        gl.Disable(EnableCap.Blend);
        outlines.Draw(view);
        var batch = effects.Collect(view);
        var hasSunMap = (features & (SurfaceFeatures.SunMap | SurfaceFeatures.SoftSunMap)) != 0;
        if (stage != null && !hasSunMap) blobs.Write(batch, view, stage);
        effects.Draw(intoTexture);
        gl.Flush();
    }

    /// <summary>Tells the shaders about the stage's light and sheet.</summary>
    /// <returns>The shader features that surfaces need to show the light.</returns>
    private SurfaceFeatures UseStage(GpuStage stage)
    {
        var light = stage.Light;
        var (x, y, z) = light.Size;
        view.Block.VolumeOrigin = new Vector4(light.Origin, light.CellSize * LightDistance);
        view.Block.VolumeScale = new Vector4(1 / (x * light.CellSize), 1 / (y * light.CellSize), 1 / (z * light.CellSize), 0);
        if (view.ShowsPaper) view.Block.Fog.W = stage.Sheet.Height;
        stage.BindTextures();
        return SurfaceFeatures.Volume;
    }

    private ViewShadows ShadowsOf(Camera camera)
    {
        if (!shadows.TryGetValue(camera, out var maps)) shadows[camera] = maps = new ViewShadows(gl, shaders, casters);
        return maps;
    }

    private void FreeUnusedShadows()
    {
        // A Dictionary, unlike a List, may lose entries while a loop runs over it.
        foreach (var (camera, maps) in shadows)
        {
            if (Clock.Frame - maps.LastUse < MaxFramesUnused) continue;
            maps.Dispose();
            shadows.Remove(camera);
        }
    }

    private void Clear(bool intoTexture, bool hasNoDepths)
    {
        var (left, bottom, width, height) = view.Pixels;
        gl.Viewport(left, bottom, (uint)width, (uint)height);
        gl.Enable(EnableCap.ScissorTest);
        GlState.Scissor(gl, view.Pixels);

        // In the window, the alpha of a pixel says how much it glows. A background doesn't.
        var color = view.Camera.BackgroundColor;
        var alpha = intoTexture ? color.a : 1;
        gl.ClearColor(color.r * alpha, color.g * alpha, color.b * alpha, intoTexture ? alpha : 0);
        var buffers = hasNoDepths ? ClearBufferMask.None : ClearBufferMask.DepthBufferBit | ClearBufferMask.StencilBufferBit;

        // The paper is drawn over the whole background anyway.
        if (!view.ShowsPaper) buffers |= ClearBufferMask.ColorBufferBit;
        gl.Clear(buffers);
    }

    private void SendView()
    {
        gl.BindBufferBase(BufferTargetARB.UniformBuffer, 0, viewBuffer);
        gl.BufferData(BufferTargetARB.UniformBuffer, new ReadOnlySpan<ViewBlock>(in view.Block), BufferUsageARB.StreamDraw);
    }

    public void Dispose()
    {
        foreach (var maps in shadows.Values) maps.Dispose();
        outlines.Dispose();
        effects.Dispose();
        casters.Dispose();
        marbles.Dispose();
        keeper.Dispose();
        objects.Dispose();
        textures.Dispose();
        meshes.Dispose();
        materials.Dispose();
        gl.DeleteBuffer(viewBuffer);
        DrawTarget.FreeLeftOver(gl);
    }
}
