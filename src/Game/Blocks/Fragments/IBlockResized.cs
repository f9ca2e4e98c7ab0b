namespace Rollendra.Game.Blocks;

/// <summary>A component whose look depends on its size in the world.</summary>
public interface IBlockResized
{
    /// <summary>Called when the block or a container around it was scaled, or has got another parent.</summary>
    void OnResized();
}
