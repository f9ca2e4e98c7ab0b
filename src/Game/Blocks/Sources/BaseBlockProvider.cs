namespace Rollendra.Game.Blocks;

/// <summary>Reads and writes definitions (the entries of the palette), wherever they are stored.</summary>
public abstract class BaseBlockProvider(ILogger logger)
{
    /// <summary>How many random digits the id of a single block ends in. They differ after each start.</summary>
    public const int SuffixLength = 16;

    private const string NoItem = "This block is a basic block. Basic blocks have to have a root Item object specified.";

    private readonly HashSet<string> takenIds = [];

    protected ILogger Logger { get; } = logger;
    protected CaseInsensitiveDictionary<BlockGroup> Blocks { get; } = [];

    public virtual IReadOnlySet<string> Ids => Blocks.Keys.ToHashSet(StringComparer.OrdinalIgnoreCase);
    public virtual IReadOnlySet<BlockGroup> Definitions => Blocks.Values.ToHashSet();

    public virtual BlockGroup? Get(string id) => Blocks.GetValueOrDefault(id);

    public BlockGroup? GetGroup(string id) => Blocks.GetValueOrDefault(id) is { IsGroup: true } group ? group : null;

    /// <summary>Reads a definition from its folder, and adds it to the catalogue.</summary>
    protected BlockGroup LoadBlock(string path, string id, Storage storage, BlockSourceType source)
    {
        var group = storage.Read<BlockGroup>(Join(path, "block.json")) ?? throw new FileNotFoundException($"[{path}] holds no block.");
        group.Name ??= GetFolderName(path).ToProperCase();
        group.Storage = storage;
        group.RelativePath = path;
        group.Path = Path.Combine(storage.Root, path);
        group.Writable = storage.Writeable;
        group.BlockSourceType = source;
        Validate(group);

        group.Resource = group.IsCustomResource ? new ResourceManager(Logger, storage, path) : null;
        group.Id = group.IsGroup ? id : id + NewSuffix();
        return Blocks[group.Id] = group;
    }

    private string NewSuffix()
    {
        var suffix = Utils.GetUniqueHexNumber(takenIds, SuffixLength);
        takenIds.Add(suffix);
        return suffix;
    }

    protected static void Save(string path, BlockGroup blockGroup, Storage storage)
    {
        PrepareToSave(path, blockGroup);
        storage.Write(Join(path, "block"), blockGroup);
    }

    /// <summary>Brings a definition into the form in which it is stored in that folder. Throws if the definition is invalid.</summary>
    internal static void PrepareToSave(string path, BlockGroup blockGroup)
    {
        var tree = blockGroup.Block ?? throw new ArgumentException("Block is corrupted");
        if (tree is { Item: null, Children.Count: 0 }) throw new ArgumentException(NoItem);
        blockGroup.Name ??= GetFolderName(path).ToProperCase();
        blockGroup.IsGroup = tree.Children.Count > 0;
        blockGroup.Version = Application.Version;
        if (blockGroup.IsGroup) tree.Item = null;
        else if (tree.Item is { } item) item.GUID = null;
        Validate(blockGroup);
    }

    internal static void Validate(BlockGroup blockGroup)
    {
        var item = (blockGroup.Block ?? throw new ArgumentException("Block is corrupted")).Item;
        if (blockGroup.IsGroup && item is not null)
            throw new ArgumentException("This block is a group. Group blocks cannot have root Item specified.");
        if (!blockGroup.IsGroup && item is null) throw new ArgumentException(NoItem);
        if (!blockGroup.IsGroup && item!.GUID is not null) throw new ArgumentException("GUID cannot be specified for the root Item.");
    }

    protected static string GetFolderName(string path) => path[(path.LastIndexOfAny(['/', '\\']) + 1)..];

    protected static string Join(params string[] parts) => string.Join('/', parts.Where(part => part != ""));
}
