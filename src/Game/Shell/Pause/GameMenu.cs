using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Shell;

/// <summary>Pauses a level while a menu page is open.</summary>
public sealed class GameMenu : Component
{
    /// <summary>How far notifications are moved up during a pause, so that they don't cover the pause buttons.</summary>
    private const float NotificationLift = 112;

    /// <summary>Objects that are inactive while a menu page is open.</summary>
    public SceneObject[] hideOnNavigation = [];

    protected override void Awake() => NavigationManager.Instance.Chunks.Subscribe(this, FollowPages);

    protected override void OnDestroy() => Clock.Scale = 1;

    private void FollowPages(IEnumerable<string> openPages)
    {
        var isPaused = openPages.Any();
        Clock.Scale = isPaused ? 0 : 1;
        Toasts.Instance?.Bottom.Lift = isPaused ? NotificationLift : 0;
        foreach (var hidden in hideOnNavigation) hidden.Active = !isPaused;
    }
}
