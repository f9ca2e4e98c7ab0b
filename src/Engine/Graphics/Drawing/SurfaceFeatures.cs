namespace Rollendra.Engine.Graphics;

/// <summary>The features of the surface shader that depend on the view. Others depend on the material.</summary>
[Flags]
internal enum SurfaceFeatures
{
    None = 0,
    Volume = 1,
    Seams = 2,

    /// <summary>Shadows from the sun's shadow map.</summary>
    SunMap = 4,
    Alpha = 16,
    OneMarble = 32,
    FourMarbles = 64,

    /// <summary>
    /// Shaders with a fixed number of lamps are much faster than those with <see cref="CountedLamps"/>, whose loop ends at the number of
    /// lamps in the view.
    /// </summary>
    OneLamp = 128,
    FourLamps = 256,
    CountedLamps = 512,
    LampShadows = 1024,
}
