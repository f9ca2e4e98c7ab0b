namespace Rollendra.Game.Shell;

/// <summary>Stops a level while a page is open.</summary>
public sealed class GameMenu : Component
{
    /// <summary>Switched off meanwhile.</summary>
    public SceneObject[] hideOnNavigation = [];

    protected override void Awake() => NavigationManager.Instance.Chunks.Subscribe(this, Follow);

    protected override void OnDestroy() => Clock.Scale = 1;

    private void Follow(IEnumerable<string> pages)
    {
        var open = pages.Any();
        Clock.Scale = open ? 0 : 1;
        foreach (var hidden in hideOnNavigation) hidden.Active = !open;
    }
}
