using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Checks every level before it is loaded to be raced in, edited or shown behind the menu. All that its files hold must fit into memory,
/// and a group counts as often as it is placed. What is made while the level runs is limited by <see cref="LevelBudget"/>.
/// </summary>
internal sealed class LevelDoor
{
    /// <summary>Almost twice what can be played at once, so that nobody is kept from building.</summary>
    private const int MostBlocks = 60_000;

    /// <summary>How deep blocks may be nested, since much code walks them by recursion. The built-in levels need 3.</summary>
    public const int Deepest = 250;

    /// <summary>Names and lists count too. 10,000 blocks with three movers each have a quarter of these.</summary>
    public const int MostValues = 4_000_000;

    private const int MostLetters = 50_000_000;
    private const int MostBytes = 128 << 20;

    /// <summary>A shared definition holds at most a fifth of what a level can.</summary>
    private const int SharedPart = 5;

    private readonly IBlockProvider shared;
    private readonly Storage storage;
    private readonly string folder;

    /// <summary>The folders of the level's own definitions by their ids.</summary>
    private readonly Dictionary<string, string> own = new(StringComparer.OrdinalIgnoreCase);
    private readonly Dictionary<string, FileContents> built = new(StringComparer.OrdinalIgnoreCase);
    private readonly HashSet<string> open = new(StringComparer.OrdinalIgnoreCase);
    private FileContents files;
    private long bytes;

    /// <summary>A tree that is about to be saved. It is checked instead of what the file holds now.</summary>
    private (string File, TreeNode<SerializedBlock> Tree)? unsaved;

    private LevelDoor(Level level, IBlockProvider shared)
    {
        this.shared = shared;
        storage = level.Storage!.Direct;
        folder = level.RelativePath!;
        foreach (var definition in storage.Dirs(folder + "/blocks")) own[definition[(definition.LastIndexOf('/') + 1)..]] = definition;
    }

    /// <summary>Clears what the last level left in memory, and checks the size of this one.</summary>
    /// <exception cref="InvalidDataException">The level is too large.</exception>
    public static void Open(Level level)
    {
        LevelMemory.Open(level);
        Check(level, Context.Instance.GlobalBlockSource);
    }

    /// <exception cref="InvalidDataException">The level is too large.</exception>
    public static void Check(Level level, IBlockProvider shared) => new LevelDoor(level, shared).Check();

    /// <summary>Checks the level or a group before saving, so that authors learn in time that the level couldn't be opened again.</summary>
    /// <exception cref="InvalidDataException">The level would be too large.</exception>
    public static void Check(Level level, IBlockProvider shared, BlockGroup section, TreeNode<SerializedBlock> tree)
    {
        if (section.BlockSourceType == BlockSourceType.Global) Check(FileContents.Of(tree), SharedPart);
        new LevelDoor(level, shared) { unsaved = (section.RelativePath + "/block.json", tree) }.Check();
    }

    /// <summary>Shared definitions have lower limits, since all of them are read at the start and shown in every level's palette.</summary>
    /// <exception cref="InvalidDataException">The definition is too large.</exception>
    public static void Check(Storage storage, string folder) =>
        Check(FileContents.Read(storage.Direct.Read(folder + "/block.json")), SharedPart);

    private void Check()
    {
        Build(LevelBlockSource.RootId, storage, folder, 0);
        foreach (var (id, path) in own) Build(id, storage, path, 0);
    }

    /// <summary>What a section (the level or a group) holds once it is built, including the groups that are placed in it.</summary>
    /// <param name="depth">How many blocks the section is nested in.</param>
    private FileContents Build(string id, Storage from, string path, int depth)
    {
        if (built.TryGetValue(id, out var known)) return known;

        // A group that contains itself counts nothing here, since building the level reports it and leaves it out.
        if (!open.Add(id)) return default;
        if (depth > Deepest) throw TooLarge($"blocks nested more than {Deepest} deep");
        ReadRecords(from, path);
        var groups = new Dictionary<string, (int Count, int Depth)>(StringComparer.OrdinalIgnoreCase);
        var sum = Read(from, path + "/block.json", (group, at) =>
        {
            var (count, deepest) = groups.GetValueOrDefault(group);
            groups[group] = (count + 1, Math.Max(deepest, at));
        });
        foreach (var (group, (count, at)) in groups)
        {
            var inside = BuildPlaced(group, depth + at);
            sum += new FileContents(count * inside.Blocks, count * inside.Values, count * inside.Letters, at + inside.Depth);
        }

        Check(sum);
        open.Remove(id);
        return built[id] = sum;
    }

    private FileContents BuildPlaced(string id, int depth)
    {
        if (own.TryGetValue(id, out var path)) return Build(id, storage, path, depth);
        return shared.Get(id) is { Storage: { } place, RelativePath: { } there } ? Build(id, place.Direct, there, depth) : default;
    }

    private void ReadRecords(Storage from, string path)
    {
        foreach (var kind in new[] { "/scripts", "/materials" })
            foreach (var file in from.Files(path + kind)) Read(from, file);
    }

    private FileContents Read(Storage from, string path, Action<string, int>? placed = null)
    {
        if (unsaved is var (edited, tree) && edited == path) return Add(FileContents.Of(tree, placed));
        byte[] file;
        try
        {
            file = from.Read(path);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or InvalidDataException)
        {
            // The file is missing, a link, or too large to be read. The code that needs it will report that.
            return default;
        }

        if ((bytes += file.Length) > MostBytes) throw TooLarge($"more than {MostBytes >> 20} MB of text");
        return Add(FileContents.Read(file, placed));
    }

    private FileContents Add(FileContents found)
    {
        files += found;
        Check(files with { Depth = 0 });
        return found;
    }

    private static void Check(FileContents sum, int part = 1)
    {
        if (sum.Depth > Deepest) throw TooLarge($"blocks nested more than {Deepest} deep");
        if (sum.Blocks > MostBlocks / part) throw TooLarge($"more than {MostBlocks / part} blocks");
        if (sum.Values > MostValues / part) throw TooLarge($"more than {MostValues / part} values");
        if (sum.Letters > MostLetters / part) throw TooLarge($"more than {MostLetters / part} letters");
    }

    private static InvalidDataException TooLarge(string contents) => new($"It is too large: with its groups it holds {contents}.");
}
