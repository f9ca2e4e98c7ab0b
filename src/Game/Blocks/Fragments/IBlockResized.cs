namespace Rollendra.Game.Blocks;

/// <summary>A component whose look depends on its size in the world.</summary>
public interface IBlockResized
{
    /// <summary>The scale of its block or of a container round it was set, or one of them has got another parent.</summary>
    void OnResized();
}
