using BlockTree = Rollendra.Game.Core.TreeNode<Rollendra.Game.Blocks.SerializedBlock>;

namespace Rollendra.Game.Blocks;

/// <summary>Follows references to groups in stored trees. That always ends, even if a group in a file contains itself.</summary>
public sealed class PrefabManipulation(IBlockProvider blockProvider)
{
    /// <summary>The subfolder in which the level and each group keep their backups. These refer to groups too.</summary>
    public const string BackupFolder = "backup";

    public BlockTree? GetGroup(string id) => blockProvider.GetGroup(id)?.Block;

    /// <summary>The ids of all groups in the tree, and of all groups within those, parents first. An id may come several times.</summary>
    public IEnumerable<string> GroupDependencies(BlockTree node) =>
        Dependencies(node, new HashSet<BlockTree>(ReferenceEqualityComparer.Instance));

    /// <summary>The ids of all groups that contain the given one, at any depth.</summary>
    public HashSet<string> GetGroupParents(string section)
    {
        // A shared group has two ids, so the definitions are compared instead.
        var wanted = blockProvider.GetGroup(section);
        return blockProvider.Definitions.Where(ContainsWanted).Select(group => group.Id).ToHashSet(StringComparer.OrdinalIgnoreCase);

        bool ContainsWanted(BlockGroup group) => wanted is not null && group is { IsGroup: true, Block: { } tree }
            && GroupDependencies(tree).Any(id => blockProvider.GetGroup(id) == wanted);
    }

    /// <summary>Replaces references to groups by containers with the groups' content. References to missing groups stay.</summary>
    /// <param name="filter">Decides for the given node only; all groups below it are unpacked.</param>
    public BlockTree UnpackGroups(BlockTree node, Predicate<SerializedBlock>? filter = null)
    {
        Unpack(node, filter, []);
        return node;
    }

    /// <summary>Unpacks all groups below a node, shared ones too. The node itself is only unpacked if it is a group of the level.</summary>
    public BlockTree ImportLocalDependencies(BlockTree node) => UnpackGroups(node, static item => !item.ID!.Contains('_'));

    private static string? GroupId(BlockTree node) => node.Item is { Group: true } item ? item.ID : null;

    /// <summary>The ids of all groups that are placed in a tree, directly or within other groups.</summary>
    /// <param name="visited">The groups that are listed already. They are skipped, so this ends even if a group contains itself.</param>
    private IEnumerable<string> Dependencies(BlockTree node, HashSet<BlockTree> visited)
    {
        if (GroupId(node) is { } ownId) yield return ownId;
        foreach (var child in node.Children)
        {
            var subtree = child;
            if (GroupId(child) is { } id)
            {
                yield return id;
                subtree = GetGroup(id) ?? child;
                if (!visited.Add(subtree)) continue;
            }

            foreach (var innerId in Dependencies(subtree, visited)) yield return innerId;
        }
    }

    /// <summary>Puts the blocks of placed groups into the tree, in place of the references to the groups.</summary>
    /// <param name="filter">Decides for this node only.</param>
    /// <param name="openGroups">The groups that contain the node. They aren't unpacked again inside themselves.</param>
    private void Unpack(BlockTree node, Predicate<SerializedBlock>? filter, List<BlockTree> openGroups)
    {
        var isWanted = GroupId(node) is not null && (filter is null || filter(node.Item!));
        var content = isWanted ? GetGroup(node.Item!.ID!) : null;
        if (content is not null && !openGroups.Exists(tree => ReferenceEquals(tree, content)))
        {
            node.Children = content.Copy().Children;
            node.Item!.Group = false;
            node.Item.ID = null;
            openGroups = [.. openGroups, content];
        }

        foreach (var child in node.Children) Unpack(child, null, openGroups);
    }
}
