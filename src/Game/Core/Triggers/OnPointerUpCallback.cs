using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Raises an event when the pointer is released after a press on its UI element.</summary>
public sealed class OnPointerUpCallback : Component, IPointerUpHandler
{
    public event Action<PointerEvent>? OnPointerUpEvent;

    public void OnPointerUp(PointerEvent pointer) => OnPointerUpEvent?.Invoke(pointer);
}
