using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Shell;

/// <summary>Pauses a level while a page is open.</summary>
public sealed class GameMenu : Component
{
    /// <summary>How far notices are lifted during a pause, so that they stand above its buttons.</summary>
    private const float NoticeLift = 112;

    /// <summary>Inactive while a page is open.</summary>
    public SceneObject[] hideOnNavigation = [];

    protected override void Awake() => NavigationManager.Instance.Chunks.Subscribe(this, Follow);

    protected override void OnDestroy() => Clock.Scale = 1;

    private void Follow(IEnumerable<string> pages)
    {
        var open = pages.Any();
        Clock.Scale = open ? 0 : 1;
        Toasts.Instance?.Bottom.Lift = open ? NoticeLift : 0;
        foreach (var hidden in hideOnNavigation) hidden.Active = !open;
    }
}
