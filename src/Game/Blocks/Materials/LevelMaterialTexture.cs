using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>A texture file in the folder of the level or block, and how it is applied to a surface.</summary>
public record struct LevelMaterialTexture(string? Path, FilterMode FilterMode, TextureWrapMode TextureWrapMode)
{
    public static LevelMaterialTexture Default => new(null, FilterMode.Bilinear, TextureWrapMode.Repeat);
}
