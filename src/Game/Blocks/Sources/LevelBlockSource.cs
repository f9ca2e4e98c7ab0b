using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>The definitions in a level's own folder, and the level's own tree under the id "root".</summary>
public sealed class LevelBlockSource : BaseBlockProvider, IBlockSource
{
    public const string RootId = "root";
    private const string Folder = "blocks";

    private readonly Level level;

    public LevelBlockSource(ILogger logger, Level level) : base(logger)
    {
        this.level = level;
        foreach (var path in Resources.Dirs(Folder))
        {
            var name = GetFolderName(path);
            try
            {
                LoadBlock(Storage, name);
            }
            catch (Exception error)
            {
                logger.LogError(error, $"Unable to load local block [{name}]");
            }
        }

        Blocks[RootId] = DefineRoot();
    }

    public Storage Storage => Resources.Storage;
    public string RelativePath => Resources.ToAbsolutePath(Folder);

    private ResourceManager Resources => level.ResourceManager!;

    /// <summary>Returns the ids of the level's own groups, without single blocks. Works even if the level itself can't be loaded.</summary>
    public static IEnumerable<string> GroupsOf(Level level)
    {
        var resources = level.ResourceManager!;
        return TryRead(() => resources.Dirs(Folder), fallback: []).Select(GetFolderName).Where(IsGroup);

        bool IsGroup(string name) =>
            TryRead(() => resources.Read<BlockGroup>(Join(Folder, name, "block.json")) is { IsGroup: true }, fallback: false);

        static T TryRead<T>(Func<T> read, T fallback)
        {
            try
            {
                return read();
            }
            catch (Exception)
            {
                // The error is reported when the level is opened.
                return fallback;
            }
        }
    }

    /// <summary>Returns a definition for the level itself, so that the editor can open it like a group.</summary>
    private BlockGroup DefineRoot() => new()
    {
        Id = RootId,
        Name = RootId,
        IsGroup = true,
        Description = "N/A",
        Category = "Level",
        Writable = true,
        Path = level.Path,
        RelativePath = level.RelativePath,
        Storage = Storage,
        BlockSourceType = BlockSourceType.Level,
        Resource = Resources,
        Block = Resources.Read<TreeNode<SerializedBlock>>("block.json")
            ?? throw new FileNotFoundException($"Level [{level.Name}] has no blocks."),
    };

    public BlockGroup LoadBlock(Storage storage, string name) => LoadBlock(Join(RelativePath, name), name, storage, BlockSourceType.Level);

    /// <summary>Saves to the folder from which the definition was loaded, even if its name has changed since.</summary>
    public void Save(BlockGroup block)
    {
        if (block.Id == RootId) Resources.Write("block.json", block.Block);
        else Save(block.RelativePath ?? Join(RelativePath, Utils.CheckFileName(block.Name)), block, Storage);
    }

    public BlockGroup Create(string name, BlockGroup block)
    {
        var takenNames = Storage.Dirs(RelativePath).Select(GetFolderName).Append(RootId);
        block.Name = Utils.CheckFileName(Utils.AlternativeName(takenNames, name));
        Save(Join(RelativePath, block.Name), block, Storage);
        return LoadBlock(Storage, block.Name);
    }

    public void Remove(string id)
    {
        if (id == RootId || Get(id) is not { } block) throw new ArgumentException($"Id [{id}] does not exist, cannot remove block");
        Storage.Delete(block.RelativePath!);
        Blocks.Remove(id);
    }
}
