using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>Contains the menu pages of a scene, with their background, the back button and the breadcrumbs.</summary>
public sealed class GameNavigation : Component, IView
{
    /// <summary>Height of the area at the top of each page for the back button and the breadcrumbs.</summary>
    public const float Top = 172;

    private const float BarTop = 44;
    private const float BarHeight = 88;

    /// <summary>Left edge of the breadcrumbs, to the right of the back button.</summary>
    private const float BreadcrumbsLeft = 184;

    /// <summary>The back button is visible while at least this many pages are open.</summary>
    public int GoBackNesting = 1;

    private Breadcrumbs Breadcrumps = null!;
    private FrozenPicture Background = null!;
    private OldButton GoBack = null!;
    private RectTransform pages = null!;

    public NavigationManager Navigation { get; private set; } = null!;

    void IView.Build()
    {
        using var theme = UiTheme.Play.MakeCurrent();
        Navigation = SceneObject.AddComponent<NavigationManager>();
        this.OnLayer(UiLayer.Page).Holds(
            Background = View<FrozenPicture>().WithFocusScope(modal: false).Hidden(),
            pages = Area().Named("Pages").Fill(),
            GoBack = RoundButton(GoogleIcons.arrow_back).At(Corner.TopLeft, Space.Page, BarTop, BarHeight, BarHeight)
                .WhenClicked(Navigation.GoBack),
            Breadcrumps = View<Breadcrumbs>().AcrossTop(BarTop, BarHeight)
                .With(bar => bar.Rect().OffsetMin += new Vector2(BreadcrumbsLeft, 0)));
        Breadcrumps.Rect().OffsetMax -= new Vector2(Space.Page, 0);
    }

    /// <summary>Creates a page, which stays inactive until it is entered.</summary>
    public T AddPage<T>() where T : GONavLink, IView, new()
    {
        using var hold = Waking.DeferAwake();
        return pages.Add(View<T>(UiTheme.Play));
    }

    /// <summary>Makes the Escape key go back one page. For scenes in which it isn't the pause key.</summary>
    public GameNavigation GoingBackOnEscape() => this.With(frame => frame.SceneObject.AddComponent<BackKey>());

    protected override void Awake()
    {
        Navigation.Chunks.BindProperty(Breadcrumps);
        Navigation.Chunks.Subscribe(this, FollowPages);
        FollowPages([]);
        if (SceneManager.Exists(DebugConsole.SceneName)) SceneManager.LoadAdditive(DebugConsole.SceneName);
    }

    protected override void OnDestroy() => MuffleMusic(false);

    private void FollowPages(IEnumerable<string> names)
    {
        var openPages = names.Count();
        GoBack.SceneObject.Active = openPages >= GoBackNesting;
        Background.SceneObject.Active = openPages > 0;
        MuffleMusic(openPages > 0);
    }

    private static void MuffleMusic(bool muffled)
    {
        if (SoundManager.Instance is { IsAlive: true } sound) sound.Muted = muffled;
    }

    private sealed class BackKey : Component, ICancelHandler
    {
        public void OnCancel(UiEvent data) => NavigationManager.Instance.GoBack();
    }
}
