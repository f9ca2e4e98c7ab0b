using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Lets others listen to the pointer leaving its interface element.</summary>
public sealed class OnPointerExitCallback : Component, IPointerExitHandler
{
    public event Action<PointerEvent>? OnPointerExitEvent;

    public void OnPointerExit(PointerEvent pointer) => OnPointerExitEvent?.Invoke(pointer);
}
