using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Lets others listen to the pointer dragging its interface element.</summary>
public sealed class OnDragCallback : Component, IDragHandler
{
    public event Action<PointerEvent>? OnDragEvent;

    public void OnDrag(PointerEvent pointer) => OnDragEvent?.Invoke(pointer);
}
