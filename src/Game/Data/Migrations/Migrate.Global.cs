using System.Text;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>The migration steps for a whole installation: its progress, its settings, and where its levels and blocks are.</summary>
public sealed partial class Migrate
{
    private const string VersionKey = "Version";
    private const string ProgressKey = "Progress";
    private const string ScaleKey = "CanvasScale";
    private const string OldScaleKey = "_CanvasScale";

    /// <summary>The only campaign that there was before 1.2.0.</summary>
    private const string FirstCampaign = "Colors";

    /// <summary>Stands for a new installation.</summary>
    private static readonly Version noData = new(0, 0, 0);
    private static readonly Version oldest = new(1, 0, 0);

    private readonly SystemPreferences platform = new();

    private static string AppFile => Path.Combine(Context.SettingsFolder, "App.json");

    /// <summary>Runs the steps that the stored data still needs, and then notes that it has the present version.</summary>
    private void MigrateGlobal()
    {
        MigratePreferences(pp);
        var version = DataVersion();
        if (version == Application.Version) return;

        if (version > noData)
        {
            if (version < v120) MigrateGlobalTo120();
            if (version < v141) SkipIfBroken("progress", MigrateGlobalTo141);
            SkipIfBroken("interface size", CarryCanvasScale);
        }

        pp.SetString(VersionKey, Application.Version.ToString());
        pp.Save();
    }

    /// <summary>The version of the stored data. An unreadable one counts as the oldest: no step harms data that is up to date.</summary>
    private Version DataVersion()
    {
        var text = pp.GetString(VersionKey, null);
        if (Version.TryParse(text, out var version)) return version;

        logger.LogError(new FormatException($"[{text}] isn't a version."), "Could not decode version");
        return oldest;
    }

    /// <summary>
    /// Runs a step, but skips broken data: it stays as it is, because otherwise it would stop every start. A failing disk still stops this
    /// start, because the next one may succeed.
    /// </summary>
    private void SkipIfBroken(string what, Action step)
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

    /// <summary>Fills the preferences' file for the first time, with the values of an old version if there are any.</summary>
    private void MigratePreferences(IPreferences store)
    {
        if (!string.IsNullOrEmpty(store.GetString(VersionKey, null))) return;

        // Old versions kept these values in the platform's store.
        var oldVersion = platform.GetString(VersionKey, null);
        store.SetString(VersionKey, string.IsNullOrEmpty(oldVersion) ? noData.ToString() : oldVersion);
        if (store.GetString(ScaleKey, null) == null) store.SetString(ScaleKey, platform.GetString(OldScaleKey, null));
        store.Save();
    }

    /// <summary>Moves levels, progress, settings and shared blocks to where version 1.2.0 keeps them.</summary>
    private void MigrateGlobalTo120()
    {
        try
        {
            MigrateEnsureLevelsAreInCampaignFolder120();
        }
        catch (Exception error) when (!SafeFile.IsDiskFull(error))
        {
            logger.LogError(error, "Cannot migrate old levels");
        }

        SkipIfBroken("old progress", MigrateProgress120);
        MigrateSettingsToApp120();
        SkipIfBroken("shared blocks", MigrateShared120);
    }

    /// <summary>Moves old levels that belong to no campaign to "Misc". Those in campaigns are converted with their campaign.</summary>
    private void MigrateEnsureLevelsAreInCampaignFolder120()
    {
        fs.CreateFolder(UserCampaigns);
        var misc = fs.Folders(UserCampaigns).Find(folder => LevelStorage.IsMisc(Path.GetFileName(folder)))
            ?? Path.Combine(UserCampaigns, "Misc");
        var levels = Path.Combine(Context.UserRootPath, "Levels");
        if (Exists(levels)) MoveDirectory(fs, levels, misc);
        foreach (var file in fs.Files(UserCampaigns)) PrepareMigrateLevel(file, misc);
    }

    /// <summary>Before 1.2.0 there was only one campaign. Its progress becomes one entry among those of all campaigns.</summary>
    private void MigrateProgress120()
    {
        const string unlockedKey = "UnlockedLevels";
        var stored = platform.GetString(ProgressKey, null);
        if (VersionFromJson(stored) >= v120) return;

        var firstCampaign = Utils.FromJson<CampaignProgress_1_0_15>(stored)?.create() ?? new CampaignProgress();
        SkipIfBroken("unlocked levels", () =>
        {
            var unlocked = Utils.FromJson<Dictionary<string, bool>>(platform.GetString(unlockedKey, null)) ?? [];
            firstCampaign.UnlockedLevels = [.. unlocked.Where(level => level.Value).Select(level => level.Key)];
            platform.DeleteKey(unlockedKey);
        });

        var progress = new GameProgress
        {
            CampainProgress = { [FirstCampaign] = firstCampaign },
            FirstRun = false,
            Version = Application.Version,
        };
        platform.SetString(ProgressKey, Utils.ToJson(progress, Data<GameProgress>.JsonSettings));
        platform.Save();
    }

    /// <summary>Moves the settings from the platform's store into a file.</summary>
    private void MigrateSettingsToApp120()
    {
        const string settingsKey = "Settings";
        if (platform.GetString(settingsKey, null) is not { } settings || Exists(AppFile)) return;

        fs.CreateFolder(Context.SettingsFolder);
        fs.Write(AppFile, Encoding.UTF8.GetBytes(settings));
        platform.DeleteKey(settingsKey);
        platform.Save();
    }

    /// <summary>Copies the old interface size into the settings if they lack one. The preference only sizes the loading screen.</summary>
    private void CarryCanvasScale()
    {
        // Also returns for NaN, which stands for a missing value.
        var scale = platform.GetFloat(OldScaleKey, float.NaN);
        if (scale is not (>= 0 and <= 1)) return;

        var settings = Exists(AppFile) ? Read(AppFile).As<JObject>() : [];
        if (!settings.TryAdd(ScaleKey, scale)) return;

        fs.CreateFolder(Context.SettingsFolder);
        fs.Write(AppFile, Encoding.UTF8.GetBytes(settings.ToString()));
    }

    /// <summary>Gives each block of the old file "Shared.json" a folder of its own.</summary>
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
                AddSharedBlock(Utils.ToFileName(key.Replace("_", ""), otherwise: "Block"), tree);
            }
            catch (ArgumentException error)
            {
                Report("block", key, error);
                KeepCopy(Context.UserRootPath, stored);
            }
        }

        fs.Delete(file);
    }

    /// <summary>Stores a block, with a number if its name is taken. Does nothing if an interrupted start has stored it already.</summary>
    private void AddSharedBlock(string name, TreeNode<SerializedBlock>? tree)
    {
        var folders = fs.Folders(UserBlocks);
        while (true)
        {
            var folder = folders.Find(other => Path.GetFileName(other).InvariantIgnore(name)) ?? Path.Combine(UserBlocks, name);
            var block = new BlockGroup { Block = tree };
            BaseBlockProvider.PrepareToSave(folder, block);
            if (HasContent(Path.Combine(folder, BlockFile), Encode(block))) return;
            if (IsFree(folder))
            {
                fs.CreateFolder(folder);
                Rewrite(folder, BlockFile, block);
                return;
            }

            // The same name with the next number.
            name = Utils.AlternativeName([name], name);
        }
    }

    /// <summary>Moves the old progress to a file, unless there is one: this step runs again whenever "prefs.json" was lost.</summary>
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
