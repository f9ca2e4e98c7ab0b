/*
 * Joins the names of the view's flags and a material's feature string into one list for
 * ShaderLibrary, and keeps the resulting program so that later requests for the same combination
 * skip that work.
 */
namespace Rollendra.Engine.Graphics;

/// <summary>Caches the variants of the surface shader, and of the special shaders of some materials.</summary>
internal sealed class SurfaceShaders(ShaderLibrary shaders)
{
    /// <summary>
    /// The order here, not the flags' values, sets the order in the list: Alpha | OneLamp gives
    /// "LAMPS=1 ALPHA". A flag without an entry is dropped silently.
    /// </summary>
    private static readonly (SurfaceFeatures Flag, string Name)[] names =
    [
        (SurfaceFeatures.Volume, "VOLUME"),
        (SurfaceFeatures.Seams, "SEAMS"),
        (SurfaceFeatures.SunMap, "SUN_MAP"),
        (SurfaceFeatures.OneMarble, "MARBLES=1"),
        (SurfaceFeatures.FourMarbles, "MARBLES=4"),
        (SurfaceFeatures.OneLamp, "LAMPS=1"),
        (SurfaceFeatures.FourLamps, "LAMPS=4"),
        (SurfaceFeatures.CountedLamps, "LAMPS=int(lampInfo.x)"),
        (SurfaceFeatures.Alpha, "ALPHA"),
        (SurfaceFeatures.LampShadows, "LAMP_SHADOWS"),
    ];

    /// <summary>
    /// Strings are compared exactly, so the same material features in another order take a separate
    /// entry.
    /// </summary>
    private readonly Dictionary<(SurfaceFeatures, string, string), ShaderProgram> programs = [];

    public ShaderProgram Get(SurfaceFeatures features, string materialFeatures, string shader = "surface")
    {
        if (programs.TryGetValue((features, materialFeatures, shader), out var cached)) return cached;
        var viewFeatures = string.Join(' ', names.Where(name => features.HasFlag(name.Flag)).Select(name => name.Name));

        // Each of the material's features begins with a space.
        return programs[(features, materialFeatures, shader)] = shaders.Get(shader, viewFeatures + materialFeatures);
    }
}
