namespace Rollendra.Game.Blocks;

/// <summary>Knows block definitions by their ids.</summary>
public interface IBlockProvider
{
    IReadOnlySet<string> Ids { get; }
    IReadOnlySet<BlockGroup> Definitions { get; }
    BlockGroup? Get(string id);
}

/// <summary>One of the places in which definitions are kept.</summary>
public interface IBlockSource : IBlockProvider
{
    Storage? Storage { get; }
    string? RelativePath { get; }
    void Remove(string id);
    BlockGroup Create(string name, BlockGroup block);
    void Save(BlockGroup block);
    BlockGroup LoadBlock(Storage storage, string name);
}
