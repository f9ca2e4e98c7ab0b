using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>A control that does something when it is clicked. It has no graphics of its own.</summary>
public class Button : Selectable, IClickable, IPointerClickHandler, ISubmitHandler
{
    public event Action? OnClick;

    /// <summary>For buttons that appear where another one was: they ignore the second click of a double click on that one.</summary>
    [field: Stored]
    public bool IgnoresSlips { get; set; }

    /// <summary>For buttons that create or delete something: a double click does it only once.</summary>
    [field: Stored]
    public bool ActsOnce { get; set; }

    public void OnPointerClick(PointerEvent pointer)
    {
        if ((IgnoresSlips && pointer.IsSlip) || (ActsOnce && pointer.IsQuickRepeat)) return;
        if (pointer.IsPrimary && IsInteractable) Click(pointer);
    }

    public void OnSubmit(UiEvent data)
    {
        if (IsInteractable) Click(new PointerEvent());
    }

    protected virtual void Click(PointerEvent pointer) => OnClick?.Invoke();
}
