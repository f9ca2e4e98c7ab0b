/*
 * Lets the player pick which kind of level to play in one campaign. The buttons are built once and
 * only raise events, which LevelChooser turns into page changes. It must set the campaign before
 * opening the page, because each entry looks up that campaign's progress and refreshes the buttons
 * from it.
 */
using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>The menu of a campaign, with buttons for its chapters, arenas and practice levels.</summary>
public sealed class PlayMenu : GONavLink, IView
{
    public Campaign campaign = null!;

    private OldButton singlePlayerButton = null!;
    private OldButton multiplayerButton = null!;
    private OldButton practiceButton = null!;

    public event Action? OnChapter;
    public event Action? OnArena;
    public event Action? OnCustom;

    public override string? AlternativeName => campaign?.Name;

    void IView.Build() => this.Fill().Add(CardShelf.Row()).Cards.Holds(
        singlePlayerButton = SignCard.Pictured(GoogleIcons.flag, "SINGLE PLAYER").WhenClicked(() => OnChapter?.Invoke()),
        multiplayerButton = SignCard.Pictured(GoogleIcons.people, "MULTIPLAYER").WhenClicked(() => OnArena?.Invoke()),
        practiceButton = SignCard.Pictured(GoogleIcons.timer, "PRACTICE").WhenClicked(() => OnCustom?.Invoke()));

    protected override void OnEnterCallback()
    {
        var progress = Context.Instance.GameProgressManager.For(campaign);
        UpdateButton(singlePlayerButton, progress, progress.Campaign.ChapterLevels);
        UpdateButton(multiplayerButton, progress, progress.Campaign.Arenas);
        UpdateButton(practiceButton, progress, progress.Campaign.PracticeLevels);

        OldButton[] buttons = [singlePlayerButton, multiplayerButton, practiceButton];
        // Relies on the Active flags just set by UpdateButton. With no chapters, 2 arenas and 3
        // practice levels, the multiplayer button is found; with three empty lists the result is
        // null and nothing is preselected.
        var firstVisible = Array.Find(buttons, button => button.SceneObject.Active);
        // Also writes false, which clears the choice left from a campaign shown earlier.
        foreach (var button in buttons) UiNavElement.For(button).PreSelected = button == firstVisible;
    }

    /// <summary>Hides the button if the list of levels is empty. Otherwise shows the picture of a level that isn't secret.</summary>
    private static void UpdateButton(OldButton button, CampaignProgressManager progress, List<CampaignLevel> levels)
    {
        button.SceneObject.Active = levels.Count > 0;
        var picturedLevel = levels.Find(HasKnownPicture)?.Level;
        // An earlier entry may have deactivated the slideshow, so the search must include inactive
        // objects to find it again.
        var slideshow = button.GetComponentInChildren<Slideshow>(includeInactive: true)!;
        // Without a suitable picture only the slideshow is hidden; the button stays usable.
        slideshow.SceneObject.Active = picturedLevel != null;
        if (picturedLevel != null) slideshow.Show(Thumbnail.Of(picturedLevel));

        bool HasKnownPicture(CampaignLevel entry) =>
            Practice.IsKnown(progress, entry) && !string.IsNullOrEmpty(entry.Level!.ThumbnailPath);
    }
}
