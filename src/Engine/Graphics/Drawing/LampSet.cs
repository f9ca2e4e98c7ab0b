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

    /// <summary>Directional lamps shine from a place so far away that their light is parallel.</summary>
    private const float FarAway = 10_000;

    /// <summary>Less than any cosine, so that every direction lies within the cone.</summary>
    private const float NoCone = -2;
    private readonly List<(Light Light, float Distance)> found = [];

    /// <summary>
    /// None if no lamp shines on the view. Otherwise, they depend on how many lamps shine anywhere: the view moves all the time, and each
    /// change to a new shader would make the game hitch.
    /// </summary>
    public SurfaceFeatures Features { get; private set; }

    /// <summary>The nearest lamp that throws shadows; null if there is none.</summary>
    public Light? Shadowing { get; private set; }

    /// <summary>Passes the lamps that shine on a view to its shaders.</summary>
    public void Collect(CameraView view, int most)
    {
        found.Clear();
        Shadowing = null;
        var shining = 0;
        foreach (var light in VisibleWorld.Lights)
        {
            if (light == view.Sun || (light.CullingMask & view.Mask) == 0 || light.Intensity <= 0) continue;
            shining++;
            if (light.Type == LightType.Directional)
            {
                found.Add((light, 0));
                continue;
            }

            var litBox = new Bounds(light.Transform.Position, Maths.Vector3.One * (light.Range * 2));
            if (view.Frustum.Shows(litBox)) found.Add((light, ((Vector3)light.Transform.Position - view.Eye).Length()));
        }

        // Lamps that throw shadows come first, so that the shadow map always belongs to number 0.
        found.Sort(static (a, b) =>
        {
            if (ThrowsShadows(a.Light) == ThrowsShadows(b.Light)) return a.Distance.CompareTo(b.Distance);
            return ThrowsShadows(a.Light) ? -1 : 1;
        });
        if (found.Count > 0 && ThrowsShadows(found[0].Light)) Shadowing = found[0].Light;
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

    private static bool ThrowsShadows(Light light) => light.Shadows != LightShadows.None && light.Type != LightType.Directional;

    /// <summary>Writes where a lamp is, and how it shines, for the shaders of a view.</summary>
    private static void Write(ref ViewBlock block, int number, Light light)
    {
        Vector3 position = light.Transform.Position, axis = light.Transform.Forward;
        var color = CameraView.Squared(light.Color) * light.Intensity;
        var edgeCosine = NoCone;
        var sharpness = 1f;
        if (light.Type == LightType.Spot)
        {
            // The light fades out over the outer quarter of the cone.
            var halfAngle = CameraView.HalfInRadians(Math.Clamp(light.SpotAngle, 1, 179));
            edgeCosine = MathF.Cos(halfAngle);
            sharpness = 1 / MathF.Max(MathF.Cos(halfAngle * 0.75f) - edgeCosine, 1e-4f);
        }

        block.LampPositions[number] = light.Type == LightType.Directional
            ? new Vector4(axis * -FarAway, 0)
            : new Vector4(position, 1 / MathF.Max(light.Range, 0.01f));
        block.LampColors[number] = new Vector4(color, edgeCosine);
        block.LampAxes[number] = new Vector4(axis, sharpness);
    }
}
