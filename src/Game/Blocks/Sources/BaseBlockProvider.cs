namespace Rollendra.Game.Blocks;

/// <summary>Reads and writes block definitions, the entries of the editor's palette.</summary>
public abstract class BaseBlockProvider(ILogger logger)
{
    /// <summary>The number of random digits at the end of a single block's id. They are different each time the game runs.</summary>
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
        var definition = storage.Read<BlockGroup>(Join(path, "block.json")) ?? throw new FileNotFoundException($"[{path}] holds no block.");
        definition.Name ??= GetFolderName(path).ToProperCase();
        definition.Storage = storage;
        definition.RelativePath = path;
        definition.Path = Path.Combine(storage.Root, path);
        definition.Writable = storage.Writeable;
        definition.BlockSourceType = source;
        Validate(definition);

        definition.Resource = definition.IsCustomResource ? new ResourceManager(Logger, storage, path) : null;

        // Levels refer to groups by their id, so it must stay the same. The suffix keeps the ids of single blocks unique.
        definition.Id = definition.IsGroup ? id : id + NewSuffix();
        return Blocks[definition.Id] = definition;
    }

    private string NewSuffix()
    {
        var suffix = Utils.GetUniqueHexNumber(takenIds, SuffixLength);
        takenIds.Add(suffix);
        return suffix;
    }

    protected static void Save(string path, BlockGroup definition, Storage storage)
    {
        PrepareToSave(path, definition);
        storage.Write(Join(path, "block"), definition);
    }

    /// <summary>Sets the properties that a stored definition must have. Throws if the definition is invalid.</summary>
    internal static void PrepareToSave(string path, BlockGroup definition)
    {
        var tree = definition.Block ?? throw new ArgumentException("Block is corrupted");
        if (tree is { Item: null, Children.Count: 0 }) throw new ArgumentException(NoItem);
        definition.Name ??= GetFolderName(path).ToProperCase();
        definition.IsGroup = tree.Children.Count > 0;
        definition.Version = Application.Version;

        // The root of a group only holds its blocks. A single block gets a new GUID each time it is placed.
        if (definition.IsGroup) tree.Item = null;
        else if (tree.Item is { } item) item.GUID = null;
        Validate(definition);
    }

    internal static void Validate(BlockGroup definition)
    {
        var item = (definition.Block ?? throw new ArgumentException("Block is corrupted")).Item;
        if (definition.IsGroup && item is not null)
            throw new ArgumentException("This block is a group. Group blocks cannot have root Item specified.");
        if (!definition.IsGroup && item is null) throw new ArgumentException(NoItem);
        if (!definition.IsGroup && item!.GUID is not null) throw new ArgumentException("GUID cannot be specified for the root Item.");
    }

    protected static string GetFolderName(string path) => path[(path.LastIndexOfAny(['/', '\\']) + 1)..];

    protected static string Join(params string[] parts) => string.Join('/', parts.Where(part => part != ""));
}
