namespace Rollendra.Game.Blocks;

/// <summary>Copies groups from a level to the shared definitions, and back. If an error occurs, nothing is changed.</summary>
internal sealed class GroupMover(ILogger logger, BlockProvider catalogue, LevelBlockSource levelSource, GlobalBlockSource globalSource)
{
    /// <summary>Gives the level its own copy of a shared group.</summary>
    public void CopyToLevel(string id) => Copy(globalSource, levelSource, id);

    /// <summary>
    /// Copies a group and the level's groups inside it to the shared definitions, and makes all references point to the copies. The caller
    /// can then remove the level's own definitions.
    /// </summary>
    /// <returns>The old ids and the new definitions. The requested group comes last.</returns>
    public List<(string From, BlockGroup To)> Share(string id)
    {
        var idsToShare = GroupsToShare(id);

        // Shared groups from earlier game versions may contain groups of the level, so their references have to change too.
        var sharedGroupsInUse = levelSource.Definitions.SelectMany(InnerGroupIds).Select(globalSource.Get).OfType<BlockGroup>()
            .Where(shared => shared.Writable).ToHashSet();

        // Checks all groups before the first is copied, so that either all are shared or none.
        foreach (var idToShare in idsToShare)
        {
            var definition = FindMovable(levelSource, globalSource, idToShare);
            LevelSizeCheck.Check(levelSource.Storage, definition.RelativePath!);
        }

        var moved = new List<(string From, BlockGroup To)>();
        var updated = new List<BlockGroup>();
        try
        {
            foreach (var idToShare in idsToShare) moved.Add((idToShare, Copy(levelSource, globalSource, idToShare)));
            foreach (var definition in moved.Select(entry => entry.To).Concat(sharedGroupsInUse).Concat(levelSource.Definitions))
            {
                if (!UpdateReferences(definition.Block!, moved)) continue;
                updated.Add(definition);
                catalogue.SourceOf(definition).Save(definition);
            }
        }
        catch
        {
            UndoSharing(moved, updated);
            throw;
        }

        // Backups come last. If one can't be updated, this is only logged.
        foreach (var definition in levelSource.Definitions.Concat(sharedGroupsInUse).Concat(moved.Select(entry => entry.To)))
            UpdateBackups(definition, moved);
        return moved;
    }

    /// <summary>Returns the ids of the level's groups inside the given one, followed by its own id.</summary>
    private List<string> GroupsToShare(string id)
    {
        var innerGroups = levelSource.Get(id) is { } group ? InnerGroupIds(group) : [];
        var innerGroupsOfLevel = innerGroups.Where(inner => levelSource.Get(inner) != null).Distinct(StringComparer.OrdinalIgnoreCase);
        return [.. innerGroupsOfLevel, id];
    }

    /// <summary>Returns the definition with this id. Throws if there is none, or if its copy would overwrite another definition.</summary>
    private static BlockGroup FindMovable(IBlockSource source, IBlockSource target, string id)
    {
        var block = source.Get(id) ?? throw new ArgumentException($"Id [{id}] does not exist, cannot transfer block");
        var name = Utils.CheckFileName(block.Name);

        // The copy's folder is named after the definition. Another definition may already be in that folder, even if it has another name.
        // Folder names are compared without case, as some file systems do.
        bool HasName(BlockGroup other) => other.Name == name || name.InvariantIgnore(Path.GetFileName(other.RelativePath));
        var isTaken = target.Get(name) is not null
            || target.Definitions.Any(other => other.Id != LevelBlockSource.RootId && HasName(other));
        if (isTaken) throw new ArgumentException($"Global block with the same name [{name}] already exists.");
        return block;
    }

    /// <summary>Copies a definition's folder to the target, and loads the copy. If that fails, the copy is removed.</summary>
    private static BlockGroup Copy(IBlockSource source, IBlockSource target, string id)
    {
        var block = FindMovable(source, target, id);
        var name = block.Name!;
        var newFolder = Path.Combine(target.Storage!.Root, target.RelativePath!, name);
        var existedBefore = Directory.Exists(newFolder);
        try
        {
            Utils.CopyDirectory(Path.Combine(block.Storage!.Root, block.RelativePath!), newFolder);
            return target.LoadBlock(target.Storage!, name);
        }
        catch
        {
            // An existing folder contains files of a removed definition. They are kept, and only the new definition is deleted.
            Utils.Delete(existedBefore ? Path.Combine(newFolder, "block.json") : newFolder);
            throw;
        }
    }

    /// <summary>Restores everything as it was before the groups were shared.</summary>
    /// <param name="updated">The definitions whose references were changed. Saving the last of them has failed.</param>
    private void UndoSharing(List<(string From, BlockGroup To)> moved, List<BlockGroup> updated)
    {
        foreach (var definition in updated)
            foreach (var (from, to) in moved) ReplaceReferences(definition.Block!, oldId: to.Id, newId: from);

        // Saves the old references again. The file of the last definition wasn't changed, and the new definitions are deleted below.
        foreach (var definition in updated.SkipLast(1).Except(moved.Select(entry => entry.To)))
            catalogue.SourceOf(definition).Save(definition);

        foreach (var (_, to) in moved)
        {
            globalSource.Remove(to.Id);
            Utils.Delete(to.Path!);
        }
    }

    private IEnumerable<string> InnerGroupIds(BlockGroup group) => new PrefabManipulation(catalogue).GroupDependencies(group.Block!);

    /// <summary>Changes all references to moved groups to their new ids. Returns false if there are none.</summary>
    private static bool UpdateReferences(TreeNode<SerializedBlock> tree, List<(string From, BlockGroup To)> moved)
    {
        var hasReferences = false;
        foreach (var (from, to) in moved) hasReferences |= ReplaceReferences(tree, from, to.Id);
        return hasReferences;
    }

    private static bool ReplaceReferences(TreeNode<SerializedBlock> tree, string oldId, string newId)
    {
        var references = tree.AllChildren.Append(tree)
            .Where(node => node.Item is { Group: true } item && oldId.InvariantIgnore(item.ID)).ToList();
        foreach (var node in references) node.Item!.ID = newId;
        return references.Count > 0;
    }

    /// <summary>Changes the references in backups too. Otherwise, a restored backup would not find the groups.</summary>
    private void UpdateBackups(BlockGroup definition, List<(string From, BlockGroup To)> moved)
    {
        var storage = definition.Storage!.Direct;
        foreach (var path in storage.Files(Path.Combine(definition.RelativePath!, PrefabManipulation.BackupFolder)))
        {
            try
            {
                if (storage.Read<TreeNode<SerializedBlock>>(path) is { } tree && UpdateReferences(tree, moved)) storage.Write(path, tree);
            }
            catch (Exception error)
            {
                logger.LogError(error, $"Backup [{path}] can't follow the group [{moved[^1].From}]");
            }
        }
    }
}
