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

    /// <summary>
    /// Converts a block's file to the format of version 1.2.0. Older files contain only the tree of blocks, or a dictionary with the name
    /// of the block as the key and the tree as the value.
    /// </summary>
    private void MigrateBlockTo120(string folder)
    {
        DeleteItemInfo(folder);
        if (Holds(folder, PayloadFile)) fs.Move(Path.Combine(folder, PayloadFile), Path.Combine(folder, BlockFile));

        // Read the file in both formats. The right one is the one that results in blocks.
        var stored = Read(folder, BlockFile);
        var treesByName = stored.AsOrNull<Dictionary<string, TreeNode<SerializedBlock>?>>();
        var namedTree = treesByName?.Values.FirstOrDefault();
        var bareTree = stored.AsOrNull<TreeNode<SerializedBlock>>();
        var isBare = HasBlocks(bareTree) && !HasBlocks(namedTree);
        var tree = isBare ? bareTree : namedTree;
        if (tree is null) return;

        // Only the first tree of a dictionary is used. If there are more, keep them in a backup.
        if (!isBare && treesByName!.Count > 1) BackUp(folder, stored);
        Rewrite(folder, BlockFile, new BlockGroup { Block = tree, IsGroup = tree.Item is null, Version = v120 });

        static bool HasBlocks(TreeNode<SerializedBlock>? tree) => tree is { Item: not null } or { Children.Count: > 0 };
    }

    /// <summary>Removes the GUID from a block's file. Since 1.4.1, files that define a single block are invalid if they have one.</summary>
    private void MigrateBlockTo141(string folder)
    {
        var block = Read(folder, BlockFile).As<BlockGroup>();
        if (block.Block is null) throw new InvalidDataException($"[{BlockFile}] holds no block.");
        if (!block.IsGroup && block.Block.Item is { } item) item.GUID = null;
        block.Version = v141;
        Rewrite(folder, BlockFile, block);
    }
}
