using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>A campaign's levels outside its chapters; secret ones only once they were found.</summary>
public sealed class Practice : LevelPreview, IView
{
    public const string PageName = "Practice";

    public Campaign campaign = null!;

    private Label noLevelText = null!;

    public event Action<Level>? OnLevelSelected;

    protected override object Subject => campaign;

    public static bool IsUnlocked(CampaignProgressManager progress, CampaignLevel entry) =>
        !entry.Level!.Locked || progress.GetUnlocked(entry.Name!);

    void IView.Build()
    {
        BuildAround(CardShelf.Grid());
        this.Named(PageName).Holds(noLevelText = Text("NO LEVELS", Style.Title, Style.Text2, TextAlign.Center).Fill());
    }

    protected override void MakeCards()
    {
        var progress = Store.For(campaign);
        var entries = progress.Campaign.PracticeLevels;
        foreach (var entry in entries.Where(entry => IsUnlocked(progress, entry) || !entry.Level!.LockedHidden))
        {
            var card = CardOf(progress.Campaign, entry.Level!, "level", level => OnLevelSelected?.Invoke(level));
            if (IsUnlocked(progress, entry)) Unlock(card, campaign, entry.Name!);
        }

        noLevelText.SceneObject.Active = entries.Count == 0;
    }
}
