namespace Rollendra.Game.Core;

/// <summary>Raises an event when its object is destroyed.</summary>
public sealed class OnDestroyCallback : Component
{
    public event Action? OnDestroyEvent;

    protected override void OnDestroy()
    {
        OnDestroyEvent?.Invoke();
        OnDestroyEvent = null;
    }
}
