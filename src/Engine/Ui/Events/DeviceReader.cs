using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Ui;

/// <summary>Tells the interface what mouse, fingers and keyboard did in this frame.</summary>
internal static class DeviceReader
{
    private static readonly (MouseButton Button, int Id)[] buttons =
        [(MouseButton.Left, -1), (MouseButton.Right, -2), (MouseButton.Middle, -3)];
    private static Vector2 mouse;
    private static bool locked;

    public static void Read()
    {
        // Keys that were typed before a click belong to the field that had the focus then.
        var typed = Mouse.KeysBeforePress;
        for (var i = 0; i < typed; i++) EventSystem.Feed(Keyboard.Events[i]);
        ReadMouse();
        for (var i = 0; i < Touches.All.Count; i++) ReadTouch(Touches.All[i]);
        for (var i = typed; i < Keyboard.Events.Count; i++) EventSystem.Feed(Keyboard.Events[i]);
    }

    private static void ReadMouse()
    {
        if (Cursor.Locked)
        {
            // A locked cursor points at nothing, though it still has a position.
            if (!locked) EventSystem.Feed(new PointerInput(PointerAction.Leave, mouse));
            locked = true;
            return;
        }

        var moved = locked || Mouse.Position != mouse;
        locked = false;
        mouse = Mouse.Position;
        foreach (var (button, id) in buttons)
        {
            var release = new PointerInput(PointerAction.Release, Mouse.ReleasedAt(button), id);
            if (Mouse.WentUp(button) && Mouse.IsDown(button)) EventSystem.Feed(release);
            if (Mouse.WentDown(button)) EventSystem.Feed(new PointerInput(PointerAction.Press, Mouse.PressedAt(button), id));
            if (Mouse.WentUp(button) && !Mouse.IsDown(button)) EventSystem.Feed(release);
            moved |= Mouse.WentDown(button) || Mouse.WentUp(button);
        }

        // In a long frame, the mouse may have moved on since the click.
        if (moved) EventSystem.Feed(new PointerInput(PointerAction.Move, mouse));
        if (Mouse.Scroll != Vector2.Zero) EventSystem.Feed(new PointerInput(PointerAction.Scroll, mouse, Scroll: Mouse.Scroll));
    }

    private static void ReadTouch(Touch touch)
    {
        switch (touch.Phase)
        {
            case TouchPhase.Began:
                EventSystem.Feed(new PointerInput(PointerAction.Press, touch.Position, touch.Id));
                break;
            case TouchPhase.Moved:
                EventSystem.Feed(new PointerInput(PointerAction.Move, touch.Position, touch.Id));
                break;
            case TouchPhase.Ended:
                EventSystem.Feed(new PointerInput(PointerAction.Release, touch.Position, touch.Id));
                break;
        }
    }

    public static void Clear()
    {
        mouse = Vector2.Zero;
        locked = false;
    }
}
