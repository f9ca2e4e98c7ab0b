using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Checks the size of a level before it is loaded, so that its files can't use up the memory. A group counts as often as it is placed.
/// What is created while the level runs is limited by <see cref="LevelBudget"/>.
/// </summary>
internal sealed class LevelSizeCheck
{
    /// <summary>Almost twice the limit for playing, so that authors can still edit a level that is too large to play.</summary>
    private const int MaxBlocks = 60_000;

    /// <summary>How deep blocks may be nested, since much code walks them by recursion. The built-in levels need 3.</summary>
    public const int MaxDepth = 250;

    /// <summary>The maximum number of JSON tokens. For comparison: 10,000 blocks with three movers each have about a million.</summary>
    public const int MaxValues = 4_000_000;

    private const int MaxLetters = 50_000_000;
    private const int MaxBytes = 128 << 20;

    /// <summary>The limits for a shared definition are the level's limits divided by this, except for the depth.</summary>
    private const int SharedDivisor = 5;

    private readonly IBlockProvider shared;
    private readonly Storage storage;
    private readonly string folder;

    /// <summary>The folders of the level's own definitions by their ids.</summary>
    private readonly Dictionary<string, string> ownFolders = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>The contents of the sections (the level and its groups) counted so far, including the groups placed in them.</summary>
    private readonly Dictionary<string, FileContents> contentsById = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>The ids of the section that is being counted and of all sections that contain it.</summary>
    private readonly HashSet<string> beingCounted = new(StringComparer.OrdinalIgnoreCase);
    private FileContents sumOfFiles;
    private long bytesRead;

    /// <summary>A tree that is about to be saved. It is counted instead of the file's current contents.</summary>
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
    public static void FreeMemoryAndCheck(Level level)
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

    /// <summary>Returns the contents of a section (the level or a group) and of the groups in it. Throws if it is too large.</summary>
    /// <param name="depth">How many blocks the section is nested in.</param>
    private FileContents CountSection(string id, Storage from, string path, int depth)
    {
        if (contentsById.TryGetValue(id, out var cached)) return cached;

        // A group that contains itself counts as empty here, since building the level reports it and leaves it out.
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
            sum = sum.CombinedWith(new FileContents(
                count * content.Blocks, count * content.Values, count * content.Letters, groupDepth + content.Depth));
        }

        ThrowIfTooLarge(sum);
        beingCounted.Remove(id);
        return contentsById[id] = sum;
    }

    /// <summary>Returns the contents of a placed group. The level's own groups take precedence. A missing group counts as empty.</summary>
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

    /// <summary>Returns the contents of a single file, and adds them to the level's total.</summary>
    /// <param name="onPlacedGroup">Called for each placed group with its id and how deep it is nested.</param>
    private FileContents CountFile(Storage from, string path, Action<string, int>? onPlacedGroup = null)
    {
        // The file is about to be overwritten with this tree.
        if (unsaved is { } edited && edited.File == path) return AddToSum(FileContents.Estimate(edited.Tree, onPlacedGroup));
        byte[] file;
        try
        {
            file = from.Read(path);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or InvalidDataException)
        {
            // The file is missing, a link, or too large to be read. The code that loads it will report that.
            return default;
        }

        bytesRead += file.Length;
        if (bytesRead > MaxBytes) throw TooLarge($"more than {MaxBytes >> 20} MB of text");
        return AddToSum(FileContents.Read(file, onPlacedGroup));
    }

    /// <summary>Adds a file's contents to the level's total, and returns them unchanged. Throws if the total is too large.</summary>
    private FileContents AddToSum(FileContents contents)
    {
        sumOfFiles = sumOfFiles.CombinedWith(contents);
        ThrowIfTooLarge(sumOfFiles with { Depth = 0 });
        return contents;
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
