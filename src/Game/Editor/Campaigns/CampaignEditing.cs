using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Opens the form for a campaign and applies the changes to the campaign's files.</summary>
public static class CampaignEditing
{
    /// <summary>Shows the form for a campaign and saves the changes.</summary>
    /// <param name="changed">Called after saving, and once more if the campaign was renamed.</param>
    public static async Task Run(LevelManager levelManager, Campaign campaign, Action changed)
    {
        var form = Widgets.View<EditCampaign>();
        var saved = await form.Ask("campaign", campaign, store: edited => Save(levelManager, campaign, edited));
        if (saved is null) return;

        changed();
        if (saved.Name != campaign.Name) Rename(levelManager, campaign, saved.Name!, changed);
    }

    /// <summary>Saves the edited campaign. Deletes the files of removed levels last, and only if everything else succeeded.</summary>
    private static void Save(LevelManager levelManager, Campaign campaign, Campaign edited)
    {
        var removed = campaign.AllLevels.Select(entry => entry.Level!).Except(edited.AllLevels.Select(entry => entry.Level!)).ToList();
        var copiedLevels = CopyNewLevelsAndWrite(campaign, edited);

        // Registers the copies as new levels. Otherwise they would inherit the player's progress in earlier levels of the same name.
        foreach (var folder in copiedLevels) levelManager.CreatedLevelFolders.Add($"{campaign.Path}/{folder.Name}");
        try
        {
            foreach (var level in removed) level.Storage!.Delete(level.RelativePath!);
        }
        finally
        {
            levelManager.Load();
        }
    }

    /// <summary>Copies levels that were added from other campaigns, and writes the campaign's file. Undoes everything on errors.</summary>
    /// <returns>The folders of the copied levels.</returns>
    private static List<DirectoryInfo> CopyNewLevelsAndWrite(Campaign campaign, Campaign edited)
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

    /// <summary>Copies all values of the form except for the name, which <see cref="Rename"/> changes together with the folder.</summary>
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

    /// <summary>Renames a campaign and its folder. If one of its levels is open in the editor, reopens it from the new folder.</summary>
    private static void Rename(LevelManager levelManager, Campaign campaign, string name, Action changed)
    {
        var builder = BuilderManager.Instance;
        var openLevel = campaign.AllLevels.Select(entry => entry.Level!).FirstOrDefault(level => level.Path == builder.Level?.Path);

        // Reopening the level would lose unsaved changes, so WarnSave asks about them first. The user can cancel the renaming there.
        if (openLevel is null) RenameAndReopen();
        else builder.WarnSave(RenameAndReopen, stayed: () =>
            Toasts.Instance.Left.Show(GoogleIcons.info, "Not renamed", "The campaign keeps its name", duration: 3));

        // CheckError runs the action and shows a dialog if it throws.
        void RenameAndReopen() => DialogUiManager.CheckError("Cannot rename campaign", () =>
        {
            levelManager.RenameCampaign(campaign, name);
            if (openLevel is not null) builder.Load(openLevel, builder.Section);
            changed();
        });
    }
}
