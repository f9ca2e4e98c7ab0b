using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Lets others listen to the end of presses on its interface element.</summary>
public sealed class OnPointerUpCallback : Component, IPointerUpHandler
{
    public event Action<PointerEvent>? OnPointerUpEvent;

    public void OnPointerUp(PointerEvent pointer) => OnPointerUpEvent?.Invoke(pointer);
}
