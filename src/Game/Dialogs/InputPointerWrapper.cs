using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Reports clicks on its object and keeps them from the object's parents.</summary>
public sealed class InputPointerWrapper : Component, IPointerClickHandler
{
    public event Action<PointerEvent>? OnClick;

    public void OnPointerClick(PointerEvent pointer) => OnClick?.Invoke(pointer);
}
