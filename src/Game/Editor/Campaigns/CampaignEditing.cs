using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Lets the author edit a campaign, and changes its folder accordingly.</summary>
public static class CampaignEditing
{
    /// <param name="changed">Runs after the save, and again after a renaming.</param>
    public static async Task Run(LevelManager catalogue, Campaign campaign, Action changed)
    {
        var form = Widgets.View<EditCampaign>();
        if (await form.Ask("campaign", campaign, store: edited => Save(catalogue, campaign, edited)) is not { } saved) return;
        changed();
        if (saved.Name != campaign.Name) Rename(catalogue, campaign, saved.Name!, changed);
    }

    /// <summary>Deletes the removed levels last, and only if nothing else has failed.</summary>
    private static void Save(LevelManager catalogue, Campaign campaign, Campaign edited)
    {
        var dropped = campaign.AllLevels.Select(entry => entry.Level!).Except(edited.AllLevels.Select(entry => entry.Level!)).ToList();
        foreach (var copy in Write(campaign, edited)) catalogue.Made.Add($"{campaign.Path}/{copy.Name}");
        try
        {
            foreach (var level in dropped) level.Storage!.Delete(level.RelativePath!);
        }
        finally
        {
            catalogue.Load();
        }
    }

    /// <summary>If anything fails, all changes are undone, because the author may then try again or cancel.</summary>
    /// <returns>The folders of the levels that were copied from elsewhere.</returns>
    private static List<DirectoryInfo> Write(Campaign campaign, Campaign edited)
    {
        var before = new Campaign();
        TakeOver(before, campaign);
        var copies = new List<DirectoryInfo>();
        try
        {
            foreach (var entry in edited.AllLevels.Where(entry => !campaign.Holds(entry.Level!)))
            {
                entry.Name = Utils.AlternativeDirectoryName(campaign.Path!, Utils.ToFileName(entry.Name!, otherwise: "Level"));
                copies.Add(Directory.CreateDirectory(Path.Combine(campaign.Path!, entry.Name)));
                Utils.CopyDirectory(entry.Level!.Path!, copies[^1].FullName);
            }

            TakeOver(campaign, edited);
            LevelStorage.Write(campaign);
            return copies;
        }
        catch
        {
            TakeOver(campaign, before);
            foreach (var copy in copies) copy.Delete(recursive: true);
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
        campaign.Version = edited.Version;
    }

    /// <summary>A level that is open in the editor moves with its campaign, and has to be opened again there.</summary>
    private static void Rename(LevelManager catalogue, Campaign campaign, string name, Action changed)
    {
        var builder = BuilderManager.Instance;
        var open = campaign.AllLevels.Select(entry => entry.Level!).FirstOrDefault(level => level.Path == builder.Level?.Path);
        if (open is null) Move();
        else builder.WarnSave(Move, stayed: () =>
            Toasts.Instance.Left.Show(GoogleIcons.info, "Not renamed", "The campaign keeps its name", duration: 3));

        void Move() => DialogUiManager.CheckError("Cannot rename campaign", () =>
        {
            catalogue.RenameCampaign(campaign, name);
            if (open is not null) builder.Load(open, builder.Section);
            changed();
        });
    }
}
