using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>The scene's fog and ambient light, and the pattern of the printed sheet below the level.</summary>
public static class Atmosphere
{
    private static readonly Color defaultBackground = Color.Rgb(0x5198D2);
    private static readonly Color defaultAmbientLight = Color.Rgb(0x9FB6DC);
    private static Color levelBackground = defaultBackground;

    /// <summary>A single player's camera is 19 units away from the marble, so fog begins 20 units beyond it.</summary>
    private const float DefaultFogStart = 39;
    private const float DefaultFogEnd = 69;

    public static bool Fog { get; set; } = true;

    /// <summary>The distance from the camera at which fog begins. From <see cref="FogEnd"/> on, it hides everything.</summary>
    public static float FogStart { get; set; } = DefaultFogStart;
    public static float FogEnd { get; set; } = DefaultFogEnd;
    public static Color FogColor { get => CustomFogColor ?? levelBackground; set => CustomFogColor = value; }

    /// <summary>The colour set through <see cref="FogColor"/>. If null, distant objects fade into the background.</summary>
    internal static Color? CustomFogColor { get; private set; }

    /// <summary>The light that an upward face gets in the shadow.</summary>
    public static Color AmbientLight { get; set; } = defaultAmbientLight;

    /// <summary>The pattern on the sheet below a level. Changes show when the level's static geometry is next gathered.</summary>
    public static PaperPrint Print { get; set; }

    /// <summary>Adapts the fog, the ambient light and the pattern of the printed sheet to a level's background colour.</summary>
    public static void UseBackground(Color background)
    {
        levelBackground = background;
        CustomFogColor = null;
        foreach (var (chapterBackground, ambientLight, print) in chapters)
        {
            if (chapterBackground != background) continue;
            AmbientLight = ambientLight;
            Print = print;
            return;
        }

        // Any other background tints the ambient light a little.
        AmbientLight = (background * 0.3f + Color.Rgb(0xB8B0CD) * 0.7f).WithAlpha(1);
        Print = PaperPrint.Scallops;
    }

    /// <summary>The ambient light and the sheet's pattern for the background colour of each built-in chapter.</summary>
    private static readonly (Color Background, Color AmbientLight, PaperPrint Print)[] chapters =
    [
        (Color.Rgb(0x5198D2), Color.Rgb(0x9FB6DC), PaperPrint.Scallops),
        (Color.Rgb(0x6FB796), Color.Rgb(0x9DBFB4), PaperPrint.Circles),
        (Color.Rgb(0xF0B840), Color.Rgb(0xC0A8A0), PaperPrint.Honeycomb),
        (Color.Rgb(0xD5604F), Color.Rgb(0xC09CAC), PaperPrint.Lozenges),
    ];

    internal static void Reset()
    {
        Fog = true;
        FogStart = DefaultFogStart;
        FogEnd = DefaultFogEnd;
        levelBackground = defaultBackground;
        CustomFogColor = null;
        AmbientLight = defaultAmbientLight;
        Print = PaperPrint.Scallops;
    }
}
