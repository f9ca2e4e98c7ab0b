namespace Rollendra.Game.Blocks;

/// <summary>Where a built block finds its materials, its neighbours and somebody to report to.</summary>
public sealed class BlockContext : Component
{
    /// <summary>The resources of the level, or of the group from whose definition the block comes.</summary>
    public ResourceManager? ResourceManager;

    /// <summary>A copy has no GUID, and so no place in the map.</summary>
    [NotStored] public BlockGuidManager? BlockGuidManager;
    public ILogger? Logger;
}
