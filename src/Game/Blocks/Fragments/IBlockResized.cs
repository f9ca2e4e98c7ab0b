namespace Rollendra.Game.Blocks;

/// <summary>A component whose look depends on its size in the world.</summary>
public interface IBlockResized
{
    /// <summary>Called when the block or one of its parents was scaled, or when the block has a new parent.</summary>
    void OnResized();
}
