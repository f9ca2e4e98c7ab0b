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
    /// Gives a block's file the form of version 1.2.0. An older file holds a bare tree, or a map from the block's name to its tree.
    /// </summary>
    private void MigrateBlockTo120(string folder)
    {
        DeleteItemInfo(folder);
        if (Holds(folder, PayloadFile)) fs.Move(Path.Combine(folder, PayloadFile), Path.Combine(folder, BlockFile));

        // The file is read in both forms, and the one in which it holds blocks is the right one.
        var stored = Read(folder, BlockFile);
        var treesByName = stored.AsOrNull<Dictionary<string, TreeNode<SerializedBlock>?>>();
        var namedTree = treesByName?.Values.FirstOrDefault();
        var bareTree = stored.AsOrNull<TreeNode<SerializedBlock>>();
        var isBare = HasBlocks(bareTree) && !HasBlocks(namedTree);
        var tree = isBare ? bareTree : namedTree;
        if (tree is null) return;

        // Only the first tree of a map is used, so a copy keeps the others.
        if (!isBare && treesByName!.Count > 1) KeepCopy(folder, stored);
        Rewrite(folder, BlockFile, new BlockGroup { Block = tree, IsGroup = tree.Item is null, Version = v120 });

        static bool HasBlocks(TreeNode<SerializedBlock>? tree) => tree is { Item: not null } or { Children.Count: > 0 };
    }

    /// <summary>Removes the GUID of a single block, which definitions may no longer have.</summary>
    private void MigrateBlockTo141(string folder)
    {
        var block = Read(folder, BlockFile).As<BlockGroup>();
        if (block.Block is null) throw new InvalidDataException($"[{BlockFile}] holds no block.");

        // Since 1.4.1, the definition of a single block may not have a GUID.
        if (!block.IsGroup && block.Block.Item is { } item) item.GUID = null;
        block.Version = v141;
        Rewrite(folder, BlockFile, block);
    }
}
