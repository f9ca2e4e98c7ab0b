namespace Rollendra.Game.Blocks;

/// <summary>The definitions that all levels share: those of the game and the user's own.</summary>
public sealed class GlobalBlockSource : BaseBlockProvider, IBlockSource
{
    private readonly OrderedDictionary<string, CachedStorage> prefixToStorage = [];

    /// <param name="storages">Each storage with the prefix for the ids of its definitions.</param>
    public GlobalBlockSource(ILogger logger, IEnumerable<(string Prefix, Storage Storage)> storages) : base(logger)
    {
        foreach (var (prefix, storage) in storages) prefixToStorage[prefix] = new CachedStorage(storage);
        Reload();
    }

    public Storage Storage => WriteableStorage.Value;
    public string RelativePath => "";

    private KeyValuePair<string, CachedStorage> WriteableStorage => prefixToStorage.First(entry => entry.Value.Writeable);

    /// <summary>Reads all files again, since installing a workshop item changes them directly.</summary>
    public void Reload()
    {
        Blocks.Clear();
        foreach (var storage in prefixToStorage.Values)
        {
            storage.Clear();
            TryOrLog(() => LoadAll(storage), "Unable to load custom blocks");
        }

        // Ids have the form "prefix_name". Levels may also use "_name" for the first definition with this name. The game's own definitions
        // come before the user's.
        foreach (var (id, block) in Blocks.ToArray()) Blocks.TryAdd("_" + GetFolder(id), block);
    }

    /// <summary>Loads all definitions of a storage. Errors are logged, and the definition is skipped.</summary>
    private void LoadAll(Storage storage)
    {
        foreach (var folder in BlockFolders(storage))
        {
            TryOrLog(() =>
            {
                LevelSizeCheck.Check(storage, folder);
                LoadBlock(storage, folder);
            }, $"Unable to load custom block [{folder}]");
        }
    }

    private void TryOrLog(Action load, string message)
    {
        try
        {
            load();
        }
        catch (Exception error)
        {
            Logger.LogError(error, message);
        }
    }

    public BlockGroup LoadBlock(Storage storage, string name)
    {
        var prefix = prefixToStorage.First(entry => entry.Value == storage || entry.Value.Direct == storage).Key;
        return LoadBlock(name, prefix + "_" + name, storage, BlockSourceType.Global);
    }

    public void Save(BlockGroup block)
    {
        if (Get(block.Id) == null) throw new ArgumentException($"Id [{block.Id}] does not exist, cannot save block");
        Save(block.RelativePath!, block, block.Storage!);
    }

    public BlockGroup Create(string name, BlockGroup block)
    {
        var (prefix, storage) = WriteableStorage;

        // Ids don't show all folders that are taken: those of single blocks have a random suffix, and unreadable definitions have no id.
        var takenIds = Ids.Concat(BlockFolders(storage).Select(folder => prefix + "_" + folder));
        block.Id = Utils.AlternativeName(takenIds, prefix + "_" + Utils.CheckFileName(name));
        Save(GetFolder(block.Id), block, storage);
        return LoadBlock(storage, GetFolder(block.Id));
    }

    /// <summary>Deletes the definition's "block.json". Its other files stay.</summary>
    public void Remove(string id)
    {
        var block = Get(id) ?? throw new ArgumentException($"Id [{id}] does not exist, cannot remove block");
        block.Storage!.Delete(Join(block.RelativePath!, "block.json"));

        // The definition may also be registered without its prefix.
        foreach (var (key, other) in Blocks.ToArray())
            if (other == block) Blocks.Remove(key);
    }

    private static IEnumerable<string> BlockFolders(Storage storage) => storage.Dirs("").Where(folder => MayHoldBlock(storage, folder));

    /// <summary>
    /// Returns false if the folder has no "block.json", as after removing a definition. Returns true if the folder can't be read, so that
    /// loading it reports the error.
    /// </summary>
    private static bool MayHoldBlock(Storage storage, string folder)
    {
        try
        {
            return storage.Files(folder).Exists(file => GetFolderName(file) == "block.json");
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return true;
        }
    }

    /// <summary>Returns the id without its prefix: the folder's name, and the random suffix if a single block was loaded.</summary>
    private static string GetFolder(string id) => id[(id.IndexOf('_') + 1)..];
}
