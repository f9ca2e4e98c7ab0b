using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Reports the clicks on its object, which then go no further up.</summary>
public sealed class InputPointerWrapper : Component, IPointerClickHandler
{
    public event Action<PointerEvent>? OnClick;

    public void OnPointerClick(PointerEvent pointer) => OnClick?.Invoke(pointer);
}
