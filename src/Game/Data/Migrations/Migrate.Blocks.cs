using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>The migration steps for the folder of a global block.</summary>
public sealed partial class Migrate
{
    private void RunBlockSteps(string folder)
    {
        var version = VersionFromFile(Path.Combine(folder, BlockFile));
        if (version < v120) MigrateBlockTo120(folder);
        if (version < v141) MigrateBlockTo141(folder);
    }

    /// <summary>An old block is a bare tree, or a map from its name to its tree.</summary>
    private void MigrateBlockTo120(string folder)
    {
        DeleteItemInfo(folder);
        if (Holds(folder, PayloadFile)) fs.Move(Path.Combine(folder, PayloadFile), Path.Combine(folder, BlockFile));

        var stored = Read(folder, BlockFile);
        var map = stored.AsOrNone<Dictionary<string, TreeNode<SerializedBlock>?>>();
        var named = map?.Values.FirstOrDefault();
        var bare = stored.AsOrNone<TreeNode<SerializedBlock>>();
        if ((HasBlocks(named) || !HasBlocks(bare) ? named : bare) is not { } tree) return;

        if (ReferenceEquals(tree, named) && map!.Count > 1) KeepCopy(folder, stored);
        Rewrite(folder, BlockFile, new BlockGroup { Block = tree, IsGroup = tree.Item is null, Version = v120 });

        static bool HasBlocks(TreeNode<SerializedBlock>? tree) => tree is { Item: not null } or { Children.Count: > 0 };
    }

    private void MigrateBlockTo141(string folder)
    {
        var block = Read(folder, BlockFile).As<BlockGroup>();
        if (block.Block is null) throw new InvalidDataException($"[{BlockFile}] holds no block.");

        if (!block.IsGroup && block.Block.Item is { } item) item.GUID = null;
        block.Version = v141;
        Rewrite(folder, BlockFile, block);
    }
}
