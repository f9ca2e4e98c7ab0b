using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Checks every level before it is loaded to be raced in, edited or shown behind the menu. All that its files hold must fit into memory,
/// and a group counts as often as it is placed. What is made while the level runs is limited by <see cref="LevelBudget"/>.
/// </summary>
internal sealed class LevelSizeCheck
{
    /// <summary>Almost twice what can be played at once, so that nobody is kept from building.</summary>
    private const int MaxBlocks = 60_000;

    /// <summary>How deep blocks may be nested, since much code walks them by recursion. The built-in levels need 3.</summary>
    public const int MaxDepth = 250;

    /// <summary>Names and lists count too. 10,000 blocks with three movers each have a quarter of these.</summary>
    public const int MaxValues = 4_000_000;

    private const int MaxLetters = 50_000_000;
    private const int MaxBytes = 128 << 20;

    /// <summary>A shared definition holds at most a fifth of what a level can.</summary>
    private const int SharedDivisor = 5;

    private readonly IBlockProvider shared;
    private readonly Storage storage;
    private readonly string folder;

    /// <summary>The folders of the level's own definitions by their ids.</summary>
    private readonly Dictionary<string, string> ownFolders = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>What each section that was counted holds once it is built.</summary>
    private readonly Dictionary<string, FileContents> contentsById = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>The ids of the sections around the one that is being counted, and its own.</summary>
    private readonly HashSet<string> beingCounted = new(StringComparer.OrdinalIgnoreCase);
    private FileContents sumOfFiles;
    private long bytesRead;

    /// <summary>A tree that is about to be saved. It is checked instead of what the file holds now.</summary>
    private (string File, TreeNode<SerializedBlock> Tree)? unsaved;

    private LevelSizeCheck(Level level, IBlockProvider shared)
    {
        this.shared = shared;
        storage = level.Storage!.Direct;
        folder = level.RelativePath!;
        foreach (var path in storage.Dirs(folder + "/blocks"))
        {
            var id = path[(path.LastIndexOf('/') + 1)..];
            ownFolders[id] = path;
        }
    }

    /// <summary>Clears what the last level left in memory, and checks the size of this one.</summary>
    /// <exception cref="InvalidDataException">The level is too large.</exception>
    public static void MakeRoomAndCheck(Level level)
    {
        LevelMemory.Open(level);
        Check(level, Context.Instance.GlobalBlockSource);
    }

    /// <exception cref="InvalidDataException">The level is too large.</exception>
    public static void Check(Level level, IBlockProvider shared) => new LevelSizeCheck(level, shared).CheckAll();

    /// <summary>Checks the level or a group before saving, so that authors learn in time that the level couldn't be opened again.</summary>
    /// <exception cref="InvalidDataException">The level would be too large.</exception>
    public static void Check(Level level, IBlockProvider shared, BlockGroup section, TreeNode<SerializedBlock> tree)
    {
        if (section.BlockSourceType == BlockSourceType.Global) ThrowIfTooLarge(FileContents.Estimate(tree), SharedDivisor);
        var check = new LevelSizeCheck(level, shared) { unsaved = (section.RelativePath + "/block.json", tree) };
        check.CheckAll();
    }

    /// <summary>Shared definitions have lower limits, since all of them are read at the start and shown in every level's palette.</summary>
    /// <exception cref="InvalidDataException">The definition is too large.</exception>
    public static void Check(Storage storage, string folder) =>
        ThrowIfTooLarge(FileContents.Read(storage.Direct.Read(folder + "/block.json")), SharedDivisor);

    private void CheckAll()
    {
        CountSection(LevelBlockSource.RootId, storage, folder, 0);
        foreach (var (id, path) in ownFolders) CountSection(id, storage, path, 0);
    }

    /// <summary>
    /// What a section (the level or a group) holds once it is built, including the groups that are placed in it. Throws if it is too large.
    /// </summary>
    /// <param name="depth">How many blocks the section is nested in.</param>
    private FileContents CountSection(string id, Storage from, string path, int depth)
    {
        if (contentsById.TryGetValue(id, out var cached)) return cached;

        // A group that contains itself counts nothing here, since building the level reports it and leaves it out.
        var containsItself = !beingCounted.Add(id);
        if (containsItself) return default;
        if (depth > MaxDepth) throw TooLarge($"blocks nested more than {MaxDepth} deep");

        CountScriptsAndMaterials(from, path);
        var placedGroups = new Dictionary<string, (int Count, int Depth)>(StringComparer.OrdinalIgnoreCase);
        var sum = CountFile(from, path + "/block.json", (group, groupDepth) =>
        {
            var (count, deepest) = placedGroups.GetValueOrDefault(group);
            placedGroups[group] = (count + 1, Math.Max(deepest, groupDepth));
        });
        foreach (var (group, (count, groupDepth)) in placedGroups)
        {
            var content = CountGroup(group, depth + groupDepth);
            sum += new FileContents(
                count * content.Blocks, count * content.Values, count * content.Letters, groupDepth + content.Depth);
        }

        ThrowIfTooLarge(sum);
        beingCounted.Remove(id);
        return contentsById[id] = sum;
    }

    /// <summary>What a placed group holds. A group of the level comes before a shared one; a missing group holds nothing.</summary>
    private FileContents CountGroup(string id, int depth)
    {
        if (ownFolders.TryGetValue(id, out var ownFolder)) return CountSection(id, storage, ownFolder, depth);
        return shared.Get(id) is { Storage: { } sharedStorage, RelativePath: { } sharedFolder }
            ? CountSection(id, sharedStorage.Direct, sharedFolder, depth)
            : default;
    }

    private void CountScriptsAndMaterials(Storage from, string path)
    {
        foreach (var subfolder in new[] { "/scripts", "/materials" })
            foreach (var file in from.Files(path + subfolder)) CountFile(from, file);
    }

    /// <summary>Counts what a file holds, and adds it to the sum.</summary>
    /// <param name="onPlacedGroup">Called for each placed group with its id and how deep it is nested.</param>
    private FileContents CountFile(Storage from, string path, Action<string, int>? onPlacedGroup = null)
    {
        if (unsaved is { } edited && edited.File == path) return AddToSum(FileContents.Estimate(edited.Tree, onPlacedGroup));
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

        bytesRead += file.Length;
        if (bytesRead > MaxBytes) throw TooLarge($"more than {MaxBytes >> 20} MB of text");
        return AddToSum(FileContents.Read(file, onPlacedGroup));
    }

    /// <summary>Adds a file's contents to those of all files, and returns them. Throws if all files together hold too much.</summary>
    private FileContents AddToSum(FileContents found)
    {
        sumOfFiles += found;
        ThrowIfTooLarge(sumOfFiles with { Depth = 0 });
        return found;
    }

    /// <param name="divisor">Divides all limits except that of the depth.</param>
    private static void ThrowIfTooLarge(FileContents sum, int divisor = 1)
    {
        if (sum.Depth > MaxDepth) throw TooLarge($"blocks nested more than {MaxDepth} deep");
        if (sum.Blocks > MaxBlocks / divisor) throw TooLarge($"more than {MaxBlocks / divisor} blocks");
        if (sum.Values > MaxValues / divisor) throw TooLarge($"more than {MaxValues / divisor} values");
        if (sum.Letters > MaxLetters / divisor) throw TooLarge($"more than {MaxLetters / divisor} letters");
    }

    private static InvalidDataException TooLarge(string contents) => new($"It is too large: with its groups it holds {contents}.");
}
