namespace Rollendra.Game.Blocks;

/// <summary>Knows block definitions by their ids.</summary>
public interface IBlockProvider
{
    IReadOnlySet<string> Ids { get; }
    IReadOnlySet<BlockGroup> Definitions { get; }
    BlockGroup? Get(string id);

    /// <summary>What a placed group or a section consists of. Templates and single blocks never answer to it.</summary>
    BlockGroup? GetGroup(string id);
}
