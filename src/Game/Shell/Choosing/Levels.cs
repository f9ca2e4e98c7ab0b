using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>
/// The page with a chapter's levels. A finished level gives the time left on its clock to the next level as a bonus. Until the chapter is
/// finished, the cards show these bonus times, and the last result can be undone.
/// </summary>
public sealed class Levels : LevelPreview, IView
{
    public Campaign campaign = null!;
    public Chapter chapter = null!;

    private readonly Dictionary<string, LevelCard> levelCards = [];
    private CampaignProgressManager campaignManager = null!;

    /// <summary>The button that undoes the last result.</summary>
    private OldButton Rollback = null!;

    public event Action<Level>? OnLevelSelected;

    public override string? AlternativeName => chapter?.Name;

    protected override object Subject => chapter;

    private List<string> LevelNames => chapter.Levels.ConvertAll(entry => entry.Name!);

    void IView.Build() => BuildPage(CardShelf.Grid(
        Rollback = PushButton(GoogleIcons.undo, "TAKE BACK LAST LEVEL", style: Style.SmallButton, radius: Shape.Pill)
            .WhenClicked(AskToTakeBack)));

    protected override void MakeCards()
    {
        campaignManager = Store.For(campaign);

        // If the levels were reloaded since the chapter was chosen, replace the chapter by the new object.
        var chapters = campaignManager.Campaign.Chapters;
        if (!chapters.Contains(chapter))
            chapter = chapters.Find(other => other.Name == chapter.Name) ?? new Chapter { Name = chapter.Name };

        levelCards.Clear();
        foreach (var entry in chapter.Levels) levelCards[entry.Name!] = AddCard(entry.Name!, entry.Level!);
        PreselectFirstCard();
        ShowOrHideRollback();
    }

    private LevelCard AddCard(string name, Level level)
    {
        var card = AddLevelCard(campaignManager.Campaign, level, "level", chosen => OnLevelSelected?.Invoke(chosen));
        UiEventAnalytics.Watch(card, "level_" + name);
        if (campaignManager.IsLevelUnlocked(name)) Unlock(card, campaign, name);

        // Bonus times only matter while the chapter is played through. After that, the cards show the player's medals.
        if (campaignManager.GetChapterResult(chapter.Name!).Finished) ShowMedalOrCheckmark(card, name);
        else if (ResultOf(name).Finished) ShowBonus(card, name);
        return card;
    }

    private void ShowMedalOrCheckmark(LevelCard card, string name)
    {
        var isNew = gainUnlock(state => DataIn(state, name).PersonalBest, (state, best) => DataIn(state, name).PersonalBest = best);
        var medal = campaignManager.GetBestMedal(name);
        if (medal != MedalType.None) card.ShowMedal(animate: isNew, medal);
        else card.ShowCheckmark(animate: isNew);
    }

    /// <summary>Shows the bonus time that the level gave to the next one, in seconds.</summary>
    private void ShowBonus(LevelCard card, string name)
    {
        if (campaignManager.GetNextLevelInChapter(name)?.Name is not { } nextName) return;
        var isNew = gainUnlock(state => DataIn(state, name).Time, (state, time) => DataIn(state, name).Time = time);
        var seconds = (int)(ResultOf(nextName).Bonus ?? 0);
        if (seconds != 0) card.ShowTime(animate: isNew, seconds);
    }

    private UnlockState.LevelData DataIn(UnlockState state, string level) => state.GetLevel(campaign.Name!, level);

    private LevelResult ResultOf(string level) => campaignManager.GetLevelResult(level)!;

    private void ShowOrHideRollback()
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

    /// <summary>Undoes the last result: deletes the time of the level that was finished last, and locks the level after it.</summary>
    private void TakeBackLastLevel()
    {
        // Uses the levels' order in the chapter. The stored results have another order if a level was inserted later.
        var names = LevelNames;
        var lastUnlocked = names.FindLastIndex(campaignManager.IsLevelUnlocked);
        if (lastUnlocked > 0)
        {
            // A level is unlocked if the previous level or the level itself is finished. So delete both times to lock it again.
            var previous = lastUnlocked - 1;
            ResultOf(names[lastUnlocked]).Time = null;
            ResultOf(names[previous]).Time = null;
            levelCards[names[lastUnlocked]].Lock(animate: true);
            levelCards[names[previous]].HideTime(animate: true);
        }

        ShowOrHideRollback();
        Store.Save();
    }
}
