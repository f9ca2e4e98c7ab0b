using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>
/// A chapter's levels. Until all are finished, each shows the seconds that it passed on to the next one, and the last result can be taken
/// back.
/// </summary>
public sealed class Levels : LevelPreview, IView
{
    public Campaign campaign = null!;
    public Chapter chapter = null!;

    private readonly Dictionary<string, LevelCard> levelCards = [];
    private CampaignProgressManager campaignManager = null!;
    private OldButton Rollback = null!;

    public event Action<Level>? OnLevelSelected;

    public override string? AlternativeName => chapter?.Name;

    protected override object Subject => chapter;

    private List<string> LevelNames => chapter.Levels.ConvertAll(entry => entry.Name!);

    void IView.Build() => BuildAround(CardShelf.Grid(
        Rollback = PushButton(GoogleIcons.undo, "TAKE BACK LAST LEVEL", style: Style.SmallButton, radius: Shape.Pill).Does(AskToTakeBack)));

    protected override void MakeCards()
    {
        campaignManager = Store.For(campaign);

        // The catalogue may have been reloaded since the chapter was chosen.
        var chapters = campaignManager.Campaign.Chapters;
        if (!chapters.Contains(chapter))
            chapter = chapters.Find(other => other.Name == chapter.Name) ?? new Chapter { Name = chapter.Name };

        levelCards.Clear();
        foreach (var entry in chapter.Levels) levelCards[entry.Name!] = MakeCard(entry.Name!, entry.Level!);
        PreselectFirstCard();
        UpdateRollback();
    }

    private LevelCard MakeCard(string name, Level level)
    {
        var card = CardOf(campaignManager.Campaign, level, "level", chosen => OnLevelSelected?.Invoke(chosen));
        UiEventAnalytics.Watch(card, "level_" + name);
        if (campaignManager.IsLevelUnlocked(name)) Unlock(card, campaign, name);
        if (campaignManager.GetChapterResult(chapter.Name!).Finished) ShowBest(card, name);
        else if (ResultOf(name).Finished) ShowBonus(card, name);
        return card;
    }

    private void ShowBest(LevelCard card, string name)
    {
        var isNew = gainUnlock(state => Entry(state, name).PersonalBest, (state, best) => Entry(state, name).PersonalBest = best);
        if (campaignManager.GetBestMedal(name) is not MedalType.None and var medal) card.ShowMedal(isNew, medal);
        else card.ShowCheckmark(isNew);
    }

    private void ShowBonus(LevelCard card, string name)
    {
        if (campaignManager.GetNextLevelInChapter(name)?.Name is not { } nextId) return;
        var isNew = gainUnlock(state => Entry(state, name).Time, (state, time) => Entry(state, name).Time = time);
        if ((int)(ResultOf(nextId).Bonus ?? 0) is not 0 and var seconds) card.ShowTime(isNew, seconds);
    }

    private UnlockState.LevelData Entry(UnlockState state, string level) => state.GetLevel(campaign.Name!, level);

    private LevelResult ResultOf(string level) => campaignManager.GetLevelResult(level)!;

    private void UpdateRollback()
    {
        var finished = LevelNames.Count(name => ResultOf(name).Finished);
        Rollback.SceneObject.Active = finished > 0 && finished < chapter.Levels.Count;
    }

    private void AskToTakeBack()
    {
        var dialog = DialogUiManager.Instance.Show(
            GoogleIcons.delete, "REMOVE LAST LEVEL PROGRESS", "ARE YOU SURE YOU WANT TO DELETE LAST LEVEL PROGRESS");
        dialog.AddAction(GoogleIcons.clear, null, ButtonLook.Neutral, dialog.Close);
        dialog.AddAction(GoogleIcons.refresh, null, ButtonLook.Delete, dialog.Closing(TakeBackLastLevel));
        dialog.OnBackgroundClicked += dialog.Close;
    }

    /// <summary>Uses the chapter's order. The stored results are in another order if a level was inserted later.</summary>
    private void TakeBackLastLevel()
    {
        var names = LevelNames;
        var last = names.FindLastIndex(campaignManager.IsLevelUnlocked);
        if (last > 0)
        {
            ResultOf(names[last]).Time = null;
            ResultOf(names[last - 1]).Time = null;
            levelCards[names[last]].Lock(animate: true);
            levelCards[names[last - 1]].HideTime(animate: true);
        }

        UpdateRollback();
        Store.Save();
    }
}
