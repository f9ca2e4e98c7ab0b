using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Lets the author edit a campaign, and changes its folder accordingly.</summary>
public static class CampaignEditing
{
    /// <summary>Shows the form for a campaign, and saves what the author has changed.</summary>
    /// <param name="changed">Runs after the save, and again after a renaming.</param>
    public static async Task Run(LevelManager catalogue, Campaign campaign, Action changed)
    {
        var form = Widgets.View<EditCampaign>();
        var saved = await form.Ask("campaign", campaign, store: edited => Save(catalogue, campaign, edited));
        if (saved is null) return;

        changed();
        if (saved.Name != campaign.Name) Rename(catalogue, campaign, saved.Name!, changed);
    }

    /// <summary>Deletes the removed levels last, and only if nothing else has failed.</summary>
    private static void Save(LevelManager catalogue, Campaign campaign, Campaign edited)
    {
        var removed = campaign.AllLevels.Select(entry => entry.Level!).Except(edited.AllLevels.Select(entry => entry.Level!)).ToList();
        var copies = Write(campaign, edited);
        foreach (var copy in copies) catalogue.Made.Add($"{campaign.Path}/{copy.Name}");
        try
        {
            foreach (var level in removed) level.Storage!.Delete(level.RelativePath!);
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
        var original = new Campaign();
        CopySettings(from: campaign, to: original);
        var copies = new List<DirectoryInfo>();
        try
        {
            foreach (var entry in edited.AllLevels.Where(entry => !campaign.Holds(entry.Level!)))
            {
                entry.Name = Utils.AlternativeDirectoryName(campaign.Path!, Utils.ToFileName(entry.Name!, otherwise: "Level"));
                var copy = Directory.CreateDirectory(Path.Combine(campaign.Path!, entry.Name));
                copies.Add(copy);
                Utils.CopyDirectory(entry.Level!.Path!, copy.FullName);
            }

            CopySettings(from: edited, to: campaign);
            LevelStorage.Write(campaign);
            return copies;
        }
        catch
        {
            CopySettings(from: original, to: campaign);
            foreach (var copy in copies) copy.Delete(recursive: true);
            throw;
        }
    }

    /// <summary>Copies everything that the form for campaigns can change.</summary>
    private static void CopySettings(Campaign from, Campaign to)
    {
        to.ThemePath = from.ThemePath;
        to.ThumbnailPath = from.ThumbnailPath;
        to.Author = from.Author;
        to.Description = from.Description;
        to.Chapters = from.Chapters;
        to.Other = from.Other;
        to.Version = from.Version;
    }

    /// <summary>A level that is open in the editor moves with its campaign, and has to be opened again there.</summary>
    private static void Rename(LevelManager catalogue, Campaign campaign, string name, Action changed)
    {
        var builder = BuilderManager.Instance;
        var openLevel = campaign.AllLevels.Select(entry => entry.Level!).FirstOrDefault(level => level.Path == builder.Level?.Path);
        if (openLevel is null) RenameAndReopen();
        else builder.WarnSave(RenameAndReopen, stayed: () =>
            Toasts.Instance.Left.Show(GoogleIcons.info, "Not renamed", "The campaign keeps its name", duration: 3));

        void RenameAndReopen() => DialogUiManager.CheckError("Cannot rename campaign", () =>
        {
            catalogue.RenameCampaign(campaign, name);
            if (openLevel is not null) builder.Load(openLevel, builder.Section);
            changed();
        });
    }
}
