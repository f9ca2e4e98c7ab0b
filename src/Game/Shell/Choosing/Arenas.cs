using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>A campaign's arenas; secret ones only once they were found.</summary>
public sealed class Arenas : LevelPreview, IView
{
    public const string PageName = "Arena";

    public Campaign campaign = null!;

    public event Action<Level>? OnLevelSelected;

    protected override object Subject => campaign;

    void IView.Build() => this.Named(PageName).BuildAround(CardShelf.Grid());

    /// <summary>One card for each arena. Locked ones may be hidden.</summary>
    protected override void MakeCards()
    {
        var progress = Store.For(campaign);
        foreach (var entry in progress.Campaign.Arenas)
        {
            var unlocked = campaign.IsMisc || Practice.IsUnlocked(progress, entry);
            if (!unlocked && entry.Level!.LockedHidden) continue;
            var card = AddLevelCard(progress.Campaign, entry.Level!, "arena", level => OnLevelSelected?.Invoke(level));
            if (unlocked) Unlock(card, campaign, entry.Name!);
        }

        PreselectFirstCard();
    }
}
