using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Editor.FormParts;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The form for a chapter: its name, its music, and its levels in order.</summary>
public sealed class EditChapter : Form<Chapter>, IView
{
    /// <summary>The campaign that the chapter belongs to. Set this before <see cref="Value"/>.</summary>
    public Campaign Campaign = null!;

    /// <summary>The chapter as it was when the form was opened. <see cref="Value"/> returns it with the user's changes.</summary>
    private Chapter value = null!;
    private InputBox nameField = null!;
    private ResourcePicker theme = null!;
    private ListEditor<CampaignLevel> chapterEditor = null!;

    public override Chapter Value
    {
        get => new()
        {
            Name = nameField.Value,
            Levels = [.. chapterEditor.List.Value.Where(entry => entry.Level is not null)],
            ThemePath = theme.Value,
        };
        set
        {
            this.value = value;
            nameField.Value = value.Name ?? "";
            chapterEditor.List.Value = value.Levels;
            theme.ResourceManager = Campaign.ResourceManager!;
            theme.Value = value.ThemePath;
        }
    }

    void IView.Build()
    {
        chapterEditor = View<ListEditor>().Named("Chapter Levels").As<CampaignLevel>();
        chapterEditor.Backing.Format = entry => TextOf((CampaignLevel)entry!).ToUpperInvariant();
        this.AsForm(
            FormLine("NAME", nameField = View<InputBox>().Accepting(name => !string.IsNullOrWhiteSpace(name), "Needs a name")),
            FormLine("THEME", theme = ResourcePicker.ForSounds().Stretching()),
            FormSection("LEVELS", chapterEditor.Backing));
        chapterEditor.OnCreateEvent += append => append(new CampaignLevel { Name = "New Level", LevelTimes = LevelTimes.Default });
        chapterEditor.OnEditEvent += (entry, replace) => EditEntry(entry, replace).Forget();
    }

    private static string TextOf(CampaignLevel entry) => entry.Level is null ? $"{entry.Name} (edit to choose a level)" : entry.Name!;

    private async Task EditEntry(CampaignLevel entry, Action<CampaignLevel> replace)
    {
        var form = View<EditCampaignLevel>();
        var editedChapter = Value;

        // The form offers the races in Other, except those that are still in the edited chapter: a campaign that lists a level twice can't
        // be loaded. The chapter's old levels are included in Other, so that removed ones can be chosen again.
        form.Campaign = new Campaign
        {
            Chapters = [editedChapter],
            Other = [.. Campaign.Other, .. value.Levels],
            ResourceManager = Campaign.ResourceManager,
        };
        if (await form.Ask("level", entry) is { } edited) replace(edited);
    }
}
