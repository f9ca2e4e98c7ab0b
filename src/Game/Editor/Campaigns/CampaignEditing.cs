using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Lets the author edit a campaign, and makes its folder hold what he chose.</summary>
public static class CampaignEditing
{
    /// <param name="changed">Runs after the save, and again after a renaming.</param>
    public static async Task Run(LevelManager catalogue, Campaign campaign, Action changed)
    {
        if (await Widgets.View<EditCampaign>().Ask("campaign", campaign) is not { } edited) return;
        DialogUiManager.CheckError("Save Failed", () =>
        {
            Save(catalogue, campaign, edited);
            changed();
            if (edited.Name != campaign.Name) Rename(catalogue, campaign, edited.Name!, changed);
        });
    }

    /// <summary>Levels are deleted last, when nothing else has failed.</summary>
    private static void Save(LevelManager catalogue, Campaign campaign, Campaign edited)
    {
        var dropped = campaign.AllLevels.Select(entry => entry.Level!).Except(edited.AllLevels.Select(entry => entry.Level!)).ToList();
        try
        {
            foreach (var entry in edited.AllLevels.Where(entry => !entry.Level!.Path!.IsSubPathOf(campaign.Path!))) CopyIn(campaign, entry);
            TakeOver(campaign, edited);
            campaign.ResourceManager!.Write("campaign", campaign);
            foreach (var level in dropped) level.Storage!.Delete(level.RelativePath!);
        }
        finally
        {
            catalogue.Load();
        }
    }

    private static void CopyIn(Campaign campaign, CampaignLevel entry)
    {
        entry.Name = Utils.AlternativeDirectoryName(campaign.Path!, Utils.ToFileName(entry.Name!, otherwise: "Level"));
        var copy = Directory.CreateDirectory(Path.Combine(campaign.Path!, entry.Name));
        try
        {
            Utils.CopyDirectory(entry.Level!.Path!, copy.FullName);
        }
        catch
        {
            copy.Delete(recursive: true);
            throw;
        }
    }

    private static void TakeOver(Campaign campaign, Campaign edited)
    {
        campaign.ThemePath = edited.ThemePath;
        campaign.ThumbnailPath = edited.ThumbnailPath;
        campaign.Author = edited.Author;
        campaign.Description = edited.Description;
        campaign.Chapters = edited.Chapters;
        campaign.Other = edited.Other;
        campaign.Version = Application.Version;
    }

    /// <summary>A level that is open in the editor moves with its campaign, and has to be opened again there.</summary>
    private static void Rename(LevelManager catalogue, Campaign campaign, string name, Action changed)
    {
        var builder = BuilderManager.Instance;
        var open = campaign.AllLevels.Select(entry => entry.Level!).FirstOrDefault(level => level.Path == builder.Level?.Path);
        if (open is null) Move();
        else builder.WarnSave(() => DialogUiManager.CheckError("Save Failed", Move));

        void Move()
        {
            catalogue.RenameCampaign(campaign, name);
            if (open is not null) builder.Load(open, builder.Section);
            changed();
        }
    }
}
