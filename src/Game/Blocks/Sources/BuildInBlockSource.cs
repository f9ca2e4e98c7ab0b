using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>The definitions for the game's own templates.</summary>
/// <remarks>They are created on first use, which only happens in the editor.</remarks>
public sealed class BuildInBlockSource(ILogger logger, IEnumerable<Prefab> templates, LevelType levelType)
    : BaseBlockProvider(logger), IBlockSource
{
    private bool areDefined;

    public Storage? Storage => null;
    public string? RelativePath => null;

    public override IReadOnlySet<string> Ids => DefineOnce().Keys.ToHashSet(StringComparer.OrdinalIgnoreCase);
    public override IReadOnlySet<BlockGroup> Definitions => DefineOnce().Values.ToHashSet();

    public override BlockGroup? Get(string id)
    {
        // Creating the definitions is slow, so first checks whether there is a template with this id.
        var mayExist = areDefined || templates.Any(template => template.Id.Equals(id, StringComparison.OrdinalIgnoreCase));
        return mayExist ? DefineOnce().GetValueOrDefault(id) : null;
    }

    /// <summary>Returns the blocks that this level may use. The first call creates their definitions.</summary>
    private CaseInsensitiveDictionary<BlockGroup> DefineOnce()
    {
        if (areDefined) return Blocks;
        var isDeveloper = Context.InternalRootPath != null;
        foreach (var block in templates.Select(template => template.Block))
        {
            var isForThisType = (block.AvailableLevelTypes & levelType) != 0;
            if (isForThisType && (isDeveloper || !block.DevOnly)) Blocks[block.ID!] = Define(block);
        }

        areDefined = true;
        return Blocks;
    }

    private static BlockGroup Define(Block block) => new()
    {
        Id = block.ID!,
        Name = (string.IsNullOrEmpty(block.Alias) ? block.ID! : block.Alias).ToProperCase(),
        Priority = block.Priority,
        Category = block.Category,
        IsFavorite = block.Favorite,
        IsHidden = block.Hidden,
        Block = new TreeNode<SerializedBlock>(new SerializedBlock { ID = block.ID }),
        BlockSourceType = BlockSourceType.BuildIn,
    };

    public void Remove(string id) => throw new InvalidOperationException($"Cannot remove build in block [{id}]");
    public BlockGroup Create(string name, BlockGroup block) => throw new InvalidOperationException("Creating blocks is not allowed");
    public void Save(BlockGroup block) => throw new InvalidOperationException("Saving blocks is not allowed");
    public BlockGroup LoadBlock(Storage storage, string name) => throw new InvalidOperationException("Loading blocks is not allowed");
}
