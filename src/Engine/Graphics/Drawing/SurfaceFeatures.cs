namespace Rollendra.Engine.Graphics;

/// <summary>What a view asks of the surface shader, beside what materials ask.</summary>
[Flags]
internal enum SurfaceFeatures
{
    None = 0,
    Volume = 1,
    Seams = 2,

    /// <summary>Shadows from the sun map, looked up once or four times.</summary>
    SunMap = 4,
    SoftSunMap = 8,
    Alpha = 16,
    OneMarble = 32,
    FourMarbles = 64,

    /// <summary>A fixed number of lamps costs far less than a number that the shader has to read.</summary>
    OneLamp = 128,
    FourLamps = 256,
    CountedLamps = 512,
    LampShadows = 1024,
}

/// <summary>The surface shader in all its forms.</summary>
internal sealed class SurfaceShaders(ShaderLibrary shaders)
{
    private static readonly (SurfaceFeatures Flag, string Name)[] names =
    [
        (SurfaceFeatures.Volume, "VOLUME"),
        (SurfaceFeatures.Seams, "SEAMS"),
        (SurfaceFeatures.SunMap, "TAPS=1"),
        (SurfaceFeatures.SoftSunMap, "TAPS=4"),
        (SurfaceFeatures.OneMarble, "MARBLES=1"),
        (SurfaceFeatures.FourMarbles, "MARBLES=4"),
        (SurfaceFeatures.OneLamp, "LAMPS=1"),
        (SurfaceFeatures.FourLamps, "LAMPS=4"),
        (SurfaceFeatures.CountedLamps, "LAMPS=int(lampInfo.x)"),
        (SurfaceFeatures.Alpha, "ALPHA"),
        (SurfaceFeatures.LampShadows, "LAMP_SHADOWS"),
    ];

    private readonly Dictionary<(SurfaceFeatures, string), ShaderProgram> programs = [];

    public ShaderProgram Get(SurfaceFeatures features, string materialFeatures)
    {
        if (programs.TryGetValue((features, materialFeatures), out var known)) return known;
        var text = string.Join(' ', names.Where(name => features.HasFlag(name.Flag)).Select(name => name.Name)) + materialFeatures;
        return programs[(features, materialFeatures)] = shaders.Get("surface", text);
    }
}
