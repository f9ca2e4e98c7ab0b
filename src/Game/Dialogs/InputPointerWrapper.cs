using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Raises an event for clicks on its object, and prevents them from reaching the object's parents.</summary>
public sealed class InputPointerWrapper : Component, IPointerClickHandler
{
    public event Action<PointerEvent>? OnClick;

    public void OnPointerClick(PointerEvent pointer) => OnClick?.Invoke(pointer);
}
