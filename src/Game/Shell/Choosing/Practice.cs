using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The page with a campaign's practice levels. Secret levels appear after the player has found them.</summary>
public sealed class Practice : LevelPreview, IView
{
    public const string PageName = "Practice";

    public Campaign campaign = null!;

    private Label noLevelText = null!;
    private Label secretsText = null!;

    public event Action<Level>? OnLevelSelected;

    protected override object Subject => campaign;

    /// <summary>Whether the level may be shown. Secret levels stay hidden until the player has found them.</summary>
    public static bool IsKnown(CampaignProgressManager progress, CampaignLevel entry) =>
        !entry.Level!.LockedHidden || IsUnlocked(progress, entry);

    void IView.Build()
    {
        BuildPage(CardShelf.Grid());
        this.Named(PageName).Holds(noLevelText = Note("NO LEVELS"), secretsText = Note("SECRET LEVELS THAT YOU FIND APPEAR HERE"));
    }

    private static Label Note(string text) => Text(text, Style.Title, Style.Text2, TextAlign.Center).Fill();

    /// <summary>Adds a card for each practice level that may be shown. If there is none, shows a text with the reason.</summary>
    protected override void MakeCards()
    {
        var progress = Store.For(campaign);
        var entries = progress.Campaign.PracticeLevels;
        var known = entries.FindAll(entry => IsKnown(progress, entry));
        foreach (var entry in known)
        {
            var card = AddLevelCard(progress.Campaign, entry.Level!, "level", level => OnLevelSelected?.Invoke(level));
            if (IsUnlocked(progress, entry)) Unlock(card, campaign, entry.Name!);
        }

        noLevelText.SceneObject.Active = entries.Count == 0;
        secretsText.SceneObject.Active = entries.Count > 0 && known.Count == 0;
    }
}
