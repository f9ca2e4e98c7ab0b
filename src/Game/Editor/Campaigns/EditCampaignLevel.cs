using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Editor.FormParts;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The form for a level's entry in a campaign: the level, its music, its time limit and its medal times.</summary>
public sealed class EditCampaignLevel : Form<CampaignLevel>, IView
{
    /// <summary>The form offers the levels of this campaign that are races and in no chapter. Set this before the value.</summary>
    public Campaign Campaign = null!;

    private CampaignLevel value = null!;
    private Select levelPicker = null!;
    private ResourcePicker theme = null!;
    private EditLevelTimes times = null!;

    public override CampaignLevel Value
    {
        get
        {
            var level = (Level?)levelPicker.Selected.Value;
            return new CampaignLevel { Name = level?.Name ?? value.Name, Level = level, ThemePath = theme.Value, LevelTimes = times.Value };
        }
        set
        {
            this.value = value;
            var candidates = FreeRaces().Append(value.Level).OfType<Level>().Distinct().ToList();
            levelPicker.List.Value = candidates;
            levelPicker.Selected.Value = value.Level ?? candidates.FirstOrDefault();
            levelPicker.Interactable = candidates.Count > 0;
            theme.ResourceManager = Campaign.ResourceManager!;
            theme.Value = value.ThemePath;
            times.Value = value.LevelTimes;
        }
    }

    void IView.Build()
    {
        this.AsForm(
            FormLine("LEVEL", levelPicker = View<Select>()),
            FormLine("THEME", theme = ResourcePicker.ForSounds().Stretching()),
            times = View<EditLevelTimes>());
        levelPicker.EmptyText = "NO RACE AMONG THE OTHER LEVELS";
        levelPicker.As<Level>().Filter = level => level.Name!.ToUpperInvariant();
    }

    private IEnumerable<Level?> FreeRaces() => Campaign.Other.Select(entry => entry.Level)
        .Except(Campaign.Chapters.SelectMany(chapter => chapter.Levels).Select(entry => entry.Level))
        .Where(level => level?.LevelType == LevelType.Race);
}
