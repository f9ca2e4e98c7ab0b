namespace Rollendra.Game.Core;

/// <summary>Tells others that its object is gone, and then forgets them.</summary>
public sealed class OnDestroyCallback : Component
{
    public event Action? OnDestroyEvent;

    protected override void OnDestroy()
    {
        OnDestroyEvent?.Invoke();
        OnDestroyEvent = null;
    }
}
