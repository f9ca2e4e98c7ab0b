using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Sets the blend mode of materials.</summary>
public static class MaterialExtensions
{
    /// <summary>Levels store these names. The order has to match `modes` below and <see cref="RenderModeUtils.Mode"/>.</summary>
    public enum Mode { Opaque, Cutout, Fade, Transparent }

    // Blend factors, as stored in the properties _SrcBlend and _DstBlend.
    private const int Zero = 0, One = 1, SourceAlpha = 5, OneMinusSourceAlpha = 10;

    // Render queues. Materials with a lower queue are drawn first. The automatic queue depends on whether the material is transparent.
    private const int AutomaticQueue = -1, CutoutQueue = 2450, TransparentQueue = 3000;

    /// <summary>Material settings for each blend mode.</summary>
    private static readonly (int Source, int Destination, bool WritesDepth, string? Keyword, int Queue)[] modes =
    [
        (One, Zero, true, null, AutomaticQueue),
        (One, Zero, true, "_ALPHATEST_ON", CutoutQueue),
        (SourceAlpha, OneMinusSourceAlpha, true, "_ALPHABLEND_ON", TransparentQueue),
        (One, OneMinusSourceAlpha, false, "_ALPHAPREMULTIPLY_ON", TransparentQueue),
    ];

    /// <summary>Does nothing for an unknown mode.</summary>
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
