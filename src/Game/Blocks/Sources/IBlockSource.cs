/*
 * Adds storage to lookup, so that GroupMover can copy a definition's folder between sources and
 * load it.
 */
namespace Rollendra.Game.Blocks;

/// <summary>A place where definitions are stored.</summary>
public interface IBlockSource : IBlockProvider
{
    /// <summary>
    /// Null, like RelativePath, for the game's templates.
    /// </summary>
    Storage? Storage { get; }
    string? RelativePath { get; }
    void Remove(string id);
    BlockGroup Create(string name, BlockGroup block);
    void Save(BlockGroup block);
    BlockGroup LoadBlock(Storage storage, string name);
}
