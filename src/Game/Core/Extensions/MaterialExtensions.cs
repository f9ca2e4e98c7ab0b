/*
 * Switches a material between four ways of covering what lies behind it. The mode picks one row of
 * settings, and Set writes the whole row to the material.
 */
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

public static class MaterialExtensions
{
    /// <summary>How a material covers what lies behind it. Stored by name.</summary>
    public enum Mode { Opaque, Cutout, Fade, Transparent }

    private const float One = 1;
    private const float Zero = 0;
    private const float SourceAlpha = 5;
    private const float OneMinusSourceAlpha = 10;

    /// <summary>Every mode sets all that any other sets, so each may follow each.</summary>
    public static void SetupMaterialWithBlendMode(this Material material, Mode mode)
    {
        // A value outside the enum matches no case and leaves the material as it was.
        switch (mode)
        {
            case Mode.Opaque:
                Set(material, One, Zero, true, "", -1);
                break;
            case Mode.Cutout:
                Set(material, One, Zero, true, "_ALPHATEST_ON", 2450);
                break;
            case Mode.Fade:
                Set(material, SourceAlpha, OneMinusSourceAlpha, true, "_ALPHABLEND_ON", 3000);
                break;
            case Mode.Transparent:
                // The only mode that doesn't write depth. Unlike Fade, it leaves the source factor
                // at One.
                Set(material, One, OneMinusSourceAlpha, false, "_ALPHAPREMULTIPLY_ON", 3000);
                break;
        }
    }

    private static void Set(Material material, float source, float destination, bool writesDepth, string keyword, int queue)
    {
        material.SetFloat("_SrcBlend", source);
        material.SetFloat("_DstBlend", destination);
        material.SetFloat("_ZWrite", writesDepth ? 1 : 0);
        // Sets all three keywords each time, so that the one from the previous mode goes off. From
        // Cutout to Fade, _ALPHATEST_ON becomes false and _ALPHABLEND_ON true.
        foreach (var name in (string[])["_ALPHATEST_ON", "_ALPHABLEND_ON", "_ALPHAPREMULTIPLY_ON"]) material.SetKeyword(name, name == keyword);
        material.RenderQueue = queue;
    }
}
