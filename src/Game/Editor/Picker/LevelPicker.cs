using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>Lets the author choose a campaign, a level of it, and whether to open the level itself or one of its groups.</summary>
public sealed class LevelPicker : Component, IView
{
    private const float FieldHeight = 52;

    private Select campaignSelect = null!;
    private Select levelSelect = null!;
    private Select sectionSelect = null!;
    private OldButton editCampaignBUtton = null!;
    private OldButton deleteCampaignButton = null!;
    private OldButton openButton = null!;
    private OldButton cancelButton = null!;
    private LevelManager manager = null!;
    private bool isFilling;

    public event Action? OnCancel;

    public event Action<Campaign, Level, string>? OnOpen;

    /// <summary>A campaign was deleted or edited, so levels may be gone.</summary>
    public event Action? OnDeleted;

    public Campaign? Campaign { get; private set; }

    public Level? Level { get; private set; }

    public string? Section { get; private set; }

    public bool Cancelable
    {
        get => cancelButton.SceneObject.Active;
        set => cancelButton.SceneObject.Active = value;
    }

    /// <summary>Begins with the campaign, level and section of the session, as far as they are offered.</summary>
    public void Setup(LevelManager manager)
    {
        this.manager = manager;
        var session = LevelSession.Settings;
        Choose(session.Campaign, session.Level, session.Section);
    }

    void IView.Build()
    {
        this.AsColumn(Space.Small,
            MakeChoice("CAMPAIGN", campaignSelect = View<Select>(),
                editCampaignBUtton = MakeButton("Edit Campaign", GoogleIcons.edit).WhenClicked(EditCampaign),
                deleteCampaignButton = MakeButton("Delete Campaign", GoogleIcons.delete).WhenClicked(AskToDeleteCampaign),
                MakeButton("Add Campaign", GoogleIcons.add).WhenClickedOnce(() => Toasts.LogError("Cannot add campaign", AddCampaign))),
            MakeChoice("LEVEL", levelSelect = View<Select>(),
                MakeButton("Add Level", GoogleIcons.add).WhenClickedOnce(() => Toasts.LogError("Cannot add level", AddLevel))),
            MakeChoice("SECTION", sectionSelect = View<Select>()),
            Row(gap: Space.Small,
                openButton = MakeAnswer("OPEN", ButtonLook.EditorYes)
                    .WhenClicked(() => OnOpen?.Invoke(Campaign!, Level!, Section!)).PreSelected(),
                cancelButton = MakeAnswer("CANCEL", ButtonLook.EditorNo).WhenClicked(() => OnCancel?.Invoke()))
                .Aligned(Corner.Center).Sized(height: 96));

        campaignSelect.UseFormatter<CampaignFormatter>();
        campaignSelect.As<Campaign>().Filter = campaign => campaign.Name!;
        campaignSelect.As<Campaign>().Value.OnValueChanged += campaign => Choose(campaign, Level, Section);
        levelSelect.UseFormatter<LevelFormatter>();
        levelSelect.As<Level>().Filter = level => level.Name!;
        levelSelect.As<Level>().Value.OnValueChanged += level => Choose(Campaign, level, Section);
        sectionSelect.As<string>().Filter = section => section.ToUpperInvariant();
        sectionSelect.As<string>().Value.OnValueChanged += section => Choose(Campaign, Level, section);
    }

    private static Component MakeChoice(string caption, Select field, params Component[] buttons) =>
        Column(Caption(caption), Row([field.Sized(height: FieldHeight).Stretching(), .. buttons]).Aligned(Corner.TopLeft));

    private static OldButton MakeButton(string name, string icon) => WorkButton(icon).Named(name).WithTooltip(name);

    private static OldButton MakeAnswer(string text, ButtonLook look) => PushButton(null, text, look, Style.Caption).Sized(200, 64);

    /// <summary>Fills the three lists again. If a choice isn't offered, the first entry is chosen instead.</summary>
    private void Choose(Campaign? campaign, Level? level, string? section)
    {
        // Filling the fields below raises their events too, which would lead here again.
        if (isFilling) return;
        isFilling = true;
        try
        {
            // Compared by name, because the catalogue makes a new record for the levels without a campaign whenever it loads.
            var campaigns = manager.Campaings.Where(offered => offered.Writable);
            Campaign = FillAndChoose(campaignSelect, campaigns, offered => offered.Name == campaign?.Name);

            var levels = Campaign?.AllLevels.Select(entry => entry.Level).OfType<Level>().Where(offered => offered.Writable);
            Level = FillAndChoose(levelSelect, levels ?? [], offered => offered.Path == level?.Path);

            var sections = Level is null ? [] : SectionsOf(Level);
            Section = FillAndChoose(sectionSelect, sections, offered => offered == section);
        }
        finally
        {
            isFilling = false;
        }

        editCampaignBUtton.SceneObject.Active = Campaign is { IsMisc: false };
        deleteCampaignButton.SceneObject.Active = Campaign is { IsMisc: false };
        openButton.SceneObject.Active = Section is not null;
    }

    /// <summary>Offers the values in the field, and chooses the wanted one or, if it isn't there, the first.</summary>
    private static T? FillAndChoose<T>(Select field, IEnumerable<T> values, Predicate<T> isWanted) where T : class
    {
        var offered = values.ToList();
        var chosen = offered.Find(isWanted) ?? offered.FirstOrDefault();
        field.List.Value = offered;
        field.Selected.Value = chosen;
        field.Interactable = chosen is not null;
        return chosen;
    }

    private static IEnumerable<string> SectionsOf(Level level) =>
        LevelBlockSource.GroupsOf(level).Prepend(LevelBlockSource.RootId);

    private void AddCampaign() => Choose(manager.CreateCampaign(), null, null);

    private void AddLevel()
    {
        var (campaign, level) = manager.CreateLevel(Campaign!);
        Choose(campaign, level, null);
    }

    private Task EditCampaign() => CampaignEditing.Run(manager, Campaign!, changed: () =>
    {
        Choose(Campaign, Level, Section);
        OnDeleted?.Invoke();
    });

    private void AskToDeleteCampaign() => DeleteQuestion.Ask("the campaign along with levels", DeleteCampaign);

    private void DeleteCampaign()
    {
        manager.Delete(Campaign!);
        Choose(null, null, null);
        OnDeleted?.Invoke();
    }
}
