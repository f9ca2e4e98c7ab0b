using Rollendra.Game.Blocks;

namespace Rollendra.Game.Workshop;

/// <summary>Gives the copy of a level its own copies of the user's shared groups, which nobody else has.</summary>
internal sealed class LocalGeometry
{
    private const string Folder = "blocks";

    private readonly JsonFileStorage level;
    private readonly IBlockProvider shared;
    private readonly HashSet<string> ownNames;
    private readonly Dictionary<BlockGroup, string> copies = [];

    /// <summary>The level's groups that may still refer to shared ones.</summary>
    private readonly Queue<string> waiting;

    public LocalGeometry(string levelDirectory, IBlockProvider shared)
    {
        this.shared = shared;
        level = new JsonFileStorage(levelDirectory);
        ownNames = level.Dirs(Folder).Select(path => Path.GetFileName(path)).ToHashSet(StringComparer.OrdinalIgnoreCase);
        waiting = new Queue<string>(ownNames);
    }

    /// <summary>Copies every shared group that the level uses, directly or through another group, into the level's folder.</summary>
    public void CopySharedGroups()
    {
        if (level.Read<TreeNode<SerializedBlock>>("block.json") is { } tree && MakeLocal(tree)) level.Write("block.json", tree);
        while (waiting.TryDequeue(out var name))
        {
            var file = $"{Folder}/{name}/block.json";
            if (!File.Exists(level.Root + file)) continue;

            var group = level.Read<BlockGroup>(file);
            if (group?.Block is { } content && MakeLocal(content)) level.Write(file, group);
        }
    }

    /// <summary>Replaces references to shared groups by ones to the level's copies. Returns whether the tree has changed.</summary>
    private bool MakeLocal(TreeNode<SerializedBlock> tree)
    {
        var changed = false;
        foreach (var node in tree.AllChildren)
        {
            if (node.Item is not { Group: true, ID: { } id } || ownNames.Contains(id)) continue;
            if (shared.Get(id) is not { Writable: true } group) continue;

            // Everybody has the groups that came with the game. Authors of the game can write even these.
            var isBuiltIn = group.Id.StartsWith("internal", StringComparison.Ordinal);
            if (isBuiltIn) continue;
            node.Item.ID = copies.GetValueOrDefault(group) ?? Copy(group);
            changed = true;
        }

        return changed;
    }

    /// <summary>Copies a shared group into the level, and returns the name of the copy.</summary>
    private string Copy(BlockGroup group)
    {
        // If the copy had the name of a template or of another group of the level, it would never be found.
        string[] takenNames = [.. ownNames, .. copies.Values, .. LevelDeserializer.Prefabs.Keys, LevelBlockSource.RootId];
        var name = Utils.AlternativeName(takenNames, Path.GetFileName(group.Path!));
        UploadStrategy.Copy(group.Path!, Path.Combine(level.Root, Folder, name));
        copies.Add(group, name);
        waiting.Enqueue(name);
        return name;
    }
}
