/*
 * Keeps three dependent lists in step: the campaign decides which levels are offered, and the
 * level decides which sections are. Every change goes through Choose, whether it comes from Setup,
 * from a list's event or from creating, editing or deleting something. Choose refills the lists
 * from top to bottom and stores the result in Campaign, Level and Section. Setup has to run before
 * the lists are used, because Choose reads the manager that it stores. The owner learns the
 * outcome through the events.
 */
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>Lets the user choose what to open in the editor: a level of a campaign, or one of the level's groups.</summary>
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
    /// <summary>
    /// True while Choose refills the lists. The properties lag behind the lists during that time,
    /// because each is assigned only after its list has been filled, so a nested call would work
    /// with a mix of old and new values.
    /// </summary>
    private bool isFilling;

    public event Action? OnCancel;

    /// <summary>
    /// Raised by the open button, which is only visible while a section is selected. A section
    /// implies a level, and a level implies a campaign, so none of the arguments is null.
    /// </summary>
    public event Action<Campaign, Level, string>? OnOpen;

    /// <summary>Raised when a campaign was deleted or edited. Some levels may no longer exist.</summary>
    public event Action? OnDeleted;

    public Campaign? Campaign { get; private set; }

    public Level? Level { get; private set; }

    public string? Section { get; private set; }

    public bool Cancelable
    {
        get => cancelButton.SceneObject.Active;
        set => cancelButton.SceneObject.Active = value;
    }

    /// <summary>Fills the lists, and selects the campaign, level and section that were last used, if they still exist.</summary>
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
        // Passes on the level and section of the previous campaign. If the new campaign has no
        // level with that path, Choose falls back to its first level.
        campaignSelect.As<Campaign>().Value.OnValueChanged += campaign => Choose(campaign, Level, Section);
        levelSelect.UseFormatter<LevelFormatter>();
        levelSelect.As<Level>().Filter = level => level.Name!;
        levelSelect.As<Level>().Value.OnValueChanged += level => Choose(Campaign, level, Section);
        sectionSelect.As<string>().Filter = section => section.ToUpperInvariant();
        sectionSelect.As<string>().Value.OnValueChanged += section => Choose(Campaign, Level, section);
    }

    private static Component MakeChoice(string caption, Select field, params Component[] buttons) =>
        Column(Caption(caption), Row([field.Sized(height: FieldHeight).Stretching(), .. buttons]).Aligned(Corner.TopLeft));

    private static OldButton MakeButton(string name, string icon) => EditorButton(icon).Named(name).WithTooltip(name);

    private static OldButton MakeAnswer(string text, ButtonLook look) => PushButton(null, text, look, Style.Caption).Sized(200, 64);

    /// <summary>Updates all three lists and selects the given entries. If an entry doesn't exist, selects the first one instead.</summary>
    private void Choose(Campaign? campaign, Level? level, string? section)
    {
        // Changing the lists raises events that call this method again.
        if (isFilling) return;
        isFilling = true;
        try
        {
            // Compare campaigns by name: "Misc", which contains the levels without a campaign, is a new object after each reload.
            var campaigns = manager.Campaings.Where(offered => offered.Writable);
            // A null campaign name matches no named campaign, so the first writable one is
            // selected.
            Campaign = FillAndChoose(campaignSelect, campaigns, offered => offered.Name == campaign?.Name);

            // OfType also drops entries whose Level is null.
            var levels = Campaign?.AllLevels.Select(entry => entry.Level).OfType<Level>().Where(offered => offered.Writable);
            // Levels are matched by path, so another object for the same level still counts as the
            // wanted one.
            Level = FillAndChoose(levelSelect, levels ?? [], offered => offered.Path == level?.Path);

            var sections = Level is null ? [] : SectionsOf(Level);
            // A section survives a change of level if the new level has one of the same name. The
            // root section is in every level, so it stays selected.
            Section = FillAndChoose(sectionSelect, sections, offered => offered == section);
        }
        finally
        {
            // Without this reset, an exception while filling would make Choose ignore all later
            // changes.
            isFilling = false;
        }

        // Hidden for "Misc" as well as when there is no campaign at all.
        editCampaignBUtton.SceneObject.Active = Campaign is { IsMisc: false };
        deleteCampaignButton.SceneObject.Active = Campaign is { IsMisc: false };
        openButton.SceneObject.Active = Section is not null;
    }

    /// <summary>Fills a list and selects the wanted entry. If there is none, selects the first entry.</summary>
    private static T? FillAndChoose<T>(Select field, IEnumerable<T> values, Predicate<T> isWanted) where T : class
    {
        var offered = values.ToList();
        // Null only if the list is empty, which also disables the field below.
        var chosen = offered.Find(isWanted) ?? offered.FirstOrDefault();
        field.List.Value = offered;
        field.Selected.Value = chosen;
        field.Interactable = chosen is not null;
        return chosen;
    }

    /// <summary>
    /// The root comes first, so every level has at least one section, and the root is the fallback.
    /// </summary>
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
        // Refill before raising the event, so that its handlers already see the updated selection.
        Choose(Campaign, Level, Section);
        OnDeleted?.Invoke();
    });

    private void AskToDeleteCampaign() => DeleteQuestion.Ask("the campaign along with levels", DeleteCampaign);

    private void DeleteCampaign()
    {
        manager.Delete(Campaign!);
        // Nulls select the first remaining campaign, its first level and the root section.
        Choose(null, null, null);
        OnDeleted?.Invoke();
    }
}
