using Rollendra.Engine.App;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>The shadow maps of one camera: the sun's and that of one lamp.</summary>
internal sealed class ViewShadows(GL gl, ShaderLibrary shaders, CasterPainter casters) : IDisposable
{
    private const int MapSize = 1536;
    private const int SmallMapSize = 1024;

    private SunMap? sunMap;
    private LampMap? lampMap;
    private SurfaceFeatures features;

    public long LastUse { get; private set; }

    /// <summary>Whether the maps were drawn for a frame that hasn't used them yet.</summary>
    public bool AreFresh { get; private set; }

    /// <summary>Draws the maps of the lights that throw shadows. There are none at low quality.</summary>
    public void Draw(CameraView view, GpuStage? stage, int stageVersion, Light? lamp, QualityLevel quality)
    {
        LastUse = Clock.Frame;
        AreFresh = true;
        features = SurfaceFeatures.None;
        if (quality == QualityLevel.Low) return;

        if (view.Sun is { Shadows: not LightShadows.None } sun && view.Camera.SunShadows)
        {
            // With a split screen, each view is only about half as wide. A replay can go from there to a single view.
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

    /// <summary>Tells the shaders where the shadow maps are, and how to find a place in them.</summary>
    /// <returns>The shader features that surfaces need to show the shadows.</returns>
    public SurfaceFeatures Use(CameraView view)
    {
        AreFresh = false;
        if ((features & (SurfaceFeatures.SunMap | SurfaceFeatures.SoftSunMap)) != 0)
        {
            sunMap!.Bind();
            view.Block.SunMatrix = sunMap.Lookup;
            view.Block.Fog.Z = sunMap.Texel;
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
