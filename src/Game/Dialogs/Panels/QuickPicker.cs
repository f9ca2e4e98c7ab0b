using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Shows any panel at the position of the mouse. A click beside the panel closes and destroys it.</summary>
public sealed class QuickPicker : ContextDialog
{
    /// <summary>Position of the focused control if the user navigates with keys. The panel then opens there, not at the mouse.</summary>
    private readonly Vector2? focusedPosition =
        EventSystem.Navigating && EventSystem.Selected?.Transform is RectTransform selected
            ? Neighbours.PixelAreaOf(selected).Center
            : null;

    /// <param name="payload">The panel. Keeps its current size, unless one of its components is an <see cref="ILayoutSized"/>.</param>
    public void Show(Transform payload)
    {
        if (payload is RectTransform rect && payload.GetComponent<ILayoutSized>() is null) rect.Sized(rect.Size.x, rect.Size.y);
        Body = payload;
        Move(focusedPosition ?? Mouse.Position);
    }

    protected override void Awake() => OnBackgroundClicked += Close;
}
