using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Older name of the blend modes in <see cref="MaterialExtensions"/>.</summary>
public static class RenderModeUtils
{
    public enum Mode { Opaque, Cutout, Fade, Transparent }

    public static void SetupMaterialWithBlendMode(this Material material, Mode blendMode) =>
        material.SetupMaterialWithBlendMode((MaterialExtensions.Mode)blendMode);
}
