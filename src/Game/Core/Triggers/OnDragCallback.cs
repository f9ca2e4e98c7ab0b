using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Raises an event while its UI element is dragged.</summary>
public sealed class OnDragCallback : Component, IDragHandler
{
    public event Action<PointerEvent>? OnDragEvent;

    public void OnDrag(PointerEvent pointer) => OnDragEvent?.Invoke(pointer);
}
