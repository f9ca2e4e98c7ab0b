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
