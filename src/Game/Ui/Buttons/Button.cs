using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>Something to click, without a look of its own.</summary>
public class Button : Selectable, IClickable, IPointerClickHandler, ISubmitHandler
{
    public event Action? OnClick;

    public void OnPointerClick(PointerEvent pointer)
    {
        if (pointer.IsPrimary && IsInteractable) Click(pointer);
    }

    public void OnSubmit(UiEvent data)
    {
        if (IsInteractable) Click(new PointerEvent());
    }

    protected virtual void Click(PointerEvent pointer) => OnClick?.Invoke();
}
