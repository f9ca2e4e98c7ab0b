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
    /// <returns>The old ids and the shared copies. The requested group comes last.</returns>
    public List<(string OldId, BlockGroup Copy)> Share(string id)
    {
        var idsToShare = GroupsToShare(id);
        var sharedGroupsInUse = FindSharedGroupsInUse();

        // Checks all groups before the first is copied, so that either all are shared or none.
        foreach (var idToShare in idsToShare)
        {
            var definition = FindMovable(levelSource, globalSource, idToShare);
            LevelSizeCheck.Check(levelSource.Storage, definition.RelativePath!);
        }

        var moved = new List<(string OldId, BlockGroup Copy)>();
        var updated = new List<BlockGroup>();
        try
        {
            foreach (var idToShare in idsToShare) moved.Add((idToShare, Copy(levelSource, globalSource, idToShare)));
            foreach (var definition in moved.Select(entry => entry.Copy).Concat(sharedGroupsInUse).Concat(levelSource.Definitions))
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
        foreach (var definition in levelSource.Definitions.Concat(sharedGroupsInUse).Concat(moved.Select(entry => entry.Copy)))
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

    /// <summary>
    /// Returns the user's shared groups that the level contains. In earlier game versions, these could contain groups of the level, so
    /// their references may have to be updated too.
    /// </summary>
    private HashSet<BlockGroup> FindSharedGroupsInUse()
    {
        var sharedGroups = levelSource.Definitions.SelectMany(InnerGroupIds).Select(globalSource.Get).OfType<BlockGroup>();
        return sharedGroups.Where(shared => shared.Writable).ToHashSet();
    }

    /// <summary>Returns the definition with this id. Throws if there is none, or if its copy would overwrite another definition.</summary>
    private static BlockGroup FindMovable(IBlockSource source, IBlockSource target, string id)
    {
        var block = source.Get(id) ?? throw new ArgumentException($"Id [{id}] does not exist, cannot transfer block");
        var name = Utils.CheckFileName(block.Name);

        // The copy's folder gets the definition's name. Compare it with the names and the folders of the other definitions, since these can
        // differ. Ignore the case of folder names, as some file systems do.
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
    /// <param name="updated">The definitions whose references were changed. If saving has failed, it was for the last of them.</param>
    private void UndoSharing(List<(string OldId, BlockGroup Copy)> moved, List<BlockGroup> updated)
    {
        foreach (var definition in updated)
            foreach (var (oldId, copy) in moved) ReplaceReferences(definition.Block!, oldId: copy.Id, newId: oldId);

        // Save them again, except for the last one, which couldn't be saved, and the copies, which are deleted below.
        foreach (var definition in updated.SkipLast(1).Except(moved.Select(entry => entry.Copy)))
            catalogue.SourceOf(definition).Save(definition);

        foreach (var (_, copy) in moved)
        {
            globalSource.Remove(copy.Id);
            Utils.Delete(copy.Path!);
        }
    }

    private IEnumerable<string> InnerGroupIds(BlockGroup group) => new PrefabManipulation(catalogue).GroupDependencies(group.Block!);

    /// <summary>Changes all references to moved groups to their new ids. Returns false if there are none.</summary>
    private static bool UpdateReferences(TreeNode<SerializedBlock> tree, List<(string OldId, BlockGroup Copy)> moved)
    {
        var hasReferences = false;
        foreach (var (oldId, copy) in moved) hasReferences |= ReplaceReferences(tree, oldId, copy.Id);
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
    private void UpdateBackups(BlockGroup definition, List<(string OldId, BlockGroup Copy)> moved)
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
                logger.LogError(error, $"Backup [{path}] can't follow the group [{moved[^1].OldId}]");
            }
        }
    }
}
