namespace Rollendra.Game.Blocks;

/// <summary>Knows block definitions by their ids.</summary>
public interface IBlockProvider
{
    IReadOnlySet<string> Ids { get; }
    IReadOnlySet<BlockGroup> Definitions { get; }
    BlockGroup? Get(string id);

    /// <summary>The definition of a placed group or of a section. Never returns a template or a single block.</summary>
    BlockGroup? GetGroup(string id);
}
