namespace Rollendra.Engine.Input;

/// <summary>
/// A key, identified by its label in the user's keyboard layout and not by its position. The names are shown to users and stored.
/// </summary>
public enum KeyCode
{
    None,
    A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    UpArrow, DownArrow, LeftArrow, RightArrow,
    Enter, Escape, Backspace, Tab, Space, Delete, Insert, Home, End, PageUp, PageDown,
    LeftShift, RightShift, LeftControl, RightControl, LeftAlt, RightAlt, LeftCommand, RightCommand,
    Minus, Plus, Equals, LeftBracket, RightBracket, Backslash, Slash, Semicolon, Quote, Backquote, Comma, Period, Hash, Less,
    Numpad0, Numpad1, Numpad2, Numpad3, Numpad4, Numpad5, Numpad6, Numpad7, Numpad8, Numpad9,
    NumpadPeriod, NumpadPlus, NumpadMinus, NumpadMultiply, NumpadDivide, NumpadEnter,
    CapsLock, NumLock, ScrollLock, PrintScreen, Pause, Menu,
    É,
}

/// <summary>The left and the right key count as the same modifier. Lock keys such as Caps Lock don't count.</summary>
[Flags]
public enum KeyModifiers { None = 0, Shift = 1, Control = 2, Alt = 4, Command = 8 }
