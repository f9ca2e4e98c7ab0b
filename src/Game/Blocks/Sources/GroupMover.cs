namespace Rollendra.Game.Blocks;

/// <summary>Copies groups from a level to the definitions that all levels share, and back: each completely or not at all.</summary>
internal sealed class GroupMover(ILogger logger, BlockProvider catalogue, LevelBlockSource levelSource, GlobalBlockSource globalSource)
{
    /// <summary>Gives the level its own copy of a shared group.</summary>
    public void CopyToLevel(string id) => Copy(globalSource, levelSource, id);

    /// <summary>
    /// Shares a group and the level's groups within it, and changes all references to the shared ones. The level's own definitions can then
    /// be removed.
    /// </summary>
    /// <returns>The old ids and the new definitions; the group itself comes last.</returns>
    public List<(string From, BlockGroup To)> Share(string id)
    {
        var within = levelSource.Get(id) is { } shared ? GroupsIn(shared) : [];
        List<string> leaving = [.. within.Where(group => levelSource.Get(group) != null).Distinct(StringComparer.OrdinalIgnoreCase), id];

        // In earlier versions, shared groups could contain groups of a level. Their references are changed as well.
        var users = levelSource.Definitions.SelectMany(GroupsIn).Select(globalSource.Get).OfType<BlockGroup>()
            .Where(group => group.Writable).ToHashSet();

        // Checks all of them before the first is copied, so that either all are shared or none.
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

        // A definition with another title may still have this name as its folder or id, perhaps in other case, and would be overwritten.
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
            // Files that a removed definition left in this folder stay.
            Utils.Delete(isNew ? target : Path.Combine(target, "block.json"));
            throw;
        }
    }

    /// <summary>Restores everything as it was before the groups were shared.</summary>
    /// <param name="renamed">The definitions whose references were changed. The last of them could not be saved.</param>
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

    /// <summary>Changes all references to moved groups to their new ids. Returns false if there are none.</summary>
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

    /// <summary>Changes the references in backups as well, otherwise a restored backup would lack the groups.</summary>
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
