using Rollendra.Engine.App;
using Silk.NET.OpenGL;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws what one camera sees.</summary>
internal sealed class CameraPainter : IDisposable
{
    private const int MapSize = 1536;
    private const int SmallMapSize = 1024;
    private const int FramesUnused = 120;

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
    private readonly Dictionary<Camera, SunMap> sunMaps = [];
    private readonly OutlinePainter outlines;
    private readonly BlobShadows blobs = new();
    private readonly LampSet lamps = new();
    private readonly CameraView view = new();
    private readonly uint viewBuffer;
    private LampMap? lampMap;

    public CameraPainter(GL gl, ShaderLibrary shaders, uint emptyArray)
    {
        (this.gl, this.shaders) = (gl, shaders);
        viewBuffer = gl.GenBuffer();
        materials = new MaterialTable(gl);
        meshes = new MeshStore(gl);
        textures = new TextureStore(gl);
        surfaces = new SurfaceBinder(shaders, textures);
        objects = new ObjectPainter(gl, meshes, materials, surfaces);
        keeper = new StageKeeper(gl, materials);
        stagePainter = new StagePainter(gl, surfaces);
        marbles = new MarblePainter(gl, shaders);
        outlines = new OutlinePainter(gl, shaders, marbles);
        casters = new CasterPainter(gl, meshes);
        paper = new PaperPainter(gl, shaders, emptyArray);
        effects = new EffectPainter(gl, shaders, textures);
    }

    /// <summary>The part of the target into which the last camera drew.</summary>
    public (int Left, int Bottom, int Width, int Height) LastPixels => view.Pixels;

    public void BeginFrame()
    {
        GlState.Reset(gl);
        materials.Tidy();
        meshes.Tidy();
        textures.Tidy();
        TidySunMaps();
        DrawTarget.FreeLeftOver(gl);
        keeper.Refresh();
    }

    /// <summary>
    /// Before a picture that is drawn between two frames. One that doesn't show the stage leaves it alone, so a part of it can be put on
    /// another layer for that moment without all being gathered anew.
    /// </summary>
    public void BeginShot(Camera camera)
    {
        if (keeper.Stage is { } stage && (stage.Layers & camera.CullingMask) != 0) keeper.FindChanges();
    }

    public void Draw(Camera camera, uint framebuffer, int width, int height, bool intoTexture, QualityLevel quality)
    {
        GlState.Reset(gl);
        var stage = keeper.Stage is { } gathered && (gathered.Layers & camera.CullingMask) != 0 ? gathered : null;
        view.Look(camera, width, height, intoTexture, stage != null);
        view.FloorColor = keeper.FloorColor;
        marbles.Collect(view);
        stagePainter.Collect(stage, view);
        objects.Collect(view);

        // What was too much for the view would be drawn into the shadow maps all the same.
        if (view.Overdraw.IsExceeded) quality = QualityLevel.Low;
        var features = SurfaceFeatures.Seams | PrepareSun(camera, stage, quality);
        if (stage != null) features |= UseStage(stage);
        features |= PrepareLamps(stage, quality);

        gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
        Clear(intoTexture);
        SendView();
        materials.Bind();
        surfaces.Forget();
        DrawWorld(stage, features, intoTexture, !intoTexture && quality == QualityLevel.High);
    }

    private void DrawWorld(GpuStage? stage, SurfaceFeatures features, bool intoTexture, bool glows)
    {
        var near = marbles.Shadows.Count > 0 ? SurfaceFeatures.Marbles : 0;
        gl.DepthFunc(DepthFunction.Less);
        if (stage != null) stagePainter.Draw(stage, view, features, marbles);
        objects.DrawOpaque(features | near);
        marbles.Draw(view, false, stage != null);
        if (stage != null && view.ShowsPaper) paper.Draw(view, stage.Sheet);

        gl.DepthFunc(DepthFunction.Lequal);
        surfaces.Forget();
        objects.DrawBlended(features | near, intoTexture, glows);
        gl.Enable(EnableCap.Blend);
        GlState.Blend(gl, BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha, intoTexture);
        marbles.Draw(view, true, stage != null);
        gl.Disable(EnableCap.Blend);
        outlines.Draw(view);
        var batch = effects.Collect(view);
        if (stage != null && (features & (SurfaceFeatures.SunMap | SurfaceFeatures.SoftSunMap)) == 0) blobs.Write(batch, view, stage);
        effects.Draw(intoTexture);
    }

    private SurfaceFeatures UseStage(GpuStage stage)
    {
        var light = stage.Light;
        var (x, y, z) = light.Size;
        view.Block.VolumeOrigin = new Vector4(light.Origin, light.Cell * 0.54f);
        view.Block.VolumeScale = new Vector4(1 / (x * light.Cell), 1 / (y * light.Cell), 1 / (z * light.Cell), 0);
        if (view.ShowsPaper) view.Block.Fog.W = stage.Sheet.Height;
        stage.BindTextures();
        return SurfaceFeatures.Volume;
    }

    /// <summary>Long shadows from medium quality on, when the sun throws any.</summary>
    private SurfaceFeatures PrepareSun(Camera camera, GpuStage? stage, QualityLevel quality)
    {
        if (quality == QualityLevel.Low || view.Sun is not { Shadows: not LightShadows.None } sun) return SurfaceFeatures.None;
        if (!camera.SunShadows) return SurfaceFeatures.None;
        var alone = view.Pixels.Width > Screen.Width * 0.6f;
        if (!sunMaps.TryGetValue(camera, out var map)) sunMaps[camera] = map = new SunMap(gl, alone ? MapSize : SmallMapSize);
        map.LastUse = Clock.Frame;
        map.Draw(shaders.Get("caster"), view, ViewFocus.Find(view, stage), stage, keeper.Version, casters);
        map.Bind();
        view.Block.SunMatrix = map.Lookup;
        view.Block.Fog.Z = map.Texel;
        return quality == QualityLevel.High && sun.Shadows == LightShadows.Soft ? SurfaceFeatures.SoftSunMap : SurfaceFeatures.SunMap;
    }

    private SurfaceFeatures PrepareLamps(GpuStage? stage, QualityLevel quality)
    {
        lamps.Collect(view, quality == QualityLevel.Low ? 4 : LampSet.Most);
        if (lamps.Count == 0) return SurfaceFeatures.None;
        if (quality == QualityLevel.Low || lamps.Shadowing is not { } light) return SurfaceFeatures.Lamps;
        lampMap ??= new LampMap(gl);
        view.Block.LampMatrix = lampMap.Draw(shaders.Get("caster"), light, view.Mask, stage, casters);
        return SurfaceFeatures.Lamps | SurfaceFeatures.LampShadows;
    }

    private void TidySunMaps()
    {
        foreach (var (camera, map) in sunMaps)
        {
            if (Clock.Frame - map.LastUse < FramesUnused) continue;
            map.Dispose();
            sunMaps.Remove(camera);
        }
    }

    private void Clear(bool intoTexture)
    {
        var (left, bottom, width, height) = view.Pixels;
        gl.Viewport(left, bottom, (uint)width, (uint)height);
        gl.Enable(EnableCap.ScissorTest);
        gl.Scissor(left, bottom, (uint)width, (uint)height);
        var color = view.Camera.BackgroundColor;
        var alpha = intoTexture ? color.a : 1;
        gl.ClearColor(color.r * alpha, color.g * alpha, color.b * alpha, intoTexture ? alpha : 0);
        var depth = ClearBufferMask.DepthBufferBit | ClearBufferMask.StencilBufferBit;
        gl.Clear(view.ShowsPaper ? depth : depth | ClearBufferMask.ColorBufferBit);
    }

    private void SendView()
    {
        gl.BindBufferBase(BufferTargetARB.UniformBuffer, 0, viewBuffer);
        gl.BufferData(BufferTargetARB.UniformBuffer, new ReadOnlySpan<ViewBlock>(in view.Block), BufferUsageARB.StreamDraw);
    }

    public void Dispose()
    {
        foreach (var map in sunMaps.Values) map.Dispose();
        lampMap?.Dispose();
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
