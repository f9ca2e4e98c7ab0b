using Rollendra.Engine.Maths;
using Vector3 = System.Numerics.Vector3;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// The lamps (all lights except the sun) that light a view. If there are too many, those with shadows are preferred, then those nearest to
/// the point that the camera looks at.
/// </summary>
internal sealed class LampSet
{
    public const int MaxLamps = 8;

    /// <summary>Directional lamps get a position at this distance, so that their light is practically parallel.</summary>
    private const float FarAway = 10_000;

    /// <summary>The cosine for lamps without a cone. It is less than any real cosine, so that every direction counts as inside.</summary>
    private const float NoCone = -2;

    /// <summary>
    /// If there are too many lamps, the farthest of those chosen fade over this distance, so that none goes on or off at once.
    /// </summary>
    private const float FadeDistance = 3;

    private readonly List<(Light Light, float Distance)> found = [];

    /// <summary>The shader features for the lamps; none if no lamp lights the view.</summary>
    public SurfaceFeatures Features { get; private set; }

    /// <summary>The nearest lamp with shadows, or null if there is none.</summary>
    public Light? Shadowing { get; private set; }

    /// <summary>Finds the lamps that light a view, and passes up to <paramref name="maxCount"/> of them to its shaders.</summary>
    /// <param name="target">The point that the camera looks at.</param>
    public void Collect(CameraView view, Vector3 target, int maxCount)
    {
        found.Clear();
        Shadowing = null;
        var lampsInScene = 0;
        foreach (var light in VisibleWorld.Lights)
        {
            if (light == view.Sun || (light.CullingMask & view.Mask) == 0 || light.Intensity <= 0) continue;
            lampsInScene++;
            if (light.Type == LightType.Directional)
            {
                found.Add((light, 0));
                continue;
            }

            var litBox = new Bounds(light.Transform.Position, Maths.Vector3.One * (light.Range * 2));
            if (!view.Frustum.Shows(litBox)) continue;

            // A lamp whose light has left the view counts as farther away, so that it is left out before the box has left the view as well.
            // Otherwise, another lamp would go on at that moment.
            var distanceToView = view.Frustum.DistanceTo(light.Transform.Position, light.Range);
            found.Add((light, ((Vector3)light.Transform.Position - target).Length() + distanceToView));
        }

        // Lamps with shadows come first, because the shader applies the shadow map to lamp 0.
        found.Sort(static (a, b) =>
        {
            if (CastsShadows(a.Light) == CastsShadows(b.Light)) return a.Distance.CompareTo(b.Distance);
            return CastsShadows(a.Light) ? -1 : 1;
        });
        if (found.Count > 0 && CastsShadows(found[0].Light)) Shadowing = found[0].Light;
        var count = Math.Min(found.Count, maxCount);
        var (firstFading, fadeStart, fadeEnd) = FindFade(count);
        for (var i = 0; i < count; i++)
        {
            var (light, distance) = found[i];
            var strength = i < firstFading ? 1 : Math.Clamp((fadeEnd - distance) / (fadeEnd - fadeStart), 0, 1);
            Write(ref view.Block, i, light, light.Intensity * strength);
        }

        // Some shaders always read four lamps, however many there are.
        for (var i = count; i < MaxLamps; i++) view.Block.LampColors[i] = view.Block.LampAxes[i] = default;
        view.Block.Lamps = new Vector4(count, 0, 0, 0);

        // Chosen by the number of lamps in the whole scene. The number in view changes all the time, and each switch to a new shader causes
        // a hitch.
        Features = count == 0 ? SurfaceFeatures.None : lampsInScene switch
        {
            1 => SurfaceFeatures.OneLamp,
            <= 4 => SurfaceFeatures.FourLamps,
            _ => SurfaceFeatures.CountedLamps,
        };
    }

    /// <summary>
    /// Returns the first lamp that may fade, and the distances between which lamps get darker. The first one is always fully bright.
    /// </summary>
    private (int First, float Start, float End) FindFade(int count)
    {
        if (found.Count == count) return (count, 0, 0);

        // Lamps with shadows are preferred at any distance, so they fade only if one of them is left out.
        var (leftOut, distance) = found[count];
        bool Fades(Light light) => light.Type != LightType.Directional && CastsShadows(light) == CastsShadows(leftOut);
        var first = 0;
        while (first < count && !Fades(found[first].Light)) first++;

        // The nearest lamp that is left out would be dark. Without the addition, so would all others at the same distance.
        var end = distance + 0.01f;
        return (first, MathF.Max(end - FadeDistance, found[first].Distance), end);
    }

    private static bool CastsShadows(Light light) => light.Shadows != LightShadows.None && light.Type != LightType.Directional;

    /// <summary>Writes the shader values of one lamp.</summary>
    private static void Write(ref ViewBlock block, int index, Light light, float intensity)
    {
        Vector3 position = light.Transform.Position, axis = light.Transform.Forward;
        var color = CameraView.ToLinear(light.Color) * intensity;
        var edgeCosine = NoCone;
        var sharpness = 1f;
        if (light.Type == LightType.Spot)
        {
            // The light fades out over the outer quarter of the cone.
            var halfAngle = CameraView.HalfInRadians(Math.Clamp(light.SpotAngle, 1, 179));
            edgeCosine = MathF.Cos(halfAngle);
            sharpness = 1 / MathF.Max(MathF.Cos(halfAngle * 0.75f) - edgeCosine, 1e-4f);
        }

        // The fourth number is 1 / range. For directional lamps it is 0, because their range is infinite.
        block.LampPositions[index] = light.Type == LightType.Directional
            ? new Vector4(axis * -FarAway, 0)
            : new Vector4(position, 1 / MathF.Max(light.Range, 0.01f));
        block.LampColors[index] = new Vector4(color, edgeCosine * sharpness);
        block.LampAxes[index] = new Vector4(axis * sharpness, MathF.Max(color.X, MathF.Max(color.Y, color.Z)));
    }
}
