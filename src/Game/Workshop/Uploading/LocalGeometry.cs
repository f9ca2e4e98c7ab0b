using Rollendra.Game.Blocks;

namespace Rollendra.Game.Workshop;

/// <summary>Adds copies of the user's global groups to a packed level that uses them, because other players don't have them.</summary>
internal sealed class LocalGeometry
{
    private const string Folder = "blocks";

    private readonly JsonFileStorage level;
    private readonly IBlockProvider globalBlocks;
    private readonly HashSet<string> localNames;
    private readonly Dictionary<BlockGroup, string> copyNames = [];

    /// <summary>Names of groups in the level's folder that haven't been searched for references to global groups yet.</summary>
    private readonly Queue<string> unprocessed;

    public LocalGeometry(string levelDirectory, IBlockProvider globalBlocks)
    {
        this.globalBlocks = globalBlocks;
        level = new JsonFileStorage(levelDirectory);
        localNames = level.Dirs(Folder).Select(path => Path.GetFileName(path)).ToHashSet(StringComparer.OrdinalIgnoreCase);
        unprocessed = new Queue<string>(localNames);
    }

    /// <summary>Copies all global groups that the level uses, directly or through other groups, into its folder.</summary>
    public void CopyGlobalGroups()
    {
        if (level.Read<TreeNode<SerializedBlock>>("block.json") is { } tree)
        {
            var hasChanged = CopyGroupsUsedIn(tree);
            if (hasChanged) level.Write("block.json", tree);
        }

        // Copied groups are added to this queue, because they can refer to further global groups.
        while (unprocessed.TryDequeue(out var name))
        {
            var file = $"{Folder}/{name}/block.json";
            if (!File.Exists(level.Root + file)) continue;

            if (level.Read<BlockGroup>(file) is not { Block: { } content } group) continue;
            var hasChanged = CopyGroupsUsedIn(content);
            if (hasChanged) level.Write(file, group);
        }
    }

    /// <summary>Copies the global groups in the tree and updates the references to them. Returns whether the tree has changed.</summary>
    private bool CopyGroupsUsedIn(TreeNode<SerializedBlock> tree)
    {
        var hasChanged = false;
        foreach (var node in tree.AllChildren)
        {
            if (node.Item is not { Group: true, ID: { } id } || localNames.Contains(id)) continue;
            if (globalBlocks.Get(id) is not { Writable: true } group) continue;

            // All players have the groups that are part of the game. These are writable, too, while the game itself is being developed.
            var isBuiltIn = group.Id.StartsWith("internal", StringComparison.Ordinal);
            if (isBuiltIn) continue;
            node.Item.ID = copyNames.GetValueOrDefault(group) ?? Copy(group);
            hasChanged = true;
        }

        return hasChanged;
    }

    /// <summary>Copies a global group into the level's folder, and returns the name of the copy.</summary>
    private string Copy(BlockGroup group)
    {
        // The name must be unique: templates and other groups of the level with the same name would be found instead of the copy.
        string[] usedNames = [.. localNames, .. copyNames.Values, .. LevelDeserializer.Prefabs.Keys, LevelBlockSource.RootId];
        var name = Utils.AlternativeName(usedNames, Path.GetFileName(group.Path!));
        UploadStrategy.Copy(group.Path!, Path.Combine(level.Root, Folder, name));
        copyNames.Add(group, name);
        unprocessed.Enqueue(name);
        return name;
    }
}
