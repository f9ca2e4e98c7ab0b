using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Lets others listen to presses on its interface element.</summary>
public sealed class OnPointerDownCallback : Component, IPointerDownHandler
{
    public event Action<PointerEvent>? OnPointerDownEvent;

    public void OnPointerDown(PointerEvent pointer) => OnPointerDownEvent?.Invoke(pointer);
}
