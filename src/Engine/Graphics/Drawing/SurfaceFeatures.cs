namespace Rollendra.Engine.Graphics;

/// <summary>The features of the surface shader that a view needs; materials may need others.</summary>
[Flags]
internal enum SurfaceFeatures
{
    None = 0,
    Volume = 1,
    Seams = 2,

    /// <summary>Shadows from the sun's shadow map, with one look-up per pixel; <see cref="SoftSunMap"/> makes four.</summary>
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
