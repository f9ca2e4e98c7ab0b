using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using SDL;

namespace Rollendra.Engine.Input;

public enum MouseButton { Left, Right, Middle, Back, Forward }

/// <summary>
/// The state of the mouse in this frame. Positions are in pixels from the lower left corner of the window. Touches are separate, see <see
/// cref="Touches"/>.
/// </summary>
public static class Mouse
{
    private static readonly ButtonStates buttons = new(Enum.GetValues<MouseButton>().Length);
    private static readonly Vector2[] pressedAt = new Vector2[Enum.GetValues<MouseButton>().Length];
    private static readonly Vector2[] releasedAt = new Vector2[Enum.GetValues<MouseButton>().Length];

    public static Vector2 Position { get; private set; }

    /// <summary>Movement in this frame. Also set while the cursor is locked.</summary>
    public static Vector2 Delta { get; private set; }

    /// <summary>Movement of the scroll wheel in notches. Up and right are positive.</summary>
    public static Vector2 Scroll { get; private set; }

    /// <summary>Number of quick clicks in a row: 1 for a single click, 2 for a double click, and so on.</summary>
    public static int ClickCount { get; private set; }

    /// <summary>Number of key events in this frame before the last button press.</summary>
    internal static int KeysBeforePress { get; private set; }

    public static bool IsDown(MouseButton button) => buttons.IsDown((int)button);

    public static bool WentDown(MouseButton button) => buttons.WentDown((int)button);

    public static bool WentUp(MouseButton button) => buttons.WentUp((int)button);

    /// <summary>Position of the last press. In a long frame, the mouse may have moved far since then.</summary>
    public static Vector2 PressedAt(MouseButton button) => pressedAt[(int)button];

    /// <summary>Position of the last release.</summary>
    public static Vector2 ReleasedAt(MouseButton button) => releasedAt[(int)button];

    public static void MoveTo(Vector2 position)
    {
        Delta += position - Position;
        Position = position;
    }

    /// <summary>Reports a movement without changing the position, as for a locked cursor.</summary>
    public static void MoveBy(Vector2 movement) => Delta += movement;

    public static void Press(MouseButton button, int clickCount = 1)
    {
        KeysBeforePress = Keyboard.Events.Count;
        ClickCount = clickCount;
        pressedAt[(int)button] = Position;
        buttons.Set((int)button, true);
    }

    public static void Release(MouseButton button)
    {
        releasedAt[(int)button] = Position;
        buttons.Set((int)button, false);
    }

    public static void Turn(Vector2 notches) => Scroll += notches;

    internal static void Handle(in SDL_MouseMotionEvent e)
    {
        if (Cursor.Locked) MoveBy(new Vector2(e.xrel, -e.yrel) * Density);
        else MoveTo(ToPixels(e.x, e.y));
    }

    internal static void Handle(in SDL_MouseButtonEvent e)
    {
        MouseButton? button = e.Button switch
        {
            SDLButton.SDL_BUTTON_LEFT => MouseButton.Left,
            SDLButton.SDL_BUTTON_RIGHT => MouseButton.Right,
            SDLButton.SDL_BUTTON_MIDDLE => MouseButton.Middle,
            SDLButton.SDL_BUTTON_X1 => MouseButton.Back,
            SDLButton.SDL_BUTTON_X2 => MouseButton.Forward,
            _ => null,
        };
        if (button is not { } known) return;

        // The first click into the window may come without a movement event.
        if (!Cursor.Locked) MoveTo(ToPixels(e.x, e.y));
        if (e.down) Press(known, e.clicks);
        else Release(known);
    }

    internal static void Handle(in SDL_MouseWheelEvent e) => Turn(new Vector2(e.x, e.y));

    internal static void EndFrame()
    {
        buttons.EndFrame();
        KeysBeforePress = 0;
        Delta = Scroll = Vector2.Zero;
    }

    internal static void Clear()
    {
        buttons.Clear();
        Position = Vector2.Zero;
        ClickCount = 0;
        EndFrame();
    }

    /// <summary>Resets the position to the middle of the screen, because a locked cursor stays there.</summary>
    internal static void Center() => Position = new Vector2(Screen.Width, Screen.Height) / 2;

    private static float Density => Screen.Window?.PixelDensity ?? 1;

    private static Vector2 ToPixels(float x, float y) => new(x * Density, Screen.Height - y * Density);
}
