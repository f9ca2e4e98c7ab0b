namespace Rollendra.Game.Data;

/// <summary>The migration steps for a campaign's folder.</summary>
public sealed partial class Migrate
{
    /// <summary>How many files one start writes for a campaign, which is enough for thirty old levels. The next start continues.</summary>
    private const int MaxWorkAtStart = 2000;
    private const int CheckerWork = 10;

    /// <summary>How many files were written for the campaign that is being migrated. Drawing a checker texture counts as ten.</summary>
    private long work;

    private void RunCampaignSteps(string folder)
    {
        var isOld = VersionFromFile(Path.Combine(folder, CampaignFile)) < v120;
        if (isOld && Holds(folder, OldCampaignFile)) fs.Move(Path.Combine(folder, OldCampaignFile), Path.Combine(folder, CampaignFile));
        if (isOld && Holds(folder, CampaignFile)) MigrateCampaignTo120(folder);
        MigrateCampaignLevels(folder);
    }

    /// <summary>Moves the picture out of the campaign's record into a file of its own.</summary>
    private void MigrateCampaignTo120(string folder)
    {
        // Only an old record contains its picture. If there is none, the record has the present form and only lacks the version.
        var stored = Read(folder, CampaignFile);
        if (!stored.Has(nameof(Campaign_1_0_15.Thumbnail)))
        {
            Rewrite(folder, CampaignFile, stored.WithVersion(v120));
            return;
        }

        var old = ReadOld<Campaign_1_0_15>(folder, stored);
        AddThumbnail(folder, old.Thumbnail);
        var campaign = old.create();
        if (old.Thumbnail.Length > 0 || campaign.ThumbnailPath == null) campaign.ThumbnailPath = ThumbnailFile;
        campaign.Version = v120;
        Rewrite(folder, CampaignFile, campaign);
    }

    /// <summary>Converts the levels in the campaign's folder. One that fails is logged and skipped.</summary>
    private void MigrateCampaignLevels(string folder)
    {
        foreach (var levelFile in fs.Files(folder)) TryMigrate("misc level", levelFile, file => PrepareMigrateLevel(file, folder));

        // There is no limit for levels outside campaigns: they came one by one, and most are the player's own.
        var isLimited = !LevelStorage.IsMisc(Path.GetFileName(folder));
        work = 0;
        foreach (var levelFolder in fs.Folders(folder))
        {
            if (isLimited && work > maxWork) throw new InvalidDataException("It is too large to be converted at once.");
            TryMigrate("misc level", levelFolder, RunLevelSteps);
        }
    }

    /// <summary>
    /// Moves a level that is a single file into a folder of its own in the target, if its name is free there and allowed for a folder. A
    /// file whose name isn't valid Unicode stays where it is, because it can't be found under the path that is listed.
    /// </summary>
    private void PrepareMigrateLevel(string file, string target)
    {
        if (Path.GetFileName(file) is OldCampaignFile or CampaignFile || Path.GetExtension(file) != ".json") return;

        var name = Utils.ToFileName(Path.GetFileNameWithoutExtension(file), otherwise: "");
        var folder = Path.Combine(target, name);
        if (name == "" || !IsFree(folder) || !Exists(file))
        {
            Report("misc level", Path.GetFileName(file), new IOException($"The file stays as it is: it can't have the folder [{name}]."));
            return;
        }

        fs.CreateFolder(folder);
        fs.Move(file, Path.Combine(folder, OldLevelFile));
    }
}
