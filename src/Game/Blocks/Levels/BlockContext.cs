namespace Rollendra.Game.Blocks;

/// <summary>Gives a built block its resources, the GUIDs of the blocks around it, and a logger.</summary>
public sealed class BlockContext : Component
{
    /// <summary>The resources of the level, or of the group from whose definition the block comes.</summary>
    public ResourceManager? ResourceManager;

    /// <summary>Not copied with the component, since a copied block has no GUID and so isn't in the map.</summary>
    [NotStored] public BlockGuidManager? BlockGuidManager;
    public ILogger? Logger;
}
