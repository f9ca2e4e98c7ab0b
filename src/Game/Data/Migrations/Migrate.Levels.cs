using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using BlockTrees = System.Collections.Generic.Dictionary<string, Rollendra.Game.Core.TreeNode<Rollendra.Game.Blocks.SerializedBlock>?>;

namespace Rollendra.Game.Data;

/// <summary>The migration steps for a level. They move the picture, then the materials, then the blocks out of the one old file.</summary>
public sealed partial class Migrate
{
    private const string OldLevelFile = "info.json";
    private const string GroupsFile = "blocks.json";

    /// <summary>Limits, since each of these becomes a file while the player waits, and a stranger's level may name any number.</summary>
    private const int MaxMaterials = 500;
    private const int MaxGroups = 500;
    private const int MaxCheckerTextures = 100;

    /// <summary>The first one that exists is the level's record.</summary>
    private static readonly string[] levelFiles = [LevelFile, OldLevelFile, PayloadFile];

    private static readonly string[] keysBefore120 = ["MediumColor", "Thumbnail", "AppVersion"];

    private static readonly string[] keysSince120 =
    [
        "WorkshopId", "Timestamp", "Description", "Tags", "UiColor", "ThumbnailPath", "ThemePath", "LevelTimes", "Effects", "LockedHidden",
        "IsMenu", "SyncColor",
    ];

    /// <summary>The checker textures by their file names. They are cached because most old levels have the same four.</summary>
    private readonly Dictionary<string, byte[]> checkers = [];

    /// <summary>Whether the level has the present form, so that nothing is left to convert.</summary>
    public static bool IsDone(Level level) => level.Version >= v148;

    /// <summary>Runs all steps between the form in which the level is stored and the present one.</summary>
    private void RunLevelSteps(string folder)
    {
        var statedVersion = VersionFromFile(Path.Combine(folder, LevelFile));
        if (statedVersion >= v148) return;

        var stored = Read(folder, LevelSource(folder));
        var version = FindFormVersion(folder, stored, statedVersion);
        if (version < v120) MigrateLevelTo120(folder);
        else RenameToLevelFile(folder, stored);
        if (version < v141) MigrateLevelTo141(folder);
        if (version < v143) MigrateLevelTo143(folder);
        if (version < v148)
        {
            MigrateLevelTo148(folder);
        }
        else
        {
            // The level has the present form already, and only states a lower version.
            Rewrite(folder, LevelFile, stored.WithVersion(v148));
        }
    }

    private string LevelSource(string folder) =>
        Array.Find(levelFiles, name => Holds(folder, name)) ?? throw new FileNotFoundException("The folder holds no level.");

    /// <summary>
    /// Finds out from its content in which version's form a level is stored. The version it states may be missing or too low, and a step
    /// for an older form would replace its blocks by defaults.
    /// </summary>
    private Version FindFormVersion(string folder, RecordFile level, Version statedVersion)
    {
        // Materials got files of their own in 1.4.1. Groups moved to "blocks.json" in 1.4.3, and to "block.json" files in 1.4.8.
        var holdsGroups = level.Has(nameof(Level_1_4_0.BlockGroups));
        var holdsMaterials = level.Has(nameof(Level_1_4_0.Materials));
        if (statedVersion >= v143) return statedVersion;
        if (Holds(folder, BlockFile) && (statedVersion < v120 || !holdsGroups)) return v148;
        if (Holds(folder, GroupsFile) && !holdsGroups && !holdsMaterials) return v143;
        if (statedVersion >= v120) return statedVersion;
        if (level.Has(keysBefore120) || !level.Has(keysSince120)) return unknown;
        if (holdsMaterials) return v120;
        return holdsGroups ? v141 : v148;
    }

    /// <summary>The record's file is renamed before it is rewritten, so that there is exactly one at any moment.</summary>
    private void RenameToLevelFile(string folder, RecordFile stored)
    {
        if (Path.GetFileName(stored.Path) != LevelFile) fs.Move(stored.Path, Path.Combine(folder, LevelFile));
    }

    /// <summary>Moves the level's picture into a file, and replaces the old materials by ones with textures.</summary>
    private void MigrateLevelTo120(string folder)
    {
        var stored = Read(folder, LevelSource(folder));
        var old = ReadOld<Level_1_0_15>(folder, stored);
        CheckCount(old.OldMaterials.Length, MaxMaterials, "materials");
        var level = new Level_1_4_0
        {
            Author = old.Author,
            BackgroundColor = Extensions.hexToColor(old.BackgroundColor),
            UiColor = Extensions.hexToColor(old.MediumColor),
            BlockGroups = old.BlockGroups,
            Hidden = old.Hidden,
            LevelType = old.LevelType,
            Locked = old.Locked,
            Materials = [.. old.OldMaterials.OfType<LevelMaterial_1_0_15>().Select(material => material.create())],
            ThumbnailPath = ThumbnailFile,
            Version = v120,
        };

        var textures = level.Materials.Select(material => material!.Texture).OfType<string>().ToHashSet();
        CheckCount(textures.Count, MaxCheckerTextures, "checker textures");
        foreach (var texture in textures) AddFile(folder, texture, CheckerPng(texture));
        AddThumbnail(folder, old.Thumbnail);
        DeleteItemInfo(folder);
        RenameToLevelFile(folder, stored);
        Rewrite(folder, LevelFile, level);
    }

    /// <summary>Makes the checkered picture that the name of its file describes.</summary>
    /// <param name="file">The picture's old file name, such as "floorInverted_0x96A0F0FF.png".</param>
    private byte[] CheckerPng(string file)
    {
        if (checkers.TryGetValue(file, out var picture)) return picture;

        work += CheckerWork;
        var parts = Path.GetFileNameWithoutExtension(file).Split('_');
        var inverted = parts[0].Contains("inverted", StringComparison.OrdinalIgnoreCase);
        var texture = BuilderUtils.GenerateCheckerTexture(Extensions.hexToColor(parts[1]), inverted);
        picture = texture.ToPng();
        checkers[file] = picture;
        EngineObject.DestroyNow(texture);
        return picture;
    }

    /// <summary>Moves each material from the level's record into a file of its own.</summary>
    private void MigrateLevelTo141(string folder)
    {
        var level = Read(folder, LevelFile).As<Level_1_4_0>();
        if (level.Materials == null) throw new InvalidDataException("The level has no materials.");

        var materials = level.Materials.OfType<LevelMaterial_1_4_0>().ToList();
        CheckCount(materials.Count, MaxMaterials, "materials");
        CreateInnerFolder(Path.Combine(folder, "materials"));
        foreach (var old in materials)
        {
            if (old.Name == null || !Utils.IsStringValidFileName(old.Name))
                throw new ArgumentException($"Material name [{old.Name}] is not valid filename.");

            // If several materials have the same name, the last one keeps it.
            var lastOfName = materials.FindLast(other => other.Name == old.Name);
            if (lastOfName != old)
                old.Name = Utils.AlternativeName(materials.Select(other => other.Name ?? ""), old.Name);
            AddFile(folder, Path.Combine("materials", old.Name + ".json"), Encode(old.create()));
        }

        level.Materials = null;
        level.Version = v141;
        Rewrite(folder, LevelFile, level);
    }

    /// <summary>Moves all blocks from the level's record into one file beside it.</summary>
    private void MigrateLevelTo143(string folder)
    {
        var level = Read(folder, LevelFile).As<Level_1_4_3>();
        AddFile(folder, GroupsFile, Encode(level.BlockGroups));
        level.BlockGroups = null;
        level.Version = v143;
        Rewrite(folder, LevelFile, level);
    }

    /// <summary>Gives each of the level's groups a folder of its own.</summary>
    private void MigrateLevelTo148(string folder)
    {
        var level = Read(folder, LevelFile).As<Level>();

        // If only the new file exists, an earlier start has split the groups already and was ended before it wrote the version.
        if (Holds(folder, GroupsFile) || !Holds(folder, BlockFile)) SplitGroups(folder);
        level.Version = v148;
        Rewrite(folder, LevelFile, level);
    }

    /// <summary>Splits the file with all groups: the level's own tree gets one file, and each group another.</summary>
    private void SplitGroups(string folder)
    {
        var trees = Read(folder, GroupsFile).As<BlockTrees>();
        var root = trees.GetValueOrDefault(LevelBlockSource.RootId) ?? throw new InvalidDataException($"[{GroupsFile}] has no root.");
        CheckCount(trees.Count, MaxGroups, "groups");
        var folderNames = NameGroupFolders(trees);
        foreach (var (key, tree) in trees)
        {
            if (key == LevelBlockSource.RootId || tree is null) continue;

            // A group's top node can't be a block itself.
            var content = tree.Item is null ? tree : new TreeNode<SerializedBlock>(null, [tree]);
            var group = new BlockGroup { Name = folderNames[key], Block = content, IsGroup = true, Category = "Level", Version = v148 };
            CreateInnerFolder(Path.Combine(folder, "blocks"));
            CreateInnerFolder(Path.Combine(folder, "blocks", group.Name));
            AddFile(folder, Path.Combine("blocks", group.Name, BlockFile), Encode(group));
        }

        AddFile(folder, BlockFile, Encode(root));
        fs.Delete(Path.Combine(folder, GroupsFile));
    }

    /// <summary>Names each group's folder. If the group's own name isn't allowed, the blocks that place it get the new one too.</summary>
    private static Dictionary<string, string> NameGroupFolders(BlockTrees trees)
    {
        var folderNames = new Dictionary<string, string> { [LevelBlockSource.RootId] = LevelBlockSource.RootId };
        var allowedNames = trees.Keys.Except(folderNames.Keys).ToDictionary(key => key, key => Utils.ToFileName(key, otherwise: "Group"));
        var takenNames = new HashSet<string>(folderNames.Values, NameComparer.Instance);

        // Groups whose own name is allowed come first, so that they can keep it.
        foreach (var (groupName, allowedName) in allowedNames.OrderBy(entry => entry.Key != entry.Value))
        {
            var folderName = Utils.AlternativeName(takenNames.Contains, allowedName);
            folderNames[groupName] = folderName;
            takenNames.Add(folderName);
        }

        var allNodes = trees.Values.SelectMany(tree => tree?.AllChildren.Append(tree) ?? []);
        foreach (var node in allNodes)
            if (node.Item is { Group: true, ID: { } groupName } placed) placed.ID = folderNames.GetValueOrDefault(groupName, groupName);
        return folderNames;
    }

    private static void CheckCount(int count, int limit, string what)
    {
        if (count > limit) throw new InvalidDataException($"The level has {count} {what}; no more than {limit} can be converted.");
    }
}
