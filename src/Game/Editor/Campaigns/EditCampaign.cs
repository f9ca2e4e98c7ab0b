using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Editor.FormParts;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>
/// The form for a campaign: its settings, its chapters, and a list "Other Levels" with the levels that are in no chapter. A level that is
/// added to a chapter leaves that list, and returns to it when it's removed from the chapter. Deleting a level from the list removes it
/// from the campaign.
/// </summary>
public sealed class EditCampaign : Form<Campaign>, IView
{
    private Campaign value = null!;
    private InputBox nameField = null!;
    private InputBox authorField = null!;
    private InputBox descriptionField = null!;
    private TexturePicker textureField = null!;
    private ResourcePicker themePath = null!;
    private ListEditor<Chapter> chapterEditor = null!;
    private ListEditor<CampaignLevel> otherLevelEditor = null!;

    public override Campaign Value
    {
        get => new()
        {
            Name = nameField.Value,
            Author = authorField.TextOrNone(),
            Description = descriptionField.TextOrNone(),
            ThumbnailPath = textureField.Value,
            ThemePath = themePath.Value,
            Chapters = [.. chapterEditor.List.Value],
            Other = [.. LevelsWithoutChapter.Where(entry => entry.Level is not null)],
            Version = Application.Version,
            ResourceManager = value.ResourceManager,
        };
        set => Setup(value);
    }

    protected override int Width => WideForm;

    private IEnumerable<CampaignLevel> LevelsWithoutChapter
    {
        get => otherLevelEditor.List.Value;
        set => otherLevelEditor.List.Value = value;
    }

    private IEnumerable<Campaign> OtherCampaigns => Context.Instance.LevelManager.Campaings.Where(other => other.Name != value.Name);

    void IView.Build()
    {
        chapterEditor = View<ListEditor>().Named("Chapters").As<Chapter>();
        otherLevelEditor = View<ListEditor>().Named("Other Levels").As<CampaignLevel>();
        this.AsWideForm(
            FormColumn(
                FormLine("NAME", nameField = FileNameBox()),
                FormLine("AUTHOR", authorField = View<InputBox>()),
                FormLine("DESCRIPTION", descriptionField = View<InputBox>()),
                FormLine("THEME", themePath = ResourcePicker.ForSounds().Stretching()),
                FormLine("THUMBNAIL", textureField = View<TexturePicker>()),
                FormButton(GoogleIcons.folder, "SHOW FOLDER").WhenClicked(() => Utils.OpenInExplorer(value.Path!))),
            FormColumn(
                FormSection("CHAPTERS", chapterEditor.Backing),
                FormSection("OTHER LEVELS", otherLevelEditor.Backing)));

        chapterEditor.OnCreateEvent += append => append(NewChapter());
        chapterEditor.OnEditEvent += (chapter, replace) => EditChapter(chapter, replace).Forget();
        chapterEditor.MayDelete = ConfirmDeletion;
        chapterEditor.OnDeletedEvent += KeepLevelsOf;
        otherLevelEditor.OnCreateEvent += append => AddLevel(append).Forget();
        otherLevelEditor.OnEditEvent += (entry, replace) => EditOther(entry, replace).Forget();
        otherLevelEditor.MayDelete = ConfirmDeletion;
    }

    /// <summary>Copies an entry. A level that leaves its chapter loses the times that were set for it in this campaign.</summary>
    private static CampaignLevel WithoutTimes(CampaignLevel entry) =>
        new() { Name = entry.Name, Level = entry.Level, ThemePath = entry.ThemePath };

    private void Setup(Campaign campaign)
    {
        value = campaign;
        nameField.Value = campaign.Name ?? "";
        nameField.AddValidator<IsUniqueName>().usedNames = OtherCampaigns.Select(other => other.Name!);
        authorField.Value = campaign.Author ?? "";
        descriptionField.Value = campaign.Description ?? "";
        textureField.FileScope = campaign.Path;
        textureField.Value = campaign.ThumbnailPath;
        themePath.ResourceManager = campaign.ResourceManager!;
        themePath.Value = campaign.ThemePath;
        chapterEditor.List.Value = campaign.Chapters;
        LevelsWithoutChapter = campaign.Other;
    }

    private Chapter NewChapter() => new() { Name = Utils.AlternativeName(Value.Chapters.Select(other => other.Name!), "Chapter") };

    /// <summary>Asks for confirmation if times would be lost: the chapter's levels and all levels without a chapter lose theirs.</summary>
    private async Task<bool> ConfirmDeletion(Chapter chapter)
    {
        var hasTimes = chapter.Levels.Concat(LevelsWithoutChapter).Any(entry => entry.LevelTimes is not null);
        return !hasTimes || await DialogUiManager.Instance.Delete(
            "Delete chapter",
            $"The levels of \"{chapter.Name}\" move to OTHER LEVELS, and every level there loses the times set for it in this campaign");
    }

    /// <summary>Asks for confirmation, unless the level was added since the form was opened: its files haven't been copied yet.</summary>
    private async Task<bool> ConfirmDeletion(CampaignLevel entry)
    {
        var isJustAdded = !value.Holds(entry.Level!);
        return isJustAdded || await DialogUiManager.Instance.Delete(
            "Delete level", $"Saving the campaign permanently deletes the level \"{entry.Name}\" with all its files");
    }

    private void KeepLevelsOf(IEnumerable<Chapter> deleted) =>
        LevelsWithoutChapter = [.. LevelsWithoutChapter.Concat(deleted.SelectMany(chapter => chapter.Levels)).Select(WithoutTimes)];

    /// <summary>Shows the form for a chapter. Then updates the list of levels that are in no chapter.</summary>
    private async Task EditChapter(Chapter chapter, Action<Chapter> replace)
    {
        var form = View<EditChapter>();
        form.Campaign = Value;
        var edited = await form.Ask("chapter", chapter);
        if (edited is null || !IsAlive) return;

        // "Other Levels" loses the levels that were added to the chapter, and gets those that were removed from it.
        var inChapter = edited.Levels.Select(entry => entry.Level).ToHashSet();
        var candidates = LevelsWithoutChapter.Concat(chapter.Levels.Select(WithoutTimes));
        LevelsWithoutChapter = [.. candidates.Where(entry => !inChapter.Contains(entry.Level))];
        replace(edited);
    }

    private async Task EditOther(CampaignLevel entry, Action<CampaignLevel> replace)
    {
        // Pass an empty campaign, so that the form offers no other levels: all of them already have entries of their own.
        var form = View<EditCampaignLevel>();
        form.Campaign = new Campaign { ResourceManager = value.ResourceManager };
        if (await form.Ask("level", entry) is { } edited) replace(edited);
    }

    /// <summary>Lets the user choose a level of another campaign to add to this one. It's copied when the campaign is saved.</summary>
    private async Task AddLevel(Action<CampaignLevel> append)
    {
        var takenNames = Value.AllLevels.Select(entry => entry.Name).ToHashSet(StringComparer.OrdinalIgnoreCase);
        var otherLevels = OtherCampaigns
            .SelectMany(campaign => campaign.AllLevels.Select(entry => (entry.Level, Campaign: campaign)))
            .Where(candidate => candidate.Level is { Writable: true }).ToList();
        var textsByLevel = otherLevels.Where(candidate => !takenNames.Contains(candidate.Level!.Name)).ToDictionary(
            candidate => candidate.Level!, candidate => $"{candidate.Campaign.Name} / {candidate.Level!.Name}".ToUpperInvariant());

        var picker = View<Select>();
        if (textsByLevel.Count > 0) picker.EmptyText = "-- SELECT LEVEL --";
        else if (otherLevels.Count > 0) picker.EmptyText = "THE NAMES OF ALL OTHER LEVELS ARE TAKEN";
        else picker.EmptyText = "NO OTHER CAMPAIGN HAS A LEVEL TO ADD";
        picker.Interactable = textsByLevel.Count > 0;

        // Filter returns the text by which a level is shown and searched.
        picker.As<Level>().Filter = level => textsByLevel[level];
        picker.As<Level>().List.Value = textsByLevel.Keys;

        var body = Area().AsForm(picker).Transform;
        var saved = await DialogUiManager.Instance.BuilderBodyAsync(GoogleIcons.add, "add level", body, "save", "cancel");
        if (saved && picker.Selected.Value is Level chosen) append(new CampaignLevel { Name = chosen.Name, Level = chosen });
    }
}
