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
        singlePlayerButton = SignCard.Create(GoogleIcons.flag, "SINGLE PLAYER").Does(() => OnChapter?.Invoke()),
        multiplayerButton = SignCard.Create(GoogleIcons.people, "MULTIPLAYER").Does(() => OnArena?.Invoke()),
        practiceButton = SignCard.Create(GoogleIcons.timer, "PRACTICE").Does(() => OnCustom?.Invoke()));

    protected override void OnEnterCallback()
    {
        var current = Context.Instance.GameProgressManager.For(campaign).Campaign;
        singlePlayerButton.SceneObject.Active = current.ChapterLevels.Count > 0;
        multiplayerButton.SceneObject.Active = current.Arenas.Count > 0;
        practiceButton.SceneObject.Active = current.PracticeLevels.Count > 0;

        OldButton[] buttons = [singlePlayerButton, multiplayerButton, practiceButton];
        var first = Array.Find(buttons, button => button.SceneObject.Active);
        foreach (var button in buttons) UiNavElement.For(button).PreSelected = button == first;
    }
}
