using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Raises an event when its UI element is clicked.</summary>
public sealed class OnPointerClickCallback : Component, IPointerClickHandler
{
    public event Action<PointerEvent>? OnPointerClickEvent;

    public void OnPointerClick(PointerEvent pointer) => OnPointerClickEvent?.Invoke(pointer);
}
