using System.Text;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>The migration steps for the data as a whole: progress, settings, and the locations of levels and blocks.</summary>
public sealed partial class Migrate
{
    private const string VersionKey = "Version";
    private const string ProgressKey = "Progress";
    private const string ScaleKey = "CanvasScale";
    private const string OldScaleKey = "_CanvasScale";

    /// <summary>Name of the only campaign that existed before 1.2.0.</summary>
    private const string FirstCampaign = "Colors";

    /// <summary>The version of a new installation, which has no data to migrate.</summary>
    private static readonly Version noData = new(0, 0, 0);
    private static readonly Version oldest = new(1, 0, 0);

    private readonly SystemPreferences platform = new();

    private static string AppFile => Path.Combine(Context.SettingsFolder, "App.json");

    /// <summary>Migrates the data as a whole if it has another version, and then saves the current version in the preferences.</summary>
    private void MigrateGlobal()
    {
        MigratePreferences(pp);
        var version = ReadDataVersion();
        if (version == Application.Version) return;

        if (version > noData)
        {
            if (version < v120) MigrateGlobalTo120();
            if (version < v141) SkipIfDamaged("progress", MigrateGlobalTo141);

            // Runs after every update, but does nothing if the settings already contain the size.
            SkipIfDamaged("interface size", CopyCanvasScaleToSettings);
        }

        pp.SetString(VersionKey, Application.Version.ToString());
        pp.Save();
    }

    /// <summary>
    /// Returns the version of the data as a whole. If it's unreadable, returns the oldest one, so that all steps run. That's safe, because
    /// they don't change data in the current format.
    /// </summary>
    private Version ReadDataVersion()
    {
        var text = pp.GetString(VersionKey, null);
        if (Version.TryParse(text, out var version)) return version;

        logger.LogError(new FormatException($"[{text}] isn't a version."), "Could not decode version");
        return oldest;
    }

    /// <summary>
    /// Runs a migration step. If the data is damaged, logs the error and continues, because the game could never start otherwise. Throws
    /// all other errors, such as a full disk: the step is repeated at the next start.
    /// </summary>
    private void SkipIfDamaged(string what, Action step)
    {
        try
        {
            step();
        }
        catch (Exception error) when (error is JsonException or InvalidDataException)
        {
            logger.LogError(error, $"Cannot migrate {what}");
        }
    }

    /// <summary>Initializes the preferences at the first start. Copies the values of an old version if there are any.</summary>
    private void MigratePreferences(IPreferences store)
    {
        if (!string.IsNullOrEmpty(store.GetString(VersionKey, null))) return;

        // Old versions saved these values in the platform's preferences.
        var oldVersion = platform.GetString(VersionKey, null);
        store.SetString(VersionKey, string.IsNullOrEmpty(oldVersion) ? noData.ToString() : oldVersion);
        if (store.GetString(ScaleKey, null) == null) store.SetString(ScaleKey, platform.GetString(OldScaleKey, null));
        store.Save();
    }

    /// <summary>Moves levels, progress, settings and shared blocks to the locations that version 1.2.0 uses.</summary>
    private void MigrateGlobalTo120()
    {
        // Levels that can't be moved must not prevent the start. Only a full disk stops the migration, until the next start.
        try
        {
            MigrateEnsureLevelsAreInCampaignFolder120();
        }
        catch (Exception error) when (!SafeFile.IsDiskFull(error))
        {
            logger.LogError(error, "Cannot migrate old levels");
        }

        SkipIfDamaged("old progress", MigrateProgress120);

        // Copies the settings without parsing them, so there is no damaged data to skip.
        MigrateSettingsToApp120();
        SkipIfDamaged("shared blocks", MigrateShared120);
    }

    /// <summary>Moves levels that belong to no campaign into the campaign folder "Misc".</summary>
    private void MigrateEnsureLevelsAreInCampaignFolder120()
    {
        fs.CreateFolder(UserCampaigns);
        var misc = fs.Folders(UserCampaigns).Find(folder => LevelStorage.IsMisc(Path.GetFileName(folder)))
            ?? Path.Combine(UserCampaigns, "Misc");
        var levels = Path.Combine(Context.UserRootPath, "Levels");
        if (Exists(levels)) MoveDirectory(fs, levels, misc);

        // Files next to the campaigns' folders are old levels too.
        foreach (var file in fs.Files(UserCampaigns)) PrepareMigrateLevel(file, misc);
    }

    /// <summary>Converts the progress in the only campaign that existed before 1.2.0 to the format for several campaigns.</summary>
    private void MigrateProgress120()
    {
        const string unlockedKey = "UnlockedLevels";
        var stored = platform.GetString(ProgressKey, null);
        if (VersionFromJson(stored) >= v120) return;

        CampaignProgress firstCampaign = Utils.FromJson<CampaignProgress_1_0_15>(stored)?.create() ?? new();
        SkipIfDamaged("unlocked levels", () =>
        {
            var unlocked = Utils.FromJson<Dictionary<string, bool>>(platform.GetString(unlockedKey, null)) ?? [];
            firstCampaign.UnlockedLevels = [.. unlocked.Where(level => level.Value).Select(level => level.Key)];
            platform.DeleteKey(unlockedKey);
        });

        var progress = new GameProgress
        {
            CampainProgress = { [FirstCampaign] = firstCampaign },

            // An old version has been run before, even if it has saved no progress.
            FirstRun = false,
            Version = Application.Version,
        };
        platform.SetString(ProgressKey, Utils.ToJson(progress, Data<GameProgress>.JsonSettings));
        platform.Save();
    }

    /// <summary>Moves the settings from the platform's preferences to a file.</summary>
    private void MigrateSettingsToApp120()
    {
        const string settingsKey = "Settings";
        if (platform.GetString(settingsKey, null) is not { } settings || Exists(AppFile)) return;

        fs.CreateFolder(Context.SettingsFolder);
        fs.Write(AppFile, Encoding.UTF8.GetBytes(settings));
        platform.DeleteKey(settingsKey);
        platform.Save();
    }

    /// <summary>
    /// Copies the old interface size from the platform's preferences to the settings, if it's missing there. MigratePreferences() has
    /// already copied it to the game's preferences, but only the loading screen reads it from there.
    /// </summary>
    private void CopyCanvasScaleToSettings()
    {
        // The value is NaN if it is missing. This condition is true for NaN as well.
        var scale = platform.GetFloat(OldScaleKey, float.NaN);
        if (scale is not (>= 0 and <= 1)) return;

        var settings = Exists(AppFile) ? Read(AppFile).As<JObject>() : [];
        if (!settings.TryAdd(ScaleKey, scale)) return;

        fs.CreateFolder(Context.SettingsFolder);
        fs.Write(AppFile, Encoding.UTF8.GetBytes(settings.ToString()));
    }

    /// <summary>Moves each block from the old file "Shared.json" to its own folder.</summary>
    private void MigrateShared120()
    {
        var file = Path.Combine(Context.UserRootPath, "Shared.json");
        if (!Exists(file)) return;

        var stored = Read(file);
        var shared = ReadOld<Geometry_1_0_15>(Context.UserRootPath, stored);
        fs.CreateFolder(UserBlocks);
        foreach (var (key, tree) in shared.Basic.Concat(shared.Composite))
        {
            try
            {
                // Remove underscores: in block ids, they separate the prefix from the folder's name.
                AddSharedBlock(Utils.ToFileName(key.Replace("_", ""), otherwise: "Block"), tree);
            }
            catch (ArgumentException error)
            {
                Report("block", key, error);
                BackUp(Context.UserRootPath, stored);
            }
        }

        fs.Delete(file);
    }

    /// <summary>Saves a block in its own folder, unless it was saved before. Appends a number if another block has its name.</summary>
    private void AddSharedBlock(string name, TreeNode<SerializedBlock>? tree)
    {
        var folders = fs.Folders(UserBlocks);
        while (true)
        {
            var folder = folders.Find(other => Path.GetFileName(other).InvariantIgnore(name)) ?? Path.Combine(UserBlocks, name);

            // Set the name and all other values that are saved, so that the block can be compared with an existing file.
            var block = new BlockGroup { Block = tree };
            BaseBlockProvider.PrepareToSave(folder, block);
            if (HasContent(Path.Combine(folder, BlockFile), Encode(block))) return;
            if (IsFree(folder))
            {
                fs.CreateFolder(folder);
                Rewrite(folder, BlockFile, block);
                return;
            }

            // Try the next number: this returns another name, because the current one counts as taken.
            name = Utils.AlternativeName([name], name);
        }
    }

    /// <summary>Copies the old progress to a file. Keeps an existing file: this step runs again if "prefs.json" was lost.</summary>
    private void MigrateGlobalTo141()
    {
        if (Exists(Context.ProgressFile)) return;
        var progress = Utils.FromJson<GameProgress>(platform.GetString(ProgressKey, null));
        if (progress is null) return;

        progress.Version = Application.Version;
        var encrypted = AESGCM.SimpleEncryptWithPassword(Utils.ToJson(progress)!, Application.DeviceId);
        fs.CreateFolder(Path.GetDirectoryName(Context.ProgressFile)!);
        fs.Write(Context.ProgressFile, Encoding.UTF8.GetBytes(encrypted));
    }
}
