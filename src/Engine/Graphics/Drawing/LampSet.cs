using Rollendra.Engine.Maths;
using Vector3 = System.Numerics.Vector3;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// The lamps (all lights other than the sun) that shine on what a view shows. If there are too many, those with shadows come first, then
/// the nearest.
/// </summary>
internal sealed class LampSet
{
    public const int Most = 8;
    private readonly List<(Light Light, float Distance)> found = [];

    /// <summary>
    /// Depends on how many lamps shine anywhere, not only in view: the view moves all the time, and each change to a new shader would make
    /// the game hitch.
    /// </summary>
    public SurfaceFeatures Features { get; private set; }

    /// <summary>The nearest lamp that throws shadows; null if there is none.</summary>
    public Light? Shadowing { get; private set; }

    public void Collect(CameraView view, int most)
    {
        found.Clear();
        Shadowing = null;
        var shining = 0;
        foreach (var light in VisibleWorld.Lights)
        {
            if (light == view.Sun || (light.CullingMask & view.Mask) == 0 || light.Intensity <= 0) continue;
            shining++;
            var isDirectional = light.Type == LightType.Directional;
            if (!isDirectional && !view.Frustum.Shows(new Bounds(light.Transform.Position, Maths.Vector3.One * (light.Range * 2))))
                continue;
            found.Add((light, isDirectional ? 0 : ((Vector3)light.Transform.Position - view.Eye).Length()));
        }

        // Lamps that throw shadows come first, so that the shadow map always belongs to number 0.
        found.Sort(static (a, b) => Throws(a.Light) != Throws(b.Light) ? (Throws(a.Light) ? -1 : 1) : a.Distance.CompareTo(b.Distance));
        if (found.Count > 0 && Throws(found[0].Light)) Shadowing = found[0].Light;
        var count = Math.Min(found.Count, most);
        for (var i = 0; i < count; i++) Write(ref view.Block, i, found[i].Light);
        for (var i = count; i < Most; i++) view.Block.LampColors[i] = default;
        view.Block.Lamps = new Vector4(count, 0, 0, 0);
        Features = count == 0 ? SurfaceFeatures.None : shining switch
        {
            1 => SurfaceFeatures.OneLamp,
            <= 4 => SurfaceFeatures.FourLamps,
            _ => SurfaceFeatures.CountedLamps,
        };
    }

    private static bool Throws(Light light) => light.Shadows != LightShadows.None && light.Type != LightType.Directional;

    private static void Write(ref ViewBlock block, int place, Light light)
    {
        Vector3 position = light.Transform.Position, axis = light.Transform.Forward;
        var color = CameraView.Squared(light.Color) * light.Intensity;
        var edge = -2f;
        var sharpness = 1f;
        if (light.Type == LightType.Spot)
        {
            var half = Math.Clamp(light.SpotAngle, 1, 179) * MathF.PI / 360;
            edge = MathF.Cos(half);
            sharpness = 1 / MathF.Max(MathF.Cos(half * 0.75f) - edge, 1e-4f);
        }

        var isFar = light.Type == LightType.Directional;
        block.LampPlaces[place] = new Vector4(isFar ? axis * -10000 : position, isFar ? 0 : 1 / MathF.Max(light.Range, 0.01f));
        block.LampColors[place] = new Vector4(color, edge);
        block.LampAxes[place] = new Vector4(axis, sharpness);
    }
}
