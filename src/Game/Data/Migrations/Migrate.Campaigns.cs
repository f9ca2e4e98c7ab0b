namespace Rollendra.Game.Data;

/// <summary>The migration steps for a campaign's folder.</summary>
public sealed partial class Migrate
{
    /// <summary>Maximum number of files written per campaign and start, enough for thirty old levels. The next start continues.</summary>
    private const int MaxWorkAtStart = 2000;

    /// <summary>Drawing a checker texture counts as writing this number of files.</summary>
    private const int CheckerWork = 10;

    /// <summary>Number of files written so far for the levels of the current campaign. Backups and scripts don't count.</summary>
    private long workDone;

    private void RunCampaignSteps(string folder)
    {
        var isOld = VersionFromFile(Path.Combine(folder, CampaignFile)) < v120;
        if (isOld && Holds(folder, OldCampaignFile)) fs.Move(Path.Combine(folder, OldCampaignFile), Path.Combine(folder, CampaignFile));
        if (isOld && Holds(folder, CampaignFile)) MigrateCampaignTo120(folder);
        MigrateCampaignLevels(folder);
    }

    /// <summary>Moves the campaign's thumbnail from "campaign.json" to a separate file.</summary>
    private void MigrateCampaignTo120(string folder)
    {
        // Only files in the old format contain a thumbnail. Any other file is already in the new format and just lacks the version.
        var stored = Read(folder, CampaignFile);
        if (!stored.HasAnyKey(nameof(Campaign_1_0_15.Thumbnail)))
        {
            Rewrite(folder, CampaignFile, stored.WithVersion(v120));
            return;
        }

        var old = ReadOld<Campaign_1_0_15>(folder, stored);
        AddThumbnail(folder, old.Thumbnail);
        Campaign campaign = old.create();

        // AddThumbnail has made sure that this file exists. But if there was no picture, keep the path that the campaign already has.
        if (old.Thumbnail.Length > 0 || campaign.ThumbnailPath == null) campaign.ThumbnailPath = ThumbnailFile;
        campaign.Version = v120;
        Rewrite(folder, CampaignFile, campaign);
    }

    /// <summary>Migrates the levels in a campaign's folder. Logs errors and continues with the next level.</summary>
    private void MigrateCampaignLevels(string folder)
    {
        foreach (var levelFile in fs.Files(folder)) TryMigrate("misc level", levelFile, file => PrepareMigrateLevel(file, folder));

        // A downloaded campaign can contain any number of levels. Those in "Misc" were created or downloaded one by one.
        var isLimited = !LevelStorage.IsMisc(Path.GetFileName(folder));
        workDone = 0;
        foreach (var levelFolder in fs.Folders(folder))
        {
            if (isLimited && workDone > maxWork) throw new InvalidDataException("It is too large to be converted at once.");
            TryMigrate("misc level", levelFolder, RunLevelSteps);
        }
    }

    /// <summary>
    /// Moves a level that consists of a single file into a new folder in the target folder, because all later steps expect a folder. If
    /// that isn't possible, logs an error and leaves the file where it is.
    /// </summary>
    private void PrepareMigrateLevel(string file, string target)
    {
        if (Path.GetFileName(file) is OldCampaignFile or CampaignFile || Path.GetExtension(file) != ".json") return;

        var name = Utils.ToFileName(Path.GetFileNameWithoutExtension(file), otherwise: "");
        var folder = Path.Combine(target, name);

        // Exists() returns false for files whose names aren't valid Unicode. They can't be moved.
        if (name == "" || !IsFree(folder) || !Exists(file))
        {
            Report("misc level", Path.GetFileName(file), new IOException($"The file stays as it is: it can't have the folder [{name}]."));
            return;
        }

        fs.CreateFolder(folder);
        fs.Move(file, Path.Combine(folder, OldLevelFile));
    }
}
