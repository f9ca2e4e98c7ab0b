using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Editor.FormParts;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>
/// The form for a campaign. Chapters take their levels from the list of other levels, and return them to it. To remove a level from the
/// campaign, the author deletes it from that list.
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
            Other = [.. Other.Where(entry => entry.Level is not null)],
            Version = Application.Version,
            ResourceManager = value.ResourceManager,
        };
        set => Setup(value);
    }

    protected override int Width => WideForm;

    private IEnumerable<CampaignLevel> Other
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

    private static CampaignLevel WithoutTimes(CampaignLevel entry) =>
        new() { Name = entry.Name, Level = entry.Level, ThemePath = entry.ThemePath };

    /// <summary>Fills the form with a campaign's values.</summary>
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
        Other = campaign.Other;
    }

    private Chapter NewChapter() => new() { Name = Utils.AlternativeName(Value.Chapters.Select(other => other.Name!), "Chapter") };

    /// <summary>Asks the author whether to delete the chapter, but only if times would be lost.</summary>
    private async Task<bool> ConfirmDeletion(Chapter chapter)
    {
        var hasTimes = chapter.Levels.Concat(Other).Any(entry => entry.LevelTimes is not null);
        return !hasTimes || await DialogUiManager.Instance.Delete(
            "Delete chapter",
            $"The levels of \"{chapter.Name}\" move to OTHER LEVELS, and every level there loses the times set for it in this campaign");
    }

    /// <summary>Doesn't ask about a level that was only just added: it hasn't been copied yet, so no files would be deleted.</summary>
    private async Task<bool> ConfirmDeletion(CampaignLevel entry)
    {
        var isJustAdded = !value.Holds(entry.Level!);
        return isJustAdded || await DialogUiManager.Instance.Delete(
            "Delete level", $"Saving the campaign permanently deletes the level \"{entry.Name}\" with all its files");
    }

    private void KeepLevelsOf(IEnumerable<Chapter> deleted) =>
        Other = [.. Other.Concat(deleted.SelectMany(chapter => chapter.Levels)).Select(WithoutTimes)];

    /// <summary>Shows the form for a chapter, which can exchange levels with the list of other levels.</summary>
    private async Task EditChapter(Chapter chapter, Action<Chapter> replace)
    {
        var form = View<EditChapter>();
        form.Campaign = Value;
        var edited = await form.Ask("chapter", chapter);
        if (edited is null || !IsAlive) return;

        // The other levels now lack those that were added to the chapter, and hold those that were removed from it.
        var inChapter = edited.Levels.Select(entry => entry.Level).ToHashSet();
        var candidates = Other.Concat(chapter.Levels.Select(WithoutTimes));
        Other = [.. candidates.Where(entry => !inChapter.Contains(entry.Level))];
        replace(edited);
    }

    private async Task EditOther(CampaignLevel entry, Action<CampaignLevel> replace)
    {
        // The form gets no levels to choose from, because all the campaign's other levels already have entries of their own.
        var form = View<EditCampaignLevel>();
        form.Campaign = new Campaign { ResourceManager = value.ResourceManager };
        if (await form.Ask("level", entry) is { } edited) replace(edited);
    }

    /// <summary>Lets the author choose a level of another campaign, and adds an entry for it.</summary>
    private async Task AddLevel(Action<CampaignLevel> append)
    {
        var takenNames = Value.AllLevels.Select(entry => entry.Name).ToHashSet(StringComparer.OrdinalIgnoreCase);
        var others = OtherCampaigns
            .SelectMany(campaign => campaign.AllLevels.Select(entry => (entry.Level, Campaign: campaign)))
            .Where(other => other.Level is { Writable: true }).ToList();
        var offeredTexts = others.Where(other => !takenNames.Contains(other.Level!.Name))
            .ToDictionary(offer => offer.Level!, offer => $"{offer.Campaign.Name} / {offer.Level!.Name}".ToUpperInvariant());

        var picker = View<Select>();
        picker.EmptyText = (others.Count, offeredTexts.Count) switch
        {
            (0, _) => "NO OTHER CAMPAIGN HAS A LEVEL TO ADD",
            (_, 0) => "THE NAMES OF ALL OTHER LEVELS ARE TAKEN",
            _ => "-- SELECT LEVEL --",
        };
        picker.Interactable = offeredTexts.Count > 0;
        picker.As<Level>().Filter = level => offeredTexts[level];
        picker.As<Level>().List.Value = offeredTexts.Keys;

        var body = Area().AsForm(picker).Transform;
        var saved = await DialogUiManager.Instance.BuilderBodyAsync(GoogleIcons.add, "add level", body, "save", "cancel");
        if (saved && picker.Selected.Value is Level chosen) append(new CampaignLevel { Name = chosen.Name, Level = chosen });
    }
}
