namespace Rollendra.Game.Blocks;

/// <summary>Finds block definitions by their ids.</summary>
public interface IBlockProvider
{
    IReadOnlySet<string> Ids { get; }
    IReadOnlySet<BlockGroup> Definitions { get; }
    BlockGroup? Get(string id);

    /// <summary>The definition of a group, or of the level itself for the id "root". Never returns a template or a single block.</summary>
    BlockGroup? GetGroup(string id);
}
