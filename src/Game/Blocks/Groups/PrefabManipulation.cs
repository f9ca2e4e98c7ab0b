using BlockTree = Rollendra.Game.Core.TreeNode<Rollendra.Game.Blocks.SerializedBlock>;

namespace Rollendra.Game.Blocks;

/// <summary>Finds and replaces references to groups in stored trees. Also works if a group in a file contains itself.</summary>
public sealed class PrefabManipulation(IBlockProvider blockProvider)
{
    /// <summary>The subfolder in which the level and each group keep their backups. These refer to groups too.</summary>
    public const string BackupFolder = "backup";

    public BlockTree? GetGroup(string id) => blockProvider.GetGroup(id)?.Block;

    /// <summary>Returns the ids of all groups in the tree and in those groups, parents first. May contain duplicates.</summary>
    public IEnumerable<string> GroupDependencies(BlockTree node) =>
        Dependencies(node, new HashSet<BlockTree>(ReferenceEqualityComparer.Instance));

    /// <summary>Returns the ids of all groups that contain the given one, at any depth.</summary>
    public HashSet<string> GetGroupParents(string groupId)
    {
        // Compares the definitions, since a shared group has two ids.
        var wanted = blockProvider.GetGroup(groupId);
        return blockProvider.Definitions.Where(ContainsWanted).Select(group => group.Id).ToHashSet(StringComparer.OrdinalIgnoreCase);

        bool ContainsWanted(BlockGroup group)
        {
            if (wanted is null || !group.IsGroup || group.Block is null) return false;
            return GroupDependencies(group.Block).Any(id => blockProvider.GetGroup(id) == wanted);
        }
    }

    /// <summary>Replaces placed groups by containers with the content of their definitions. Groups without a definition stay.</summary>
    /// <param name="filter">Whether to unpack the given node itself. All groups below it are always unpacked.</param>
    public BlockTree UnpackGroups(BlockTree node, Predicate<SerializedBlock>? filter = null)
    {
        Unpack(node, filter, []);
        return node;
    }

    /// <summary>Unpacks all groups below the node. The node itself is only unpacked if it is a group of the level.</summary>
    public BlockTree ImportLocalDependencies(BlockTree node) => UnpackGroups(node, static item => !item.ID!.Contains('_'));

    private static string? GroupId(BlockTree node) => node.Item is { Group: true } item ? item.ID : null;

    /// <param name="visited">The definitions that were searched already. They are skipped, since a group may contain itself.</param>
    private IEnumerable<string> Dependencies(BlockTree node, HashSet<BlockTree> visited)
    {
        if (GroupId(node) is { } ownId) yield return ownId;
        foreach (var child in node.Children)
        {
            var content = child;
            if (GroupId(child) is { } id)
            {
                yield return id;
                // If the definition is missing, search the child itself. That returns the same id again, which does no harm.
                content = GetGroup(id) ?? child;
                if (!visited.Add(content)) continue;
            }

            foreach (var innerId in Dependencies(content, visited)) yield return innerId;
        }
    }

    /// <summary>Replaces placed groups by the content of their definitions.</summary>
    /// <param name="filter">Whether to unpack the node itself; null for always.</param>
    /// <param name="openGroups">The definitions that contain the node. They aren't unpacked again inside themselves.</param>
    private void Unpack(BlockTree node, Predicate<SerializedBlock>? filter, List<BlockTree> openGroups)
    {
        var shouldUnpack = GroupId(node) is not null && (filter is null || filter(node.Item!));
        var content = shouldUnpack ? GetGroup(node.Item!.ID!) : null;
        if (content is not null && !openGroups.Exists(tree => ReferenceEquals(tree, content)))
        {
            node.Children = content.Copy().Children;
            node.Item!.Group = false;
            node.Item.ID = null;
            openGroups = [.. openGroups, content];
        }

        // The filter only decides about the node itself.
        foreach (var child in node.Children) Unpack(child, filter: null, openGroups);
    }
}
