using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>The blend modes under their older name.</summary>
public static class RenderModeUtils
{
    public enum Mode { Opaque, Cutout, Fade, Transparent }

    public static void SetupMaterialWithBlendMode(this Material material, Mode blendMode) =>
        material.SetupMaterialWithBlendMode((MaterialExtensions.Mode)blendMode);
}
