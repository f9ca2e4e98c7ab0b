using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using BlockTrees = System.Collections.Generic.Dictionary<string, Rollendra.Game.Core.TreeNode<Rollendra.Game.Blocks.SerializedBlock>?>;

namespace Rollendra.Game.Data;

/// <summary>The migration steps for a level. They move its thumbnail, materials and blocks from a single file to separate ones.</summary>
public sealed partial class Migrate
{
    private const string OldLevelFile = "info.json";
    private const string GroupsFile = "blocks.json";

    /// <summary>Limits per level. The migration writes a file for each of these, and a downloaded level could contain any number.</summary>
    private const int MaxMaterials = 500;
    private const int MaxGroups = 500;
    private const int MaxCheckerTextures = 100;

    /// <summary>Possible names of a level's main file. The first one that exists is used.</summary>
    private static readonly string[] levelFiles = [LevelFile, OldLevelFile, PayloadFile];

    private static readonly string[] keysBefore120 = ["MediumColor", "Thumbnail", "AppVersion"];

    private static readonly string[] keysSince120 =
    [
        "WorkshopId", "Timestamp", "Description", "Tags", "UiColor", "ThumbnailPath", "ThemePath", "LevelTimes", "Effects", "LockedHidden",
        "IsMenu", "SyncColor",
    ];

    /// <summary>Cache of the checker textures, as PNG files by file name. Most old levels use the same four.</summary>
    private readonly Dictionary<string, byte[]> checkerTextures = [];

    /// <summary>Whether the level is already in the current format.</summary>
    public static bool IsUpToDate(Level level) => level.Version >= v148;

    /// <summary>Runs all migration steps from the format in which the level is stored to the current one.</summary>
    private void RunLevelSteps(string folder)
    {
        var statedVersion = VersionFromFile(Path.Combine(folder, LevelFile));
        if (statedVersion >= v148) return;

        var stored = Read(folder, LevelSource(folder));
        var version = DetectFormat(folder, stored, statedVersion);

        // In both cases, the level's file is called "level.json" afterwards. The next steps expect this name.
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
            // The level is already in the current format and only contains the wrong version.
            Rewrite(folder, LevelFile, stored.WithVersion(v148));
        }
    }

    private string LevelSource(string folder) =>
        Array.Find(levelFiles, name => Holds(folder, name)) ?? throw new FileNotFoundException("The folder holds no level.");

    /// <summary>
    /// Returns the version in whose format a level is stored. The stated version may be missing or too low. Running a step for an older
    /// format would replace the level's blocks with the default ones, so the files and keys are checked too.
    /// </summary>
    private Version DetectFormat(string folder, RecordFile level, Version statedVersion)
    {
        if (statedVersion >= v143) return statedVersion;

        // Until 1.4.0, the level's file contains the materials, and until 1.4.2, it contains the groups of blocks.
        var hasMaterials = level.HasAnyKey(nameof(Level_1_4_0.Materials));
        var hasGroups = level.HasAnyKey(nameof(Level_1_4_0.BlockGroups));

        // Since 1.4.8, the blocks are in "block.json". Ignore it if the groups in the level's file confirm that the level is older.
        var isVersionConfirmed = statedVersion >= v120 && hasGroups;
        if (Holds(folder, BlockFile) && !isVersionConfirmed) return v148;

        // From 1.4.3 to 1.4.7, the groups are in "blocks.json".
        if (Holds(folder, GroupsFile) && !hasGroups && !hasMaterials) return v143;
        if (statedVersion >= v120) return statedVersion;

        // Neither the stated version nor the other files tell the format. Only the keys are left.
        if (level.HasAnyKey(keysBefore120) || !level.HasAnyKey(keysSince120)) return unknown;
        if (hasMaterials) return v120;
        return hasGroups ? v141 : v148;
    }

    /// <summary>
    /// Renames the level's file to "level.json". This happens before the file is overwritten, so that an interrupted migration never leaves
    /// two level files or none.
    /// </summary>
    private void RenameToLevelFile(string folder, RecordFile stored)
    {
        if (Path.GetFileName(stored.Path) != LevelFile) fs.Move(stored.Path, Path.Combine(folder, LevelFile));
    }

    /// <summary>Moves the level's thumbnail to a file, and creates the textures of checkered materials.</summary>
    private void MigrateLevelTo120(string folder)
    {
        var stored = Read(folder, LevelSource(folder));
        var old = ReadOld<Level_1_0_15>(folder, stored);
        CheckCount(old.OldMaterials.Length, MaxMaterials, "materials");

        // This class describes the format of all versions from 1.2.0 to 1.4.0.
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
        foreach (var texture in textures) AddFile(folder, texture, GetCheckerTexture(texture));
        AddThumbnail(folder, old.Thumbnail);
        DeleteItemInfo(folder);
        RenameToLevelFile(folder, stored);
        Rewrite(folder, LevelFile, level);
    }

    /// <summary>Returns a checker texture as a PNG file.</summary>
    /// <param name="file">The file name, which contains the type and the colour, as in "floorInverted_0x96A0F0FF.png".</param>
    private byte[] GetCheckerTexture(string file)
    {
        if (checkerTextures.TryGetValue(file, out var picture)) return picture;

        // Counts towards the limit in MigrateCampaignLevels.
        workDone += CheckerWork;
        var parts = Path.GetFileNameWithoutExtension(file).Split('_');
        var inverted = parts[0].Contains("inverted", StringComparison.OrdinalIgnoreCase);
        var texture = BuilderUtils.GenerateCheckerTexture(Extensions.hexToColor(parts[1]), inverted);
        picture = texture.ToPng();
        checkerTextures[file] = picture;
        EngineObject.DestroyNow(texture);
        return picture;
    }

    /// <summary>Moves each material from the level's file to its own file.</summary>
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

            // Each file needs a unique name. If several materials have the same name, all but the last one get a number.
            var lastOfName = materials.FindLast(other => other.Name == old.Name);
            if (lastOfName != old)
                old.Name = Utils.AlternativeName(materials.Select(other => other.Name ?? ""), old.Name);
            LevelMaterial material = old.create();
            AddFile(folder, Path.Combine("materials", old.Name + ".json"), Encode(material));
        }

        level.Materials = null;
        level.Version = v141;
        Rewrite(folder, LevelFile, level);
    }

    /// <summary>Moves all blocks from the level's file to "blocks.json".</summary>
    private void MigrateLevelTo143(string folder)
    {
        var level = Read(folder, LevelFile).As<Level_1_4_3>();
        AddFile(folder, GroupsFile, Encode(level.BlockGroups));
        level.BlockGroups = null;
        level.Version = v143;
        Rewrite(folder, LevelFile, level);
    }

    /// <summary>Moves each of the level's groups from "blocks.json" to its own folder.</summary>
    private void MigrateLevelTo148(string folder)
    {
        var level = Read(folder, LevelFile).As<Level>();

        // "blocks.json" is deleted after the split. If only "block.json" exists, a previous run was interrupted before saving the version.
        var isSplitAlready = !Holds(folder, GroupsFile) && Holds(folder, BlockFile);
        if (!isSplitAlready) SplitGroups(folder);
        level.Version = v148;
        Rewrite(folder, LevelFile, level);
    }

    /// <summary>Splits "blocks.json" into a "block.json" for the level's own blocks and one for each group.</summary>
    private void SplitGroups(string folder)
    {
        var trees = Read(folder, GroupsFile).As<BlockTrees>();
        var root = trees.GetValueOrDefault(LevelBlockSource.RootId) ?? throw new InvalidDataException($"[{GroupsFile}] has no root.");
        CheckCount(trees.Count, MaxGroups, "groups");
        var folderNames = ChooseFolderNames(trees);
        UpdateGroupReferences(trees, folderNames);
        foreach (var (key, tree) in trees)
        {
            if (key == LevelBlockSource.RootId || tree is null) continue;

            // The root node of a group must not be a block.
            var content = tree.Item is null ? tree : new TreeNode<SerializedBlock>(null, [tree]);
            var group = new BlockGroup { Name = folderNames[key], Block = content, IsGroup = true, Category = "Level", Version = v148 };
            CreateInnerFolder(Path.Combine(folder, "blocks"));
            CreateInnerFolder(Path.Combine(folder, "blocks", group.Name));
            AddFile(folder, Path.Combine("blocks", group.Name, BlockFile), Encode(group));
        }

        AddFile(folder, BlockFile, Encode(root));
        fs.Delete(Path.Combine(folder, GroupsFile));
    }

    /// <summary>Returns a unique and valid folder name for each group, by the group's old name.</summary>
    private static Dictionary<string, string> ChooseFolderNames(BlockTrees trees)
    {
        var folderNames = new Dictionary<string, string> { [LevelBlockSource.RootId] = LevelBlockSource.RootId };
        var allowedNames = trees.Keys.Except(folderNames.Keys).ToDictionary(key => key, key => Utils.ToFileName(key, otherwise: "Group"));
        var takenNames = new HashSet<string>(folderNames.Values, NameComparer.Instance);

        // Start with the groups whose names are already valid, so that they keep them. They come first because false is less than true.
        foreach (var (groupName, allowedName) in allowedNames.OrderBy(entry => entry.Key != entry.Value))
        {
            var folderName = Utils.AlternativeName(takenNames.Contains, allowedName);
            folderNames[groupName] = folderName;
            takenNames.Add(folderName);
        }

        return folderNames;
    }

    /// <summary>Changes the ids of all placed groups to the new names of their groups.</summary>
    private static void UpdateGroupReferences(BlockTrees trees, Dictionary<string, string> folderNames)
    {
        var allNodes = trees.Values.SelectMany(tree => tree?.AllChildren.Append(tree) ?? []);
        foreach (var node in allNodes)
            if (node.Item is { Group: true, ID: { } groupName } placed) placed.ID = folderNames.GetValueOrDefault(groupName, groupName);
    }

    private static void CheckCount(int count, int limit, string what)
    {
        if (count > limit) throw new InvalidDataException($"The level has {count} {what}; no more than {limit} can be converted.");
    }
}
