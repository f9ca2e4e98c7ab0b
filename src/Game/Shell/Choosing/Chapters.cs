using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>The page with a campaign's chapters. Each card shows the average medal of the chapter's levels.</summary>
public sealed class Chapters : LevelPreview, IView
{
    public const string PageName = "Race";

    public Campaign campaing = null!;

    public event Action<Chapter>? OnChapterSelected;

    public override string? AlternativeName => PageName;

    protected override object Subject => campaing;

    void IView.Build() => BuildPage(CardShelf.Row());

    protected override void MakeCards()
    {
        var progress = Store.For(campaing);
        foreach (var chapter in progress.Campaign.Chapters.Where(chapter => chapter.Levels.Count > 0)) AddCard(progress, chapter);
        PreselectFirstCard();
    }

    /// <summary>Adds a chapter's card. If the chapter was unlocked or won a medal since the last visit, the change is animated.</summary>
    private void AddCard(CampaignProgressManager progress, Chapter chapter)
    {
        var name = chapter.Name!;
        var card = createCard(name, Thumbnail.Of(chapter.Levels[0].Level!));

        // gainUnlock returns true if a value has changed since the player last saw it, and marks it as seen.
        if (progress.IsChapterUnlocked(name))
        {
            var isNew = gainUnlock(state => DataIn(state).Unlocked, (state, unlocked) => DataIn(state).Unlocked = unlocked);
            card.Unlock(animate: isNew);
        }

        var medal = progress.CalculateMedalForChapter(name);
        if (medal != MedalType.None)
        {
            var isNew = gainUnlock(state => DataIn(state).Medal, (state, won) => DataIn(state).Medal = won);
            card.ShowMedal(animate: isNew, medal);
        }

        UiEventAnalytics.Watch(card, "chapter_" + name);
        WhenOpened(card, () => OnChapterSelected?.Invoke(chapter));

        UnlockState.ChapterData DataIn(UnlockState state) => state.GetChapter(campaing.Name!, name);
    }
}
