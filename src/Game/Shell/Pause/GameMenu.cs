using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Shell;

/// <summary>Stops a level while a page is open.</summary>
public sealed class GameMenu : Component
{
    /// <summary>Takes notices above the buttons of the pause.</summary>
    private const float NoticeLift = 112;

    /// <summary>Switched off meanwhile.</summary>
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
