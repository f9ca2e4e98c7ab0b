using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Editor.FormParts;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The form for a chapter: its name, its theme, and its levels in their order.</summary>
public sealed class EditChapter : Form<Chapter>, IView
{
    /// <summary>Set this before the value.</summary>
    public Campaign Campaign = null!;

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
        // The campaign as it would be if the chapter were saved now. If a level were listed twice, the campaign couldn't be read any more.
        var form = View<EditCampaignLevel>();
        form.Campaign = new Campaign
        {
            Chapters = [Value],
            Other = [.. Campaign.Other, .. value.Levels],
            ResourceManager = Campaign.ResourceManager,
        };
        if (await form.Ask("level", entry) is { } edited) replace(edited);
    }
}
