using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>What fills the scene beside its lights: fog, ambient light and the paper below.</summary>
public static class Atmosphere
{
    public static bool Fog { get; set; } = true;

    /// <summary>Distances from the camera: no fog before the first, only fog behind the second.</summary>
    public static float FogStart { get; set; } = 20;
    public static float FogEnd { get; set; } = 50;
    public static Color FogColor { get; set; } = Color.Rgb(0x5198D2);

    /// <summary>The light on a top face that lies in the shadow.</summary>
    public static Color AmbientLight { get; set; } = Color.Rgb(0x9FB6DC);

    /// <summary>A large printed sheet lies below the level; cameras show it behind everything.</summary>
    public static bool Paper { get; set; }

    internal static void Reset()
    {
        (Fog, FogStart, FogEnd) = (true, 20, 50);
        FogColor = Color.Rgb(0x5198D2);
        AmbientLight = Color.Rgb(0x9FB6DC);
        Paper = false;
    }
}
