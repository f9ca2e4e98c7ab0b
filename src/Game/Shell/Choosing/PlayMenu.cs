using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>A campaign's kinds of play: its chapters, its arenas and its single levels.</summary>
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
        singlePlayerButton = SignCard.Pictured(GoogleIcons.flag, "SINGLE PLAYER").Does(() => OnChapter?.Invoke()),
        multiplayerButton = SignCard.Pictured(GoogleIcons.people, "MULTIPLAYER").Does(() => OnArena?.Invoke()),
        practiceButton = SignCard.Pictured(GoogleIcons.timer, "PRACTICE").Does(() => OnCustom?.Invoke()));

    protected override void OnEnterCallback()
    {
        var progress = Context.Instance.GameProgressManager.For(campaign);
        Offer(singlePlayerButton, progress, progress.Campaign.ChapterLevels);
        Offer(multiplayerButton, progress, progress.Campaign.Arenas);
        Offer(practiceButton, progress, progress.Campaign.PracticeLevels);

        OldButton[] buttons = [singlePlayerButton, multiplayerButton, practiceButton];
        var first = Array.Find(buttons, button => button.SceneObject.Active);
        foreach (var button in buttons) UiNavElement.For(button).PreSelected = button == first;
    }

    private static void Offer(OldButton button, CampaignProgressManager progress, List<CampaignLevel> levels)
    {
        button.SceneObject.Active = levels.Count > 0;
        var pictured = levels.Find(entry => Practice.IsKnown(progress, entry) && !string.IsNullOrEmpty(entry.Level!.ThumbnailPath))?.Level;
        var picture = button.GetComponentInChildren<Slideshow>(includeInactive: true)!;
        picture.SceneObject.Active = pictured != null;
        if (pictured != null) picture.Show(Thumbnail.Of(pictured));
    }
}
