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
        foreach (var chapter in manager.Campaign.Chapters.Where(chapter => chapter.Levels.Count > 0)) MakeCard(manager, chapter);
        PreselectFirstCard();
    }

    private void MakeCard(CampaignProgressManager manager, Chapter chapter)
    {
        var name = chapter.Name!;
        var card = createCard(name, Thumbnail.Of(chapter.Levels[0].Level!));
        UnlockState.ChapterData Entry(UnlockState state) => state.GetChapter(campaing.Name!, name);

        if (manager.IsChapterUnlocked(name))
            card.Unlock(gainUnlock(state => Entry(state).Unlocked, (state, unlocked) => Entry(state).Unlocked = unlocked));
        if (manager.CalculateMedalForChapter(name) is not MedalType.None and var medal)
            card.ShowMedal(gainUnlock(state => Entry(state).Medal, (state, won) => Entry(state).Medal = won), medal);

        UiEventAnalytics.Watch(card, "chapter_" + name);
        WhenOpened(card, () => OnChapterSelected?.Invoke(chapter));
    }
}
