using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Ui;

/// <summary>Passes the frame's mouse, touch and keyboard input to the interface.</summary>
internal static class DeviceReader
{
    /// <summary>The ids are those of <see cref="PointerEvent.PointerId"/>.</summary>
    private static readonly (MouseButton Button, int Id)[] buttons =
        [(MouseButton.Left, -1), (MouseButton.Right, -2), (MouseButton.Middle, -3)];
    private static Vector2 lastPosition;
    private static bool wasLocked;

    public static void Read()
    {
        // Keys that were typed before a click belong to the field that had the focus then.
        var keysBeforeClick = Mouse.KeysBeforePress;
        for (var i = 0; i < keysBeforeClick; i++) EventSystem.Feed(Keyboard.Events[i]);
        ReadMouse();
        for (var i = 0; i < Touches.All.Count; i++) ReadTouch(Touches.All[i]);
        for (var i = keysBeforeClick; i < Keyboard.Events.Count; i++) EventSystem.Feed(Keyboard.Events[i]);
    }

    /// <summary>Reports what the mouse did in this frame, in the order in which it happened.</summary>
    private static void ReadMouse()
    {
        if (Cursor.Locked)
        {
            // A locked cursor points at nothing, though it still has a position.
            if (!wasLocked) EventSystem.Feed(new PointerInput(PointerAction.Leave, lastPosition));
            wasLocked = true;
            return;
        }

        var position = Mouse.Position;
        var mayHaveMoved = wasLocked || position != lastPosition;
        wasLocked = false;
        lastPosition = position;
        foreach (var (button, id) in buttons)
        {
            // If the button was both pressed and released in this frame, its current state tells which came last.
            var release = new PointerInput(PointerAction.Release, Mouse.ReleasedAt(button), id);
            if (Mouse.WentUp(button) && Mouse.IsDown(button)) EventSystem.Feed(release);
            if (Mouse.WentDown(button)) EventSystem.Feed(new PointerInput(PointerAction.Press, Mouse.PressedAt(button), id));
            if (Mouse.WentUp(button) && !Mouse.IsDown(button)) EventSystem.Feed(release);

            // In a long frame, the mouse may have moved on since the click.
            mayHaveMoved |= Mouse.WentDown(button) || Mouse.WentUp(button);
        }

        if (mayHaveMoved) EventSystem.Feed(new PointerInput(PointerAction.Move, position));
        if (Mouse.Scroll != Vector2.Zero) EventSystem.Feed(new PointerInput(PointerAction.Scroll, position, Scroll: Mouse.Scroll));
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
        lastPosition = Vector2.Zero;
        wasLocked = false;
    }
}
