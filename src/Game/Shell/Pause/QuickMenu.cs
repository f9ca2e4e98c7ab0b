using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>The pause menu of a level: the options page, with buttons below it to resume, restart or leave the level.</summary>
public sealed class QuickMenu : Component, IView
{
    private const int CursorPriority = 2;
    private const float Height = 96;

    /// <summary>The icon of the sound button shows what a click does, so it is crossed out while the sound is on.</summary>
    private const string MuteText = GoogleIcons.volume_off;
    private const string PlayingText = GoogleIcons.volume_up;

    private GONavLink settings = null!;
    private LevelErrorList levelErrorList = null!;
    private RowLayout pausedButtons = null!;
    private OldButton Pause = null!;
    private OldButton Play = null!;
    private ToggleButton Music = null!;
    private OldButton Edit = null!;
    private OldButton Leaderboards = null!;
    private OldButton Error = null!;

    private static NavigationManager Pages => NavigationManager.Instance;

    /// <summary>Adds the pause menu to a level, together with the pages that it opens.</summary>
    public static QuickMenu AddTo(GameNavigation frame)
    {
        using var hold = Waking.DeferAwake();
        var menu = frame.Add(View<QuickMenu>());
        menu.settings = OptionsPage.AddTo(frame);
        menu.levelErrorList = frame.AddPage<LevelErrorList>();
        return menu;
    }

    void IView.Build() => this.Fill().Holds(
        Pause = RoundButton(GoogleIcons.pause, Height / 2).At(Corner.TopRight, Space.Large, Space.Large, Height, Height)
            .WhenClicked(() => updateAndNav(paused: true)).Hidden(),
        pausedButtons = Row(gap: Space.Medium,
                Play = WideButton(GoogleIcons.play_arrow, "RESUME", ButtonLook.Confirm)
                    .WhenClicked(() => updateAndNav(paused: false)).PreSelected(),
                WideButton(GoogleIcons.refresh, "RESTART").WhenClicked(static () => LevelLoader.Instance.ReloadScene()),
                WideButton(GoogleIcons.exit_to_app, "MENU").WhenClicked(static () => LevelLoader.Instance.LoadMenu()),
                Music = Toggle(PlayingText, MuteText, radius: Shape.Pill).AsCircle(Height / 2),
                Edit = WideButton(GoogleIcons.edit, "EDIT").WhenClicked(OpenEditor),
                Leaderboards = RoundButton(GoogleIcons.poll, Height / 2).WhenClicked(OpenLeaderboard),
                Error = WideButton(GoogleIcons.error, "ERRORS").WhenClicked(() => Pages.Go(levelErrorList)))
            .At(Corner.Bottom, 0, 48, 0, Height).FittingContent(height: false).Hidden());

    protected override void Start()
    {
        var audioSettings = SettingsManager.Instance.AudioSettingsManager;
        audioSettings.Enabled.BindProperty(Music);
        Pages.Chunks.Subscribe(this, UpdateButtonsAndCursor);
        GameManager.Instance!.OnLevelLoadedAutoTrigger += _ => UpdateButtonsAndCursor(Pages.Chunks.Value);
    }

    protected override void Update()
    {
        var isPausePressed = InputLibrary.SystemPlayer.GetButtonDown(InputActions.Pause);
        if (isPausePressed && GameManager.Instance is { Loaded: true }) updateAndNav(paused: !Pages.HasPages);

        // Escape closes a page even if the player has assigned another key to the pause.
        else if (Keyboard.WentDown(KeyCode.Escape) && Pages.HasPages) Pages.GoBack();
    }

    protected override void OnDestroy() => CursorManager.Instance?.Remove(SceneObject);

    private static OldButton WideButton(string icon, string text, ButtonLook? look = null) =>
        PushButton(icon, text, look, radius: Shape.Pill).Sized(height: Height)
            .With(button => button.GetComponent<RowLayout>()!.Padded(new Padding(48, 0)));

    private static void OpenEditor()
    {
        const string refusal = "You do not have permission to edit this level";
        if (GameManager.Instance!.LevelData.Writable) LevelLoader.Instance.LoadEditor();
        else Toasts.Instance.Left.Show(GoogleIcons.warning, "Cannot Edit Level", refusal, duration: 4, independentUpdate: true);
    }

    private static void OpenLeaderboard() => Social.ShowLeaderboardUi(Social.LeaderboardOf(LevelSession.Settings.Level!));

    /// <summary>Pauses or resumes the level. The level is paused whenever a menu page is open.</summary>
    private void updateAndNav(bool paused)
    {
        if (!paused)
        {
            // Closes all pages.
            Pages.GoWayBack();
            return;
        }

        Pages.Go(settings);
        Play.Select();

        // Show the focus, because the player has been using keys or a gamepad. It disappears when the mouse moves.
        EventSystem.Navigating = !Application.IsHandheld;
    }

    /// <summary>Shows the buttons that have a function at the moment, and shows the mouse cursor during a pause.</summary>
    private void UpdateButtonsAndCursor(IEnumerable<string> openPages)
    {
        var topPage = openPages.LastOrDefault();
        var isPaused = topPage != null;
        var session = LevelSession.Settings;
        Pause.SceneObject.Active = !isPaused && Application.IsHandheld;
        Edit.SceneObject.Active = session.Level is { Writable: true } && MainMenu.CanEdit;
        Leaderboards.SceneObject.Active = Social.Enabled && Social.IsLeaderboardUiAvailable && session.Campaign is { Original: true };
        Error.SceneObject.Active = GameManager.Instance!.Logs.Count > 0;

        // The controls page and the error list use the whole window. The buttons reappear when the player goes back.
        pausedButtons.SceneObject.Active = isPaused && topPage is not (ControlsPage.PageName or LevelErrorList.PageName);

        if (isPaused) CursorManager.Instance.Add(SceneObject, CursorPriority, cursorVisble: true);
        else CursorManager.Instance.Remove(SceneObject);
    }
}
