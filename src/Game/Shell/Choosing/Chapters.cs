using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>A campaign's chapters, each with the medal that its levels reach together.</summary>
public sealed class Chapters : LevelPreview, IView
{
    public const string PageName = "Race";

    public Campaign campaing = null!;

    public event Action<Chapter>? OnChapterSelected;

    public override string? AlternativeName => PageName;

    protected override object Subject => campaing;

    void IView.Build() => BuildAround(CardShelf.Row());

    protected override void MakeCards()
    {
        var manager = Store.For(campaing);
        foreach (var chapter in manager.Campaign.Chapters.Where(chapter => chapter.Levels.Count > 0)) AddCard(manager, chapter);
        PreselectFirstCard();
    }

    /// <summary>Adds the card of a chapter. A lock that opens or a medal that is new since the last visit is animated.</summary>
    private void AddCard(CampaignProgressManager manager, Chapter chapter)
    {
        var name = chapter.Name!;
        var card = createCard(name, Thumbnail.Of(chapter.Levels[0].Level!));
        if (manager.IsChapterUnlocked(name))
        {
            var isNew = gainUnlock(state => DataIn(state).Unlocked, (state, unlocked) => DataIn(state).Unlocked = unlocked);
            card.Unlock(animate: isNew);
        }

        var medal = manager.CalculateMedalForChapter(name);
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
