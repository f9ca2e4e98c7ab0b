using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>The page with a campaign's arenas. Secret arenas appear after the player has found them.</summary>
public sealed class Arenas : LevelPreview, IView
{
    public const string PageName = "Arena";

    public Campaign campaign = null!;

    public event Action<Level>? OnLevelSelected;

    protected override object Subject => campaign;

    void IView.Build() => this.Named(PageName).BuildPage(CardShelf.Grid());

    /// <summary>Adds a card for each arena, except for arenas that are hidden while they are locked.</summary>
    protected override void MakeCards()
    {
        var progress = Store.For(campaign);
        foreach (var entry in progress.Campaign.Arenas)
        {
            // "Misc" holds the levels that belong to no campaign. Its arenas are always unlocked.
            var unlocked = campaign.IsMisc || IsUnlocked(progress, entry);
            if (!unlocked && entry.Level!.LockedHidden) continue;
            var card = AddLevelCard(progress.Campaign, entry.Level!, "arena", level => OnLevelSelected?.Invoke(level));
            if (unlocked) Unlock(card, campaign, entry.Name!);
        }

        PreselectFirstCard();
    }
}
