using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Base class of pages with cards. The cards are recreated whenever the page is entered, and animate what has changed.</summary>
public abstract class LevelPreview : GONavLink
{
    public Func<LevelCard> CardPrefab = View<LevelCard>;

    private object? shownSubject;

    protected CardShelf cardContainer { get; private set; } = null!;

    protected static GameProgressManager Store => Context.Instance.GameProgressManager;

    /// <summary>
    /// The campaign or chapter whose cards are shown. If it is the same as last time, the page keeps its scroll position, unless the player
    /// uses keys or a gamepad.
    /// </summary>
    protected virtual object? Subject => null;

    public static bool IsUnlocked(CampaignProgressManager progress, CampaignLevel entry) =>
        !entry.Level!.Locked || progress.GetUnlocked(entry.Name!);

    protected void BuildPage(CardShelf shelf) => this.Fill().Holds(cardContainer = shelf);

    protected abstract void MakeCards();

    protected sealed override void OnEnterCallback()
    {
        if (EventSystem.Navigating || shownSubject != Subject) cardContainer.ScrollToStart();
        shownSubject = Subject;
        cardContainer.Clear();
        MakeCards();
    }

    protected void PreselectFirstCard()
    {
        if (cardContainer.Cards.ChildCount > 0) cardContainer.Cards.GetChild(0).PreSelected();
    }

    protected LevelCard createCard(string title, params IReadOnlyList<Thumbnail> thumbnails)
    {
        var card = cardContainer.Cards.Add(CardPrefab());
        card.Setup(title.ToUpperInvariant(), thumbnails);
        return card;
    }

    /// <summary>Adds a level's card. For the player's own levels, the card has options to edit and delete the level.</summary>
    /// <param name="kind">"level" or "arena". Used in the dialog that asks whether to delete it.</param>
    protected LevelCard AddLevelCard(Campaign campaign, Level level, string kind, Action<Level> onSelected)
    {
        var card = createCard(level.Name!, Thumbnail.Of(level));
        if (level.Writable) Edit(card, campaign, level);
        if (level.Deletable) Delete(card, kind, () => Context.Instance.LevelManager.Delete(level));
        WhenOpened(card, () => onSelected(level));
        return card;
    }

    protected static void WhenOpened(LevelCard card, Action open) => card.OnLevelSelected += unlocked =>
    {
        if (!unlocked) return;
        SoundManager.Instance.ProcessEvent("button");
        open();
    };

    protected static void AddOption(LevelCard card, string name, Action callback)
    {
        card.Options = [.. card.Options, name];
        card.OnMoreOptions += chosen =>
        {
            if (chosen == name) callback();
        };
    }

    /// <summary>Adds the option "edit" to the card, if the level editor is available.</summary>
    /// <param name="level">The level that the option opens in the editor.</param>
    protected static void Edit(LevelCard card, Campaign campaign, Level? level)
    {
        if (!MainMenu.CanEdit) return;
        AddOption(card, "edit", () =>
        {
            LevelSession.Settings.Campaign = campaign;
            LevelSession.Settings.Level = level;
            LevelLoader.Instance.LoadEditor();
        });
    }

    /// <summary>Adds the option "delete" to the card.</summary>
    /// <param name="name">What is deleted, such as "level".</param>
    protected void Delete(LevelCard card, string name, Action callback) =>
        AddOption(card, "delete", () => AskToDelete(name, callback).Forget());

    private async Task AskToDelete(string name, Action callback)
    {
        if (!await DialogUiManager.Instance.Delete("delete " + name, $"are you sure you want to delete this {name}?")) return;
        DialogUiManager.CheckError("delete " + name, callback);
        OnEnterCallback();
    }

    /// <summary>Unlocks a level's card. This is animated only once, when the player sees the unlocked level for the first time.</summary>
    protected static void Unlock(LevelCard card, Campaign campaign, string level)
    {
        var isNew = gainUnlock(
            state => state.GetLevel(campaign.Name!, level).Unlocked,
            (state, unlocked) => state.GetLevel(campaign.Name!, level).Unlocked = unlocked);
        card.Unlock(animate: isNew);
    }

    /// <summary>Returns true if a value has changed since the player last saw it, and marks the new value as seen.</summary>
    protected static bool gainUnlock<T>(Func<UnlockState, T> read, Action<UnlockState, T>? write)
    {
        if (MainMenu.currentProgress is not { } current || MainMenu.clonedProgress is not { } lastSeen) return false;
        if (EqualityComparer<T>.Default.Equals(read(current), read(lastSeen))) return false;
        write?.Invoke(lastSeen, read(current));
        return true;
    }
}
