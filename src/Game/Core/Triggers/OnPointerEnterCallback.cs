using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Raises an event when the pointer enters its UI element.</summary>
public sealed class OnPointerEnterCallback : Component, IPointerEnterHandler
{
    public event Action<PointerEvent>? OnPointerEnterEvent;

    public void OnPointerEnter(PointerEvent pointer) => OnPointerEnterEvent?.Invoke(pointer);
}
