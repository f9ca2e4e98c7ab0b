using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>
/// The buttons in front of the menu's level. While pages are open, it pauses that level, and remembers the pages, so that they open
/// again when the player comes back.
/// </summary>
public sealed class MainMenu : Component, IView
{
    public const float Margin = 96;

    private const float Width = 616;
    private const int CursorPriority = 2;

    /// <summary>In seconds, like the others: the notices come one after the other.</summary>
    private const float StuckLevelsDelay = 0.5f;
    private const float AchievementDelay = 1;
    private const float InvitationDelay = 2;

    /// <summary>Given by the scene. A button whose page is missing is hidden.</summary>
    public LevelChooser levelChoser = null!;
    public GONavLink? settings;

    private CanvasGroup hideOnNavigation = null!;
    private ContinueCampaign continueButton = null!;
    private OldButton PlayButton = null!;
    private OldButton BuildButton = null!;
    private OldButton WorkshopButton = null!;
    private OldButton SettingsButton = null!;
    private OldButton ExitButton = null!;

    static MainMenu() => Application.Ended += static () => clonedProgress = currentProgress = null;

    /// <summary>The progress that the player has seen in this run. Code that deletes all progress has to set this to null.</summary>
    public static UnlockState? clonedProgress { get; set; }

    /// <summary>The progress when the menu opened.</summary>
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

    /// <summary>Moves the icon and caption to the button's left end.</summary>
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

    /// <summary>Shows the buttons that are of use here, and plans what the player should hear of a little later.</summary>
    protected override void Awake()
    {
        Pages.Chunks.Subscribe(this, FollowPages);
        RememberProgress();
        Clock.Scale = 1;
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

    /// <summary>Gives the first button the focus, and leads back to the pages where the last race was started.</summary>
    protected override void Start()
    {
        var firstButton = continueButton.HasLevel ? continueButton.Button : PlayButton;
        firstButton.PreSelected();
        if (GameManager.Instance is { } game)
        {
            game.OnLevelLoadedAutoTrigger += _ => ReopenPages();
            return;
        }

        // Without a level behind the menu, nothing else would hide the loading screen.
        ReopenPages();
        LevelLoader.Instance.EndLoadingTransition(animate: true);
    }

    /// <summary>Hides the buttons while the skin shop is open, since it takes all clicks and keys.</summary>
    protected override void Update() => hideOnNavigation.Alpha = SkinShopUi.IsAnyShown ? 0 : 1;

    protected override void OnDestroy() => Clock.Scale = 1;

    /// <summary>Whether the ways into the level editor are offered.</summary>
    public static bool CanEdit => Editor.BuilderUtils.IsAvailable && SceneManager.Exists(LevelLoader.BuilderScene);

    /// <summary>Takes the progress from memory, where it is never older than in its file.</summary>
    private static void RememberProgress()
    {
        var dataLayer = Context.Instance;
        clonedProgress ??= new UnlockState(dataLayer.GameProgressManager);
        currentProgress = new UnlockState(dataLayer.GameProgressManager);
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

        // The picture behind the pages is taken at once, so the camera has no time to move towards the marbles.
        CameraManager.Instance?.Cameras.FirstOrDefault()?.GetComponent<SeeAllCamera>()?.Snap();
        levelChoser.GoToPath(path);
    }

    /// <summary>Pauses the level and hides the buttons while pages are open, and remembers which these are.</summary>
    private void FollowPages(IEnumerable<string> names)
    {
        var open = names.Any();
        Clock.Scale = open ? 0 : 1;
        hideOnNavigation.SceneObject.Active = !open;
        LevelSession.MenuPath = open ? LevelChooser.PathOf(names) : null;
        if (open) return;

        // Progress may have been taken back on a page, so there may be another level to continue with, or none.
        UiNavElement.For(PlayButton).PreSelected = !continueButton.HasLevel;
        UiNavElement.For(continueButton.Button).PreSelected = true;
    }
}
