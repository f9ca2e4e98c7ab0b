using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Selects the text field on the same object after a double click.</summary>
public sealed class MultipleClickSelect : Component, IPointerClickHandler
{
    public int clickCount = 2;

    public void OnPointerClick(PointerEvent pointer)
    {
        if (pointer.ClickCount != clickCount) return;
        EventSystem.Select(null);
        GetComponent<TextField>()?.Select();
    }
}
