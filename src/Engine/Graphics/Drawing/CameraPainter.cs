using Rollendra.Engine.App;
using Silk.NET.OpenGL;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws what one camera sees.</summary>
internal sealed class CameraPainter : IDisposable
{
    /// <summary>A camera's shadow maps are freed after this many frames without a use.</summary>
    private const int MaxFramesUnused = 120;

    /// <summary>In cells. The light volume is sampled this far in front of a surface, because the cells behind it are solid.</summary>
    private const float LightSampleDistance = 0.54f;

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
    private readonly uint viewBuffer, emptyArray;
    private bool hasDrawnStage;

    public CameraPainter(GL gl, ShaderLibrary shaders, uint emptyArray)
    {
        this.gl = gl;
        this.shaders = shaders;
        this.emptyArray = emptyArray;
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

    /// <summary>The rectangle of the target that was drawn last, in pixels.</summary>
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
    /// Prepares for a picture that is drawn between two frames, such as a thumbnail. Updates the stage (a level's static geometry) only if
    /// the camera sees it. Thumbnails move objects to another layer for a single picture, and this mustn't cause a rebuild of the stage.
    /// </summary>
    public void BeginShot(Camera camera)
    {
        var seesStage = keeper.Stage is { } stage && (stage.Layers & camera.CullingMask) != 0;
        if (seesStage) keeper.RemoveChangedParts();
        loose.Find();
    }

    /// <summary>
    /// Draws the shadow maps for the camera's next picture in the window. Before a software renderer reads a new map, it waits until all
    /// earlier work is done. If the maps of all views are drawn first, it waits only once.
    /// </summary>
    public void DrawShadowsAhead(Camera camera, QualityLevel quality)
    {
        var stage = Collect(camera, Screen.Width, Screen.Height, intoTexture: false, ref quality);
        ShadowsOf(camera).Draw(view, stage, keeper.Version, lamps.Shadowing, quality);
        gl.Flush();
    }

    /// <summary>Draws the camera's view into a framebuffer.</summary>
    /// <param name="width">The width of the whole framebuffer in pixels. The camera may fill only a part of it.</param>
    /// <param name="clearDepth">Not needed if nothing has been drawn in the viewport since the whole framebuffer was cleared.</param>
    public void Draw(Camera camera, uint framebuffer, int width, int height, bool intoTexture, QualityLevel quality,
        bool clearDepth = true)
    {
        var stage = Collect(camera, width, height, intoTexture, ref quality);
        var maps = ShadowsOf(camera);
        if (!maps.AreFresh) maps.Draw(view, stage, keeper.Version, lamps.Shadowing, quality);
        var features = SurfaceFeatures.Seams | lamps.Features | maps.Use(view);
        if (stage != null) features |= UseStage(stage);

        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        Clear(intoTexture, clearDepth);
        SendView();
        materials.Bind();
        surfaces.InvalidateShader();
        var glows = !intoTexture && quality == QualityLevel.High;
        DrawWorld(stage, features, intoTexture, glows);
    }

    /// <summary>Finds everything that is visible to the camera.</summary>
    /// <param name="quality">Is set to low if the view exceeds its overdraw budget.</param>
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

        // Objects that are too expensive for the view would also slow down its shadow maps. Low quality has none.
        if (view.Overdraw.IsExceeded) quality = QualityLevel.Low;
        var maxLamps = quality == QualityLevel.Low ? LampSet.MaxLamps / 2 : LampSet.MaxLamps;
        lamps.Collect(view, ViewFocus.FindTarget(view, stage), maxLamps);
        return stage;
    }

    /// <summary>Draws opaque objects, then the background, then transparent objects and effects.</summary>
    /// <param name="glows">Whether the picture gets a glow, for which some objects are drawn twice.</param>
    private void DrawWorld(GpuStage? stage, SurfaceFeatures features, bool intoTexture, bool glows)
    {
        var hasLightVolume = stage != null;
        gl.DepthFunc(DepthFunction.Less);
        if (stage != null) stagePainter.Draw(stage, view, features, marbles);

        // Lets a software renderer fill pixels on other cores while this core prepares the remaining objects. When later views are drawn,
        // the other cores are busy anyway.
        if (!hasDrawnStage) gl.Flush();
        hasDrawnStage |= stage != null;
        objects.DrawOpaque(features);
        marbles.Draw(view, transparent: false, hasLightVolume);
        if (stage != null && view.ShowsBackgroundSheet) paper.Draw(view, stage.Sheet);

        // Marbles and paper have used their own shaders.
        surfaces.InvalidateShader();
        gl.DepthFunc(DepthFunction.Lequal);
        objects.DrawBlended(features, intoTexture, glows);
        gl.Enable(EnableCap.Blend);
        GlState.Blend(gl, BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha, intoTexture);
        marbles.Draw(view, transparent: true, hasLightVolume);
        gl.Disable(EnableCap.Blend);
        outlines.Draw(view, intoTexture);
        var batch = effects.Collect(view);
        var hasSunMap = (features & SurfaceFeatures.SunMap) != 0;
        if (stage != null && !hasSunMap) blobs.Write(batch, view, stage);
        effects.Draw(intoTexture);
        gl.Flush();
    }

    /// <summary>Passes the stage's light volume and the height of its sheet to the shaders.</summary>
    /// <returns>The shader features for surfaces with this light.</returns>
    private SurfaceFeatures UseStage(GpuStage stage)
    {
        var light = stage.Light;
        var (x, y, z) = light.Size;
        view.Block.VolumeOrigin = new Vector4(light.Origin, light.CellSize * LightSampleDistance);
        view.Block.VolumeScale = new Vector4(1 / (x * light.CellSize), 1 / (y * light.CellSize), 1 / (z * light.CellSize), 0);
        if (view.ShowsBackgroundSheet) view.Block.SheetHeight = stage.Sheet.Height;
        stage.BindTextures();
        return SurfaceFeatures.Volume;
    }

    private ViewShadows ShadowsOf(Camera camera)
    {
        if (!shadows.TryGetValue(camera, out var maps)) shadows[camera] = maps = new ViewShadows(gl, shaders, emptyArray, casters);
        return maps;
    }

    private void FreeUnusedShadows()
    {
        // Unlike a List, a Dictionary allows removing entries during enumeration.
        foreach (var (camera, maps) in shadows)
        {
            if (Clock.Frame - maps.LastUse < MaxFramesUnused) continue;
            maps.Dispose();
            shadows.Remove(camera);
        }
    }

    private void Clear(bool intoTexture, bool clearDepth)
    {
        var (left, bottom, width, height) = view.Pixels;
        gl.Viewport(left, bottom, (uint)width, (uint)height);
        gl.Enable(EnableCap.ScissorTest);
        GlState.Scissor(gl, view.Pixels);

        // In the window's picture, alpha isn't opacity but glow, and the background doesn't glow.
        var color = view.Camera.BackgroundColor;
        var alpha = intoTexture ? color.a : 1;
        gl.ClearColor(color.r * alpha, color.g * alpha, color.b * alpha, intoTexture ? alpha : 0);
        var buffers = clearDepth ? ClearBufferMask.DepthBufferBit | ClearBufferMask.StencilBufferBit : ClearBufferMask.None;

        // The printed sheet covers the whole background.
        if (!view.ShowsBackgroundSheet) buffers |= ClearBufferMask.ColorBufferBit;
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
