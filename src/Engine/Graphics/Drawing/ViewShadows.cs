using Rollendra.Engine.App;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>The shadow maps of one camera: one for the sun and one for a lamp.</summary>
internal sealed class ViewShadows(GL gl, ShaderLibrary shaders, uint emptyArray, CasterPainter casters) : IDisposable
{
    /// <summary>The size of the sun's map in texels, for views that fill the screen, half of it or a quarter.</summary>
    private const int MapSize = 1280, HalfMapSize = 1024, QuarterMapSize = 640;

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

        if (view.Sun is { Shadows: not LightShadows.None } && view.Camera.SunShadows)
        {
            // Smaller maps are enough for a split screen. They are replaced if the view gets larger later, as can happen in replays.
            var hasFullWidth = view.Pixels.Width > Screen.Width * 0.6f;
            var hasFullHeight = view.Pixels.Height > Screen.Height * 0.6f;
            var size = hasFullWidth && hasFullHeight ? MapSize : hasFullWidth || hasFullHeight ? HalfMapSize : QuarterMapSize;

            // High quality is meant for graphics cards, which often draw on large screens. There, the edges of coarse shadows look wavy.
            var detail = quality == QualityLevel.High ? 2 : 1;
            if (sunMap is null || sunMap.Detail != detail || sunMap.Size < size * detail)
            {
                sunMap?.Dispose();
                sunMap = new SunMap(gl, shaders, emptyArray, size * detail, detail);
            }

            sunMap.Draw(view, stage, stageVersion, casters);
            features = SurfaceFeatures.SunMap;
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
        if ((features & SurfaceFeatures.SunMap) != 0)
        {
            sunMap!.Bind();
            view.Block.SunMatrix = sunMap.Lookup;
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
