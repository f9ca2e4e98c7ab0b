using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Raises an event when the pointer leaves its UI element.</summary>
public sealed class OnPointerExitCallback : Component, IPointerExitHandler
{
    public event Action<PointerEvent>? OnPointerExitEvent;

    public void OnPointerExit(PointerEvent pointer) => OnPointerExitEvent?.Invoke(pointer);
}
