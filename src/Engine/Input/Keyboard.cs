using Rollendra.Engine.App;
using SDL;
using static SDL.SDL3;

namespace Rollendra.Engine.Input;

/// <summary>The state of the keyboard in this frame. Tests and tools can simulate keys here.</summary>
public static class Keyboard
{
    private static readonly ButtonStates keys = new(Enum.GetValues<KeyCode>().Length);
    private static readonly List<KeyEvent> events = [];
    private static readonly Dictionary<SDL_Scancode, KeyCode> heldKeys = [];

    /// <summary>Set while a text field has the focus. The game doesn't receive keys then.</summary>
    public static bool TextFieldActive
    {
        get => field;
        set
        {
            if (field == value) return;
            field = value;
            if (value) InputGate.Close();
            else InputGate.Open();
            ReceiveText(value);
        }
    }

    /// <summary>Raised when the user has switched to another keyboard layout.</summary>
    public static event Action? LayoutChanged;

    /// <summary>
    /// All key events of this frame, in order. They are meant for the interface, so they aren't blocked by the <see cref="InputGate"/>.
    /// </summary>
    public static IReadOnlyList<KeyEvent> Events => events;

    public static KeyModifiers Modifiers =>
        ModifierIfDown(KeyCode.LeftShift, KeyModifiers.Shift) | ModifierIfDown(KeyCode.LeftControl, KeyModifiers.Control)
        | ModifierIfDown(KeyCode.LeftAlt, KeyModifiers.Alt) | ModifierIfDown(KeyCode.LeftCommand, KeyModifiers.Command);

    /// <summary>Returns false while the <see cref="InputGate"/> is closed.</summary>
    public static bool IsDown(KeyCode key) => !InputGate.IsClosed && keys.IsDown((int)key);

    public static bool WentDown(KeyCode key) => !InputGate.IsClosed && keys.WentDown((int)key);

    public static bool WentUp(KeyCode key) => !InputGate.IsClosed && keys.WentUp((int)key);

    internal static ButtonStates Keys => keys;

    /// <summary>
    /// Returns the key that is in the place of the given letter on an American keyboard. Keys without a letter are returned unchanged.
    /// Tests replace this function to simulate other layouts.
    /// </summary>
    public static Func<KeyCode, KeyCode> KeyAtPositionOf { get; set; } = FindInLayout;

    public static void Press(KeyCode key)
    {
        var repeated = keys.IsDown((int)key);
        keys.Set((int)key, true);
        events.Add(new KeyEvent(key, true, repeated, Modifiers));
    }

    public static void Release(KeyCode key)
    {
        keys.Set((int)key, false);
        events.Add(new KeyEvent(key, false, false, Modifiers));
    }

    public static void Type(string text) => events.Add(new KeyEvent(KeyCode.None, true, false, Modifiers, text));

    internal static void Handle(in SDL_KeyboardEvent e)
    {
        if (e.down)
        {
            var key = KeyTable.Find(e.key, e.scancode);
            if (key == KeyCode.None) return;
            heldKeys[e.scancode] = key;
            Press(key);
        }
        else if (heldKeys.Remove(e.scancode, out var key))
        {
            // Release the key that was pressed, even if the layout has changed since then.
            Release(key);
        }
    }

    internal static void ChangeLayout() => LayoutChanged.NotifyAll();

    internal static void EndFrame()
    {
        keys.EndFrame();
        events.Clear();
    }

    internal static void Clear()
    {
        TextFieldActive = false;
        keys.Clear();
        heldKeys.Clear();
        KeyAtPositionOf = FindInLayout;
        EndFrame();
    }

    private static KeyCode FindInLayout(KeyCode letter)
    {
        if (letter is < KeyCode.A or > KeyCode.Z) return letter;
        var scancode = SDL_Scancode.SDL_SCANCODE_A + (letter - KeyCode.A);
        return KeyTable.Find(SDL_GetKeyFromScancode(scancode, SDL_Keymod.SDL_KMOD_NONE, true), scancode);
    }

    /// <summary>Turns text events on or off. They contain the typed text, with dead keys such as ^ already combined with letters.</summary>
    private static unsafe void ReceiveText(bool on)
    {
        if (Screen.Window is not { } window) return;
        if (on) SDL_StartTextInput(window.Handle);
        else SDL_StopTextInput(window.Handle);
    }

    /// <param name="left">The modifier's left key. The right one follows it in <see cref="KeyCode"/>.</param>
    private static KeyModifiers ModifierIfDown(KeyCode left, KeyModifiers modifier)
    {
        var right = left + 1;
        return keys.IsDown((int)left) || keys.IsDown((int)right) ? modifier : KeyModifiers.None;
    }
}
