using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Shows any panel at the pointer, until a click beside it ends both.</summary>
public sealed class QuickPicker : ContextDialog
{
    /// <summary>Whoever works with keys looks at the focus, not at the mouse.</summary>
    private readonly Vector2? focus =
        EventSystem.Navigating && EventSystem.Selected?.Transform is RectTransform selected ? Neighbours.AreaOf(selected).Center : null;

    /// <param name="payload">One that tells layouts nothing keeps its size.</param>
    public void Show(Transform payload)
    {
        if (payload is RectTransform rect && payload.GetComponent<ILayoutSized>() is null) rect.Sized(rect.Size.x, rect.Size.y);
        Body = payload;
        Move(focus ?? Mouse.Position);
    }

    protected override void Awake() => OnBackgroundClicked += Close;
}
