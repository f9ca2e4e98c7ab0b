namespace Rollendra.Game.Blocks;

/// <summary>Knows block definitions by their ids.</summary>
public interface IBlockProvider
{
    IReadOnlySet<string> Ids { get; }
    IReadOnlySet<BlockGroup> Definitions { get; }
    BlockGroup? Get(string id);
}
