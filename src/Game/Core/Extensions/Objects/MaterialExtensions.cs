using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Sets how materials blend.</summary>
public static class MaterialExtensions
{
    /// <summary>How a surface lets through what is behind it. The numbers are stored in levels.</summary>
    public enum Mode { Opaque, Cutout, Fade, Transparent }

    // The numbers of the blend factors in a material's properties.
    private const int Zero = 0, One = 1, SourceAlpha = 5, OneMinusSourceAlpha = 10;

    // When a surface is drawn: lower queues come first. With the automatic one, that depends on whether the surface is transparent.
    private const int AutomaticQueue = -1, CutoutQueue = 2450, TransparentQueue = 3000;

    /// <summary>The settings for each mode, in the order of the enumeration.</summary>
    private static readonly (int Source, int Destination, bool WritesDepth, string? Keyword, int Queue)[] modes =
    [
        (One, Zero, true, null, AutomaticQueue),
        (One, Zero, true, "_ALPHATEST_ON", CutoutQueue),
        (SourceAlpha, OneMinusSourceAlpha, true, "_ALPHABLEND_ON", TransparentQueue),
        (One, OneMinusSourceAlpha, false, "_ALPHAPREMULTIPLY_ON", TransparentQueue),
    ];

    /// <summary>An unknown mode changes nothing.</summary>
    public static void SetupMaterialWithBlendMode(this Material material, Mode blendMode)
    {
        if (!Enum.IsDefined(blendMode)) return;

        var mode = modes[(int)blendMode];
        material.SetFloat("_SrcBlend", mode.Source);
        material.SetFloat("_DstBlend", mode.Destination);
        material.SetFloat("_ZWrite", mode.WritesDepth ? 1 : 0);
        foreach (var (_, _, _, keyword, _) in modes)
            if (keyword != null) material.SetKeyword(keyword, keyword == mode.Keyword);
        material.RenderQueue = mode.Queue;
    }
}
