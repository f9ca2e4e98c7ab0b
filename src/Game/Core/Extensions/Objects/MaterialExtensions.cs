using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Sets how materials blend.</summary>
public static class MaterialExtensions
{
    /// <summary>How a surface lets through what is behind it. The numbers are stored in levels.</summary>
    public enum Mode { Opaque, Cutout, Fade, Transparent }

    /// <summary>Blend factors: 0 zero, 1 one, 5 source alpha, 10 one minus source alpha.</summary>
    private static readonly (int Source, int Destination, bool WritesDepth, string? Keyword, int Queue)[] modes =
    [
        (1, 0, true, null, -1),
        (1, 0, true, "_ALPHATEST_ON", 2450),
        (5, 10, true, "_ALPHABLEND_ON", 3000),
        (1, 10, false, "_ALPHAPREMULTIPLY_ON", 3000),
    ];

    /// <summary>An unknown mode changes nothing.</summary>
    public static void SetupMaterialWithBlendMode(this Material material, Mode blendMode)
    {
        if ((uint)blendMode >= modes.Length) return;
        var mode = modes[(int)blendMode];
        material.SetFloat("_SrcBlend", mode.Source);
        material.SetFloat("_DstBlend", mode.Destination);
        material.SetFloat("_ZWrite", mode.WritesDepth ? 1 : 0);
        foreach (var (_, _, _, keyword, _) in modes)
            if (keyword != null) material.SetKeyword(keyword, keyword == mode.Keyword);
        material.RenderQueue = mode.Queue;
    }
}
