using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>The catalogue of one level: the game's templates, then the level's own definitions, then those that all levels share.</summary>
public sealed class BlockProvider(ILogger logger, Level level, GlobalBlockSource globalSource) : IBlockProvider
{
    /// <summary>Prefix for the card of a level's group that has the same id as a template. No other id contains a slash.</summary>
    private const string LevelGroupPrefix = "level/";

    private readonly BuildInBlockSource buildInSource = new(logger, LevelDeserializer.Prefabs.Values, level.LevelType);
    private readonly LevelBlockSource levelSource = new(logger, level);

    public BlockProvider(ILogger logger, Level level) : this(logger, level, Context.Instance.GlobalBlockSource)
    {
    }

    /// <summary>Raised when the palette has to be updated.</summary>
    public event Action? OnBlocksChanged;

    /// <summary>A group of the level has become a shared one. Passes its old id and its new one.</summary>
    public event Action<string, string>? OnGroupMoved;

    public IReadOnlySet<string> Ids =>
        Sources.SelectMany(source => source.Ids).Concat(levelSource.Definitions.Select(CardIdOf))
            .ToHashSet(StringComparer.OrdinalIgnoreCase);

    public IReadOnlySet<BlockGroup> Definitions => Sources.SelectMany(source => source.Definitions).ToHashSet();

    /// <summary>The names of all materials chosen for blocks of the level or of a definition, even if the level lacks them.</summary>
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

    /// <summary>The definition that a card of the palette shows.</summary>
    public BlockGroup? Get(string cardId) => cardId.StartsWith(LevelGroupPrefix, StringComparison.OrdinalIgnoreCase)
        ? levelSource.Get(cardId[LevelGroupPrefix.Length..])
        : buildInSource.Get(cardId) ?? levelSource.Get(cardId) ?? globalSource.Get(cardId);

    /// <summary>Leaves out the templates: new ones come with each version, and must not replace an older group of the same name.</summary>
    public BlockGroup? GetGroup(string id) => levelSource.GetGroup(id) ?? globalSource.GetGroup(id);

    /// <summary>The id of the card that shows a definition in the palette.</summary>
    public string CardIdOf(BlockGroup definition)
    {
        var hasIdOfTemplate = definition.BlockSourceType == BlockSourceType.Level && buildInSource.Get(definition.Id) is not null;
        return hasIdOfTemplate ? LevelGroupPrefix + definition.Id : definition.Id;
    }

    public void Remove(string cardId)
    {
        if (Get(cardId) is { } definition)
        {
            var source = definition.BlockSourceType == BlockSourceType.BuildIn ? buildInSource : SourceOf(definition);
            source.Remove(definition.Id);
        }

        OnBlocksChanged?.Invoke();
    }

    /// <summary>Stores a tree as the new content of a definition.</summary>
    /// <param name="sectionId">The id of the definition that gets the tree as its content; "root" for the level itself.</param>
    public void Save(TreeNode<SerializedBlock> block, string sectionId)
    {
        var definition = GetGroup(sectionId) ?? throw new ArgumentException($"Id [{sectionId}] does not exist, cannot save block");
        var oldTree = definition.Block;
        var wasGroup = definition.IsGroup;
        try
        {
            definition.Block = block;
            SourceOf(definition).Save(definition);
        }
        catch
        {
            // Levels are built from this record, so it must stay the same as its file.
            definition.Block = oldTree;
            definition.IsGroup = wasGroup;
            throw;
        }

        OnBlocksChanged?.Invoke();
    }

    /// <summary>
    /// Makes a definition for a section (the level or a group). It is stored in the same place as the section, and with the same resources,
    /// so that whoever has the section has its blocks too. If the catalogue already has the name, it is changed: otherwise the new
    /// definition would never be found.
    /// </summary>
    public BlockGroup CreateBlock(string name, TreeNode<SerializedBlock> block, string sectionId = LevelBlockSource.RootId)
    {
        var section = GetGroup(sectionId) ?? throw new ArgumentException($"Id [{sectionId}] does not exist, cannot make a block for it");
        var source = SourceOf(section);
        var takenNames = Ids.Concat(source.Definitions.Select(other => other.Name ?? ""));
        var freeName = Utils.AlternativeName(takenNames, CheckCardName(name));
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
        CheckCardName(Get(id)?.Name);
        Mover.CopyToLevel(id);
        OnBlocksChanged?.Invoke();
    }

    /// <summary>
    /// Shares a definition with all levels; this level then uses the shared one too. Groups of the level that it contains are shared as
    /// well, since no other level has them.
    /// </summary>
    public BlockGroup CreateBlockLevelToGlobal(string id)
    {
        var moved = Mover.Share(id);
        foreach (var (from, to) in moved) OnGroupMoved?.Invoke(from, to.Id);

        // The level's own definitions are only removed now that nothing refers to them any more.
        try
        {
            foreach (var (from, _) in moved) levelSource.Remove(from);
        }
        finally
        {
            OnBlocksChanged?.Invoke();
        }

        return moved[^1].To;
    }

    /// <summary>Gives a definition of the level its own copies of the level's materials, scripts, textures and sounds.</summary>
    public void CreateCustomResource(string id)
    {
        if (levelSource.Get(id) is { IsCustomResource: false } definition && id != LevelBlockSource.RootId)
            GiveOwnResources(definition, level.Path!);
        OnBlocksChanged?.Invoke();
    }

    /// <summary>Where a definition is kept.</summary>
    internal IBlockSource SourceOf(BlockGroup block) => block.BlockSourceType switch
    {
        BlockSourceType.Level => levelSource,
        BlockSourceType.Global => globalSource,
        _ => throw new ArgumentOutOfRangeException(nameof(block), block.BlockSourceType,
            "Only blocks of levels and shared ones can be saved."),
    };

    /// <summary>Copies the resources of another folder into the definition's folder, and saves that it now has its own.</summary>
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
            // With only a part of its resources, the group would lose its look at the next save, so everything is undone.
            definition.IsCustomResource = false;
            foreach (var entry in folder.GetFileSystemInfos())
                if (!namesBefore.Contains(entry.Name)) Utils.Delete(entry.FullName);
            throw;
        }

        definition.Resource = new ResourceManager(logger, definition.Storage!, definition.RelativePath!);
    }

    /// <summary>Throws if the name begins with "_": such an id is the second id of a shared block, and has no card.</summary>
    private static string CheckCardName(string? name) =>
        Utils.CheckFileName(name).StartsWith('_')
            ? throw new ArgumentException("The name of a card can't begin with \"_\".")
            : name!;

    /// <summary>Leaves out the definitions and backups that are in the same folder.</summary>
    private static void CopyResources(DirectoryInfo from, string to)
    {
        foreach (var folder in from.GetDirectories().Where(IsResource))
            Utils.CopyDirectory(folder, new DirectoryInfo(Path.Combine(to, folder.Name)), IsResource);
        foreach (var file in from.GetFiles().Where(IsResource)) file.CopyTo(Path.Combine(to, file.Name), overwrite: true);

        static bool IsResource(FileSystemInfo entry) =>
            !PlainFile.IsLink(entry) && entry.Name is not ("block.json" or "blocks" or PrefabManipulation.BackupFolder);
    }
}
