using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>
/// The buttons of the main menu. While menu pages are open, pauses the level behind the menu. Remembers the open pages, and reopens them
/// when the player comes back from a level.
/// </summary>
public sealed class MainMenu : Component, IView
{
    public const float Margin = 96;

    private const float Width = 616;
    private const int CursorPriority = 2;

    /// <summary>Delays of the messages after the menu opens, in seconds. They differ, so that the messages appear one by one.</summary>
    private const float StuckLevelsDelay = 0.5f;
    private const float AchievementDelay = 1;
    private const float InvitationDelay = 2;

    public LevelChooser levelChoser = null!;

    /// <summary>The settings page, set by the scene. If null, its button is hidden.</summary>
    public GONavLink? settings;

    private CanvasGroup hideOnNavigation = null!;
    private ContinueCampaign continueButton = null!;
    private OldButton PlayButton = null!;
    private OldButton BuildButton = null!;
    private OldButton WorkshopButton = null!;
    private OldButton SettingsButton = null!;
    private OldButton ExitButton = null!;

    static MainMenu() => Application.Ended += static () => clonedProgress = currentProgress = null;

    /// <summary>The progress that the cards have already shown. Set this to null when all progress is deleted.</summary>
    public static UnlockState? clonedProgress { get; set; }

    /// <summary>The player's progress at the time when the menu opened.</summary>
    public static UnlockState? currentProgress { get; private set; }

    private static NavigationManager Pages => NavigationManager.Instance;

    void IView.Build() => this.OnLayer(UiLayer.Race).Holds(
        hideOnNavigation = Area(
            View<Wordmark>().At(Corner.TopLeft, Margin, 80, 0, 140).FittingContent(height: false),
            Column(gap: Space.Wide,
                    continueButton = ContinueCampaign.Around(
                        LargeButton(GoogleIcons.play_arrow, "CONTINUE", ButtonLook.Confirm), ContinueCampaign.Scope.None),
                    PlayButton = LargeButton(GoogleIcons.flag, "PLAY").WhenClicked(() => levelChoser.GoToCampaigns(silent: false)),
                    TwoColumns(
                        BuildButton = SmallButton(GoogleIcons.build, "BUILD").WhenClicked(OpenEditor),
                        WorkshopButton = SmallButton(GoogleIcons.public_icon, "WORKSHOP"),
                        SettingsButton = SmallButton(GoogleIcons.settings, "SETTINGS").WhenClicked(() => Pages.Go(settings!)),
                        ExitButton = Ui.ExitButton.Attach(SmallButton(GoogleIcons.exit_to_app, "EXIT"))))
                .At(Corner.TopLeft, Margin, 268, Width, 0).FittingContent(width: false),
            View<VersionMenuText>().At(Corner.BottomLeft, Margin, 20, Width, 40),
            View<MenuPlayersManager>().At(Corner.BottomRight, Margin, Margin, 0, 0).FittingContent(),
            View<ShowMenuErrors>()).Fill().AddCanvasGroup());

    private static OldButton LargeButton(string icon, string text, ButtonLook? look = null) =>
        AlignLeft(PushButton(icon, text, look, Style.LargeButton), Space.Large).Sized(height: 112);

    private static OldButton SmallButton(string icon, string text) =>
        AlignLeft(PushButton(icon, text, style: Style.SmallButton, radius: Style.SmallButtonRadius), Space.Medium);

    /// <summary>Aligns the button's icon and text to the left.</summary>
    private static OldButton AlignLeft(OldButton button, float margin)
    {
        button.GetComponent<RowLayout>()!.Aligned(Corner.Left).Padded(new Padding(margin, 0));
        return button;
    }

    private static GridLayout TwoColumns(params Component[] buttons) => Element<GridLayout>().Holds(buttons).With(grid =>
    {
        grid.Columns = 2;
        grid.Spacing = new Vector2(Space.Small, Space.Medium);
        grid.CellSize = new Vector2((Width - Space.Small) / 2, 88);
    });

    /// <summary>Hides buttons that have no function here, and schedules the messages that appear after the menu opens.</summary>
    protected override void Awake()
    {
        Pages.Chunks.Subscribe(this, FollowPages);
        UpdateProgressSnapshots();
        Clock.Scale = 1;

        // If this version of the game has no editor, the button offers to visit the store of the version that has one.
        BuildButton.SceneObject.Active = CanEdit || Context.Services.StorePage != "";
        WorkshopButton.SceneObject.Active = levelChoser.workshop != null;
        if (levelChoser.workshop is { } workshop) WorkshopNavButton.Attach(WorkshopButton, workshop);
        SettingsButton.SceneObject.Active = settings != null;
        ExitButton.SceneObject.Active = !Application.IsHandheld;
        CursorManager.Instance.AddAutoremove(SceneObject, CursorPriority, cursorVisble: true);
        this.RunDelayed(InvitationDelay, CommunityInvitation.Show);
        this.RunDelayed(AchievementDelay, AchievementManager.CheckForAchievement);
        this.RunDelayed(StuckLevelsDelay, StuckBackdrops.TellPlayer);
    }

    /// <summary>Focuses the first button, and reopens the pages from which the last level was started.</summary>
    protected override void Start()
    {
        var firstButton = continueButton.HasLevel ? continueButton.Button : PlayButton;
        firstButton.PreSelected();
        if (GameManager.Instance is { } game)
        {
            // Calls the handler immediately if the level is already loaded.
            game.OnLevelLoadedAutoTrigger += _ => ReopenPages();
            return;
        }

        // Without a level behind the menu, the loading screen has to be hidden here.
        ReopenPages();
        LevelLoader.Instance.EndLoadingTransition(animate: true);
    }

    /// <summary>Hides the buttons while the skin shop is open, since it takes all clicks and keys.</summary>
    protected override void Update() => hideOnNavigation.Alpha = SkinShopUi.IsAnyShown ? 0 : 1;

    protected override void OnDestroy() => Clock.Scale = 1;

    public static bool CanEdit => Editor.BuilderUtils.IsAvailable && SceneManager.Exists(LevelLoader.BuilderScene);

    /// <summary>Updates the snapshots of the player's progress that cards compare to find out what is new.</summary>
    private static void UpdateProgressSnapshots()
    {
        var progress = Context.Instance.GameProgressManager;
        clonedProgress ??= new UnlockState(progress);
        currentProgress = new UnlockState(progress);
    }

    private static void OpenEditor()
    {
        if (CanEdit) LevelLoader.Instance.LoadEditor();
        else OfferStore().Forget();
    }

    private static async Task OfferStore()
    {
        const string question = "Level editor is only available on Steam. Do you want to visit steam ?";
        if (await DialogUiManager.Instance.YesNoAsync(GoogleIcons.build, "Level editor", question))
            Desktop.OpenLink(Context.Services.StorePage);
    }

    private void ReopenPages()
    {
        if (LevelSession.MenuPath is not { } path) return;

        // Pages immediately take a picture of the level as their background, so the camera must not need time to reach the marbles.
        CameraManager.Instance?.Cameras.FirstOrDefault()?.GetComponent<SeeAllCamera>()?.Snap();
        levelChoser.GoToPath(path);
    }

    /// <summary>Pauses the level and hides the buttons while pages are open. Stores the names of the pages for ReopenPages().</summary>
    private void FollowPages(IEnumerable<string> openPages)
    {
        var anyOpen = openPages.Any();
        Clock.Scale = anyOpen ? 0 : 1;
        hideOnNavigation.SceneObject.Active = !anyOpen;
        LevelSession.MenuPath = anyOpen ? LevelChooser.PathOf(openPages) : null;
        if (anyOpen) return;

        // Preselect "Continue" or, if that is hidden, "Play". This can change while pages are open, because results can be deleted there.
        UiNavElement.For(PlayButton).PreSelected = !continueButton.HasLevel;
        UiNavElement.For(continueButton.Button).PreSelected = true;
    }
}
