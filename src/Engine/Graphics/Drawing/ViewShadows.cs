using Rollendra.Engine.App;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>The shadow maps of one camera: one for the sun and one for a lamp.</summary>
internal sealed class ViewShadows(GL gl, ShaderLibrary shaders, CasterPainter casters) : IDisposable
{
    private const int MapSize = 1536;
    private const int SmallMapSize = 1024;

    private SunMap? sunMap;
    private LampMap? lampMap;
    private SurfaceFeatures features;

    public long LastUse { get; private set; }

    /// <summary>Whether the maps have already been drawn for the next picture.</summary>
    public bool AreFresh { get; private set; }

    /// <summary>Draws the shadow maps. At low quality there are none.</summary>
    public void Draw(CameraView view, GpuStage? stage, int stageVersion, Light? lamp, QualityLevel quality)
    {
        LastUse = Clock.Frame;
        AreFresh = true;
        features = SurfaceFeatures.None;
        if (quality == QualityLevel.Low) return;

        if (view.Sun is { Shadows: not LightShadows.None } sun && view.Camera.SunShadows)
        {
            // A smaller map is enough for a split screen. It is replaced if the view fills the screen later, as can happen in replays.
            var fillsScreen = view.Pixels.Width > Screen.Width * 0.6f;
            var size = fillsScreen ? MapSize : SmallMapSize;
            if (sunMap is null || sunMap.Size < size)
            {
                sunMap?.Dispose();
                sunMap = new SunMap(gl, size);
            }

            sunMap.Draw(shaders.Get("caster"), view, ViewFocus.Find(view, stage), stage, stageVersion, casters);
            var isSoft = quality == QualityLevel.High && sun.Shadows == LightShadows.Soft;
            features = isSoft ? SurfaceFeatures.SoftSunMap : SurfaceFeatures.SunMap;
        }

        if (lamp is null) return;
        lampMap ??= new LampMap(gl);
        lampMap.Draw(shaders.Get("caster"), lamp, view.Mask, stage, casters);
        features |= SurfaceFeatures.LampShadows;
    }

    /// <summary>Binds the shadow maps, and passes their matrices to the shaders.</summary>
    /// <returns>The shader features for surfaces with these shadows.</returns>
    public SurfaceFeatures Use(CameraView view)
    {
        // The next picture needs new maps.
        AreFresh = false;
        if ((features & (SurfaceFeatures.SunMap | SurfaceFeatures.SoftSunMap)) != 0)
        {
            sunMap!.Bind();
            view.Block.SunMatrix = sunMap.Lookup;
            view.Block.SunMapTexel = sunMap.Texel;
        }

        if ((features & SurfaceFeatures.LampShadows) != 0)
        {
            lampMap!.Bind();
            view.Block.LampMatrix = lampMap.Lookup;
        }

        return features;
    }

    public void Dispose()
    {
        sunMap?.Dispose();
        lampMap?.Dispose();
    }
}
