namespace Rollendra.Game.Blocks;

/// <summary>The resources, GUID map and logger of a block in a level.</summary>
public sealed class BlockContext : Component
{
    /// <summary>The resources of the level, or of the group from whose definition the block comes.</summary>
    public ResourceManager? ResourceManager;

    /// <summary>Not copied with the component, since a copied block has no GUID and so isn't in the map.</summary>
    [NotStored] public BlockGuidManager? BlockGuidManager;
    public ILogger? Logger;
}
