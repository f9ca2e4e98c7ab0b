namespace Rollendra.Game.Blocks;

/// <summary>Brings groups from a level to all levels and back, each whole or not at all.</summary>
internal sealed class GroupMover(ILogger logger, BlockProvider catalogue, LevelBlockSource levelSource, GlobalBlockSource globalSource)
{
    /// <summary>Gives the level its own copy of a shared group.</summary>
    public void CopyToLevel(string id) => Copy(globalSource, levelSource, id);

    /// <summary>
    /// Shares a group and the level's groups within it, and leads all that refers to them to the shared ones. The level's own are then free
    /// to go.
    /// </summary>
    /// <returns>Their ids until now and what they have become; the group itself comes last.</returns>
    public List<(string From, BlockGroup To)> Share(string id)
    {
        var within = levelSource.Get(id) is { } shared ? GroupsIn(shared) : [];
        List<string> leaving = [.. within.Where(group => levelSource.Get(group) != null).Distinct(StringComparer.OrdinalIgnoreCase), id];

        // Shared groups of earlier versions may hold a level's group as well, and are whole from now on.
        var users = levelSource.Definitions.SelectMany(GroupsIn).Select(globalSource.Get).OfType<BlockGroup>()
            .Where(group => group.Writable).ToHashSet();

        // All or none.
        foreach (var group in leaving) LevelDoor.Check(levelSource.Storage, FindMovable(levelSource, globalSource, group).RelativePath!);

        var moved = new List<(string From, BlockGroup To)>();
        var renamed = new List<BlockGroup>();
        try
        {
            foreach (var group in leaving) moved.Add((group, Copy(levelSource, globalSource, group)));
            foreach (var definition in moved.Select(group => group.To).Concat(users).Concat(levelSource.Definitions))
            {
                if (!Follow(definition.Block!, moved)) continue;
                renamed.Add(definition);
                catalogue.SourceOf(definition).Save(definition);
            }
        }
        catch
        {
            TakeBack(moved, renamed);
            throw;
        }

        foreach (var definition in levelSource.Definitions.Concat(users).Concat(moved.Select(group => group.To)))
            FollowInBackups(definition, moved);
        return moved;
    }

    private static BlockGroup FindMovable(IBlockSource source, IBlockSource to, string id)
    {
        var block = source.Get(id) ?? throw new ArgumentException($"Id [{id}] does not exist, cannot transfer block");
        var name = Utils.CheckFileName(block.Name);

        // A folder or an id may have the name too, under another title or in other letters, and would be overwritten.
        bool HasName(BlockGroup other) => other.Name == name || name.InvariantIgnore(Path.GetFileName(other.RelativePath));
        if (to.Get(name) is not null || to.Definitions.Any(other => other.Id != LevelBlockSource.RootId && HasName(other)))
            throw new ArgumentException($"Global block with the same name [{name}] already exists.");
        return block;
    }

    private static BlockGroup Copy(IBlockSource source, IBlockSource to, string id)
    {
        var block = FindMovable(source, to, id);
        var name = block.Name!;
        var target = Path.Combine(to.Storage!.Root, to.RelativePath!, name);
        var isNew = !Directory.Exists(target);
        try
        {
            Utils.CopyDirectory(Path.Combine(block.Storage!.Root, block.RelativePath!), target);
            return to.LoadBlock(to.Storage!, name);
        }
        catch
        {
            // What a removed definition has left there stays.
            Utils.Delete(isNew ? target : Path.Combine(target, "block.json"));
            throw;
        }
    }

    /// <summary>Makes all as it was before groups were shared.</summary>
    /// <param name="renamed">The last of them could not be saved.</param>
    private void TakeBack(List<(string From, BlockGroup To)> moved, List<BlockGroup> renamed)
    {
        foreach (var definition in renamed)
            foreach (var (from, to) in moved) Rename(definition.Block!, to.Id, from);
        foreach (var definition in renamed.SkipLast(1).Except(moved.Select(group => group.To)))
            catalogue.SourceOf(definition).Save(definition);

        foreach (var (_, to) in moved)
        {
            globalSource.Remove(to.Id);
            Utils.Delete(to.Path!);
        }
    }

    private IEnumerable<string> GroupsIn(BlockGroup group) => new PrefabManipulation(catalogue).GroupDependencies(group.Block!);

    /// <summary>Leads all references to moved groups to where they are now; false if there are none.</summary>
    private static bool Follow(TreeNode<SerializedBlock> tree, List<(string From, BlockGroup To)> moved)
    {
        var found = false;
        foreach (var (from, to) in moved) found |= Rename(tree, from, to.Id);
        return found;
    }

    private static bool Rename(TreeNode<SerializedBlock> tree, string id, string to)
    {
        var placed = tree.AllChildren.Append(tree).Where(node => node.Item is { Group: true } item && id.InvariantIgnore(item.ID)).ToList();
        foreach (var node in placed) node.Item!.ID = to;
        return placed.Count > 0;
    }

    /// <summary>A tree from before would come back without the groups.</summary>
    private void FollowInBackups(BlockGroup definition, List<(string From, BlockGroup To)> moved)
    {
        var storage = definition.Storage!.Direct;
        foreach (var path in storage.Files(Path.Combine(definition.RelativePath!, PrefabManipulation.BackupFolder)))
        {
            try
            {
                if (storage.Read<TreeNode<SerializedBlock>>(path) is { } tree && Follow(tree, moved)) storage.Write(path, tree);
            }
            catch (Exception error)
            {
                logger.LogError(error, $"Backup [{path}] can't follow the group [{moved[^1].From}]");
            }
        }
    }
}
