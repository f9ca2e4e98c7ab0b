namespace Rollendra.Game.Shell;

/// <summary>Deactivates its object while a menu page is open.</summary>
public sealed class NavigationSetActive : Component
{
    protected override void Awake()
    {
        if (NavigationManager.Instance is { IsAlive: true } navigation)
            navigation.Chunks.Subscribe(this, openPages => SceneObject.Active = !openPages.Any());
    }
}
