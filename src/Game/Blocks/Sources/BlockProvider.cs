using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>The catalogue of one level: the game's templates, then the level's own definitions, then those that all levels share.</summary>
public sealed class BlockProvider(ILogger logger, Level level, GlobalBlockSource globalSource) : IBlockProvider
{
    private readonly BuildInBlockSource buildInSource = new(logger, LevelDeserializer.Prefabs.Values, level.LevelType);
    private readonly LevelBlockSource levelSource = new(logger, level);

    public BlockProvider(ILogger logger, Level level) : this(logger, level, Context.Instance.GlobalBlockSource)
    {
    }

    /// <summary>The palette has to be shown anew.</summary>
    public event Action? OnBlocksChanged;

    /// <summary>A group of the level has become a shared one: its id until now, and its new one.</summary>
    public event Action<string, string>? OnGroupMoved;

    public IReadOnlySet<string> Ids => Sources.SelectMany(source => source.Ids).ToHashSet(StringComparer.OrdinalIgnoreCase);
    public IReadOnlySet<BlockGroup> Definitions => Sources.SelectMany(source => source.Definitions).ToHashSet();

    private IBlockSource[] Sources => [buildInSource, levelSource, globalSource];

    public BlockGroup? Get(string id) => buildInSource.Get(id) ?? levelSource.Get(id) ?? globalSource.Get(id);

    public void Remove(string id)
    {
        Array.Find(Sources, source => source.Get(id) != null)?.Remove(id);
        OnBlocksChanged?.Invoke();
    }

    /// <param name="sectionId">The definition whose content the tree is; "root" for the level itself.</param>
    public void Save(TreeNode<SerializedBlock> block, string sectionId)
    {
        var definition = Get(sectionId) ?? throw new ArgumentException($"Id [{sectionId}] does not exist, cannot save block");
        var before = definition.Block;
        var wasGroup = definition.IsGroup;
        try
        {
            definition.Block = block;
            SourceOf(definition).Save(definition);
        }
        catch
        {
            // The record is the one that levels are built from, so it must stay what its file is.
            definition.Block = before;
            definition.IsGroup = wasGroup;
            throw;
        }

        OnBlocksChanged?.Invoke();
    }

    /// <summary>
    /// Makes a definition where that of the section is kept, so that whoever has the one has the other, and with the same resources. It
    /// gets a name that nothing else in the catalogue has, or it would never be found.
    /// </summary>
    public BlockGroup CreateBlock(string name, TreeNode<SerializedBlock> block, string sectionId = LevelBlockSource.RootId)
    {
        var section = Get(sectionId) ?? throw new ArgumentException($"Id [{sectionId}] does not exist, cannot make a block for it");
        var source = SourceOf(section);
        var free = Utils.AlternativeName(Ids.Concat(source.Definitions.Select(other => other.Name ?? "")), CheckCardName(name));
        var created = source.Create(free, new BlockGroup { Id = free, Name = free, Block = block, Category = "Level" });
        if (section.IsCustomResource) GiveResources(created, section.Path!);
        OnBlocksChanged?.Invoke();
        return created;
    }

    public void TransferBlockGlobalToLevel(string id)
    {
        CheckCardName(Get(id)?.Name);
        Transfer(globalSource, levelSource, Path.Combine(level.Path!, "blocks"), id, copy: true);
        OnBlocksChanged?.Invoke();
    }

    /// <summary>
    /// Shares a definition with all levels; this one then uses the shared one. The level's groups within it come along: no other level
    /// has them.
    /// </summary>
    public BlockGroup CreateBlockLevelToGlobal(string id)
    {
        var within = levelSource.Get(id) is { } shared ? GroupsIn(shared) : [];
        List<string> leaving = [.. within.Where(group => levelSource.Get(group) != null).Distinct(StringComparer.OrdinalIgnoreCase), id];

        // Shared groups of earlier versions may hold a level's group as well, and are whole from now on.
        var users = levelSource.Definitions.SelectMany(GroupsIn).Select(globalSource.Get).OfType<BlockGroup>()
            .Where(group => group.Writable).ToHashSet();

        // All or none.
        foreach (var group in leaving) LevelDoor.Check(levelSource.Storage, FindMovable(levelSource, globalSource, group).RelativePath!);

        var moved = new List<BlockGroup>();
        foreach (var group in leaving)
        {
            moved.Add(Transfer(levelSource, globalSource, null, group, copy: false));
            foreach (var definition in levelSource.Definitions.Concat(users).Concat(moved))
            {
                if (Rename(definition.Block!, group, moved[^1].Id)) SourceOf(definition).Save(definition);
                RenameInBackups(definition, group, moved[^1].Id);
            }

            OnGroupMoved?.Invoke(group, moved[^1].Id);
        }

        OnBlocksChanged?.Invoke();
        return moved[^1];
    }

    /// <summary>Gives a definition of the level its own copies of the level's materials, scripts, textures and sounds.</summary>
    public void CreateCustomResource(string id)
    {
        if (levelSource.Get(id) is { IsCustomResource: false } definition && id != LevelBlockSource.RootId)
            GiveResources(definition, level.Path!);
        OnBlocksChanged?.Invoke();
    }

    private void GiveResources(BlockGroup definition, string from)
    {
        definition.IsCustomResource = true;
        CopyResources(new DirectoryInfo(from), definition.Path!);
        SourceOf(definition).Save(definition);
        definition.Resource = new ResourceManager(logger, definition.Storage!, definition.RelativePath!);
    }

    /// <summary>Ids with that sign in front are second names of shared blocks, which get no cards.</summary>
    private static string CheckCardName(string? name) =>
        Utils.CheckFileName(name).StartsWith('_')
            ? throw new ArgumentException("The name of a card can't begin with \"_\".")
            : name!;

    /// <summary>The definitions and the level's backups lie in its folder too and are left out.</summary>
    private static void CopyResources(DirectoryInfo from, string to)
    {
        foreach (var folder in from.GetDirectories().Where(IsResource))
            Utils.CopyDirectory(folder, new DirectoryInfo(Path.Combine(to, folder.Name)), IsResource);
        foreach (var file in from.GetFiles().Where(IsResource)) file.CopyTo(Path.Combine(to, file.Name), overwrite: true);

        static bool IsResource(FileSystemInfo entry) =>
            !PlainFile.IsLink(entry) && entry.Name is not ("block.json" or "blocks" or PrefabManipulation.BackupFolder);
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

    private static BlockGroup Transfer(IBlockSource source, IBlockSource to, string? blocksPath, string id, bool copy)
    {
        var block = FindMovable(source, to, id);
        var name = block.Name!;
        var folder = Path.Combine(block.Storage!.Root, block.RelativePath!);
        var target = Path.Combine(blocksPath ?? Path.Combine(to.Storage!.Root, to.RelativePath!), name);
        if (copy)
        {
            Utils.CopyDirectory(folder, target);
        }
        else
        {
            Utils.MoveDirectory(folder, target);
            source.Remove(id);
        }

        return to.LoadBlock(to.Storage!, name);
    }

    private IEnumerable<string> GroupsIn(BlockGroup group) => new PrefabManipulation(this).GroupDependencies(group.Block!);

    /// <summary>Leads the references to a group to another id; false if there are none.</summary>
    private static bool Rename(TreeNode<SerializedBlock> tree, string id, string to)
    {
        var placed = tree.AllChildren.FindAll(node => node.Item is { Group: true } item && id.InvariantIgnore(item.ID));
        foreach (var node in placed) node.Item!.ID = to;
        return placed.Count > 0;
    }

    /// <summary>One from before would come back without the group.</summary>
    private void RenameInBackups(BlockGroup definition, string id, string to)
    {
        var storage = definition.Storage!.Direct;
        foreach (var path in storage.Files(Path.Combine(definition.RelativePath!, PrefabManipulation.BackupFolder)))
        {
            try
            {
                if (storage.Read<TreeNode<SerializedBlock>>(path) is { } tree && Rename(tree, id, to)) storage.Write(path, tree);
            }
            catch (Exception error)
            {
                logger.LogError(error, $"Backup [{path}] can't follow the group [{id}]");
            }
        }
    }

    private IBlockSource SourceOf(BlockGroup block) => block.BlockSourceType switch
    {
        BlockSourceType.Level => levelSource,
        BlockSourceType.Global => globalSource,
        _ => throw new ArgumentOutOfRangeException(nameof(block), block.BlockSourceType,
            "Only blocks of levels and shared ones can be saved."),
    };
}
