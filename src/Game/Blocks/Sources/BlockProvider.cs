using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>The catalogue of one level: the game's templates, the level's own definitions, and those shared by all levels.</summary>
public sealed class BlockProvider(ILogger logger, Level level, GlobalBlockSource globalSource) : IBlockProvider
{
    /// <summary>Added to the id of a level's group in the palette if a template has the same id. No other id contains a slash.</summary>
    private const string LevelGroupPrefix = "level/";

    private readonly BuildInBlockSource buildInSource = new(logger, LevelDeserializer.Prefabs.Values, level.LevelType);
    private readonly LevelBlockSource levelSource = new(logger, level);

    public BlockProvider(ILogger logger, Level level) : this(logger, level, Context.Instance.GlobalBlockSource)
    {
    }

    /// <summary>Raised when the palette has to be updated.</summary>
    public event Action? OnBlocksChanged;

    /// <summary>Raised when a group of the level has become a shared one. Passes the old id and the new one.</summary>
    public event Action<string, string>? OnGroupMoved;

    public IReadOnlySet<string> Ids =>
        Sources.SelectMany(source => source.Ids).Concat(levelSource.Definitions.Select(CardIdOf))
            .ToHashSet(StringComparer.OrdinalIgnoreCase);

    public IReadOnlySet<BlockGroup> Definitions => Sources.SelectMany(source => source.Definitions).ToHashSet();

    /// <summary>The names of all materials chosen for blocks of the level or a definition, even if the level doesn't have them.</summary>
    public IEnumerable<string> MaterialNames
    {
        get
        {
            var trees = Definitions.Select(definition => definition.Block).OfType<TreeNode<SerializedBlock>>();
            var nodes = trees.SelectMany(tree => tree.AllChildren.Append(tree));
            return nodes.Select(node => node.Item).OfType<SerializedBlock>().SelectMany(RendererBase.NamesIn);
        }
    }

    private GroupMover Mover => new(logger, this, levelSource, globalSource);

    private IBlockSource[] Sources => [buildInSource, levelSource, globalSource];

    /// <summary>Returns the definition for a card of the editor's palette.</summary>
    public BlockGroup? Get(string cardId) => cardId.StartsWith(LevelGroupPrefix, StringComparison.OrdinalIgnoreCase)
        ? levelSource.Get(cardId[LevelGroupPrefix.Length..])
        : buildInSource.Get(cardId) ?? levelSource.Get(cardId) ?? globalSource.Get(cardId);

    /// <summary>Doesn't search the templates: one from a new game version must not replace an older group of the same name.</summary>
    public BlockGroup? GetGroup(string id) => levelSource.GetGroup(id) ?? globalSource.GetGroup(id);

    /// <summary>Returns the id of the palette card for a definition.</summary>
    public string CardIdOf(BlockGroup definition)
    {
        var hasIdOfTemplate = definition.BlockSourceType == BlockSourceType.Level && buildInSource.Get(definition.Id) is not null;
        return hasIdOfTemplate ? LevelGroupPrefix + definition.Id : definition.Id;
    }

    /// <summary>Removes the definition of a palette card from its source.</summary>
    public void Remove(string cardId)
    {
        if (Get(cardId) is { } definition)
        {
            // The game's own templates can't be removed. Their source throws an error that says so.
            var source = definition.BlockSourceType == BlockSourceType.BuildIn ? buildInSource : SourceOf(definition);
            source.Remove(definition.Id);
        }

        OnBlocksChanged?.Invoke();
    }

    /// <summary>Saves a tree as the new content of a group or of the level.</summary>
    /// <param name="groupId">The id of the group's definition; "root" for the level itself.</param>
    public void Save(TreeNode<SerializedBlock> block, string groupId)
    {
        var definition = GetGroup(groupId) ?? throw new ArgumentException($"Id [{groupId}] does not exist, cannot save block");
        var oldTree = definition.Block;
        var wasGroup = definition.IsGroup;
        try
        {
            definition.Block = block;
            SourceOf(definition).Save(definition);
        }
        catch
        {
            // Levels are built from this definition, so it must match its file. The source may also have changed IsGroup.
            definition.Block = oldTree;
            definition.IsGroup = wasGroup;
            throw;
        }

        OnBlocksChanged?.Invoke();
    }

    /// <summary>
    /// Creates a definition from blocks of a section (the level or a group). It is stored in the same place and with the same resources, so
    /// that everyone who has the section has its blocks too. If a definition already has the name, chooses a similar one.
    /// </summary>
    public BlockGroup CreateBlock(string name, TreeNode<SerializedBlock> block, string sectionId = LevelBlockSource.RootId)
    {
        var section = GetGroup(sectionId) ?? throw new ArgumentException($"Id [{sectionId}] does not exist, cannot make a block for it");
        var source = SourceOf(section);
        var takenIdsAndNames = Ids.Concat(source.Definitions.Select(other => other.Name ?? ""));
        var freeName = Utils.AlternativeName(takenIdsAndNames, CheckName(name));
        var created = source.Create(freeName, new BlockGroup { Id = freeName, Name = freeName, Block = block, Category = "Level" });
        try
        {
            if (section.IsCustomResource) GiveOwnResources(created, section.Path!);
        }
        catch
        {
            source.Remove(created.Id);
            throw;
        }

        OnBlocksChanged?.Invoke();
        return created;
    }

    public void TransferBlockGlobalToLevel(string id)
    {
        CheckName(Get(id)?.Name);
        Mover.CopyToLevel(id);
        OnBlocksChanged?.Invoke();
    }

    /// <summary>Moves a definition from the level to those that all levels share. The level's groups inside it are moved too.</summary>
    public BlockGroup CreateBlockLevelToGlobal(string id)
    {
        var moved = Mover.Share(id);
        foreach (var (oldId, copy) in moved) OnGroupMoved?.Invoke(oldId, copy.Id);

        // Nothing refers to the level's own definitions any more, so they can be removed.
        try
        {
            foreach (var (oldId, _) in moved) levelSource.Remove(oldId);
        }
        finally
        {
            OnBlocksChanged?.Invoke();
        }

        // The requested definition is the last one.
        return moved[^1].Copy;
    }

    /// <summary>Gives a definition of the level its own copies of the level's materials, scripts, textures and sounds.</summary>
    public void CreateCustomResource(string id)
    {
        if (levelSource.Get(id) is { IsCustomResource: false } definition && id != LevelBlockSource.RootId)
            GiveOwnResources(definition, level.Path!);
        OnBlocksChanged?.Invoke();
    }

    /// <summary>Returns the source in which a definition is stored.</summary>
    internal IBlockSource SourceOf(BlockGroup block) => block.BlockSourceType switch
    {
        BlockSourceType.Level => levelSource,
        BlockSourceType.Global => globalSource,
        _ => throw new ArgumentOutOfRangeException(nameof(block), block.BlockSourceType,
            "Only blocks of levels and shared ones can be saved."),
    };

    /// <summary>Copies the resources of another folder to the definition's folder, and makes the definition use them.</summary>
    private void GiveOwnResources(BlockGroup definition, string from)
    {
        var folder = new DirectoryInfo(definition.Path!);
        var namesBefore = folder.GetFileSystemInfos().Select(entry => entry.Name).ToHashSet();
        try
        {
            CopyResources(new DirectoryInfo(from), definition.Path!);
            definition.IsCustomResource = true;
            SourceOf(definition).Save(definition);
        }
        catch
        {
            // Removes the files that were copied. With only some of its resources, the block would look wrong.
            definition.IsCustomResource = false;
            foreach (var entry in folder.GetFileSystemInfos())
                if (!namesBefore.Contains(entry.Name)) Utils.Delete(entry.FullName);
            throw;
        }

        definition.Resource = new ResourceManager(logger, definition.Storage!, definition.RelativePath!);
    }

    /// <summary>Throws if the name begins with "_", because such ids are aliases of shared definitions and have no card.</summary>
    private static string CheckName(string? name) =>
        Utils.CheckFileName(name).StartsWith('_')
            ? throw new ArgumentException("The name of a card can't begin with \"_\".")
            : name!;

    /// <summary>Copies the materials, scripts, textures and sounds of a folder, but not the definitions and backups in it.</summary>
    private static void CopyResources(DirectoryInfo from, string to)
    {
        foreach (var folder in from.GetDirectories().Where(IsResource))
            Utils.CopyDirectory(folder, new DirectoryInfo(Path.Combine(to, folder.Name)), IsResource);
        foreach (var file in from.GetFiles().Where(IsResource)) file.CopyTo(Path.Combine(to, file.Name), overwrite: true);

        static bool IsResource(FileSystemInfo entry) =>
            !PlainFile.IsLink(entry) && entry.Name is not ("block.json" or "blocks" or PrefabManipulation.BackupFolder);
    }
}
