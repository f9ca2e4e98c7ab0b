using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Lets others listen to clicks on its interface element.</summary>
public sealed class OnPointerClickCallback : Component, IPointerClickHandler
{
    public event Action<PointerEvent>? OnPointerClickEvent;

    public void OnPointerClick(PointerEvent pointer) => OnPointerClickEvent?.Invoke(pointer);
}
