using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Lets others listen to the pointer coming over its interface element.</summary>
public sealed class OnPointerEnterCallback : Component, IPointerEnterHandler
{
    public event Action<PointerEvent>? OnPointerEnterEvent;

    public void OnPointerEnter(PointerEvent pointer) => OnPointerEnterEvent?.Invoke(pointer);
}
