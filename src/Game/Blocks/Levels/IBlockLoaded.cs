namespace Rollendra.Game.Blocks;

/// <summary>A component that has work to do as soon as the attributes of its block are loaded.</summary>
public interface IBlockLoaded
{
    void OnLoaded();
}
