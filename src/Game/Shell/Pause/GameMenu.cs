using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Shell;

/// <summary>Pauses a level while a page is open.</summary>
public sealed class GameMenu : Component
{
    /// <summary>How far notices are lifted during a pause, so that they stand above its buttons.</summary>
    private const float NoticeLift = 112;

    /// <summary>Inactive while a page is open.</summary>
    public SceneObject[] hideOnNavigation = [];

    protected override void Awake() => NavigationManager.Instance.Chunks.Subscribe(this, FollowPages);

    protected override void OnDestroy() => Clock.Scale = 1;

    private void FollowPages(IEnumerable<string> openPages)
    {
        var isPaused = openPages.Any();
        Clock.Scale = isPaused ? 0 : 1;
        Toasts.Instance?.Bottom.Lift = isPaused ? NoticeLift : 0;
        foreach (var hidden in hideOnNavigation) hidden.Active = !isPaused;
    }
}
