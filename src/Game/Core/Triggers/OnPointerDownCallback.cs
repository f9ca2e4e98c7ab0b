using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Raises an event when the pointer is pressed on its UI element.</summary>
public sealed class OnPointerDownCallback : Component, IPointerDownHandler
{
    public event Action<PointerEvent>? OnPointerDownEvent;

    public void OnPointerDown(PointerEvent pointer) => OnPointerDownEvent?.Invoke(pointer);
}
