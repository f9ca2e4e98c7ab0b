/*
 * Translates a pressed key in up to three steps: by ranges of consecutive key codes, then by a
 * table of single keys, and finally by the key's position if it is a letter key. The public Find
 * runs them all and returns None if they fail. The private one does the first two.
 */
using SDL;
using static SDL.SDL_Keycode;
using static SDL.SDL_Scancode;

namespace Rollendra.Engine.Input;

/// <summary>Converts SDL's key codes to <see cref="KeyCode"/>.</summary>
internal static class KeyTable
{
    /// <summary>
    /// Holds the keys that the ranges in Find don't cover. Numpad0 is here because SDL numbers it
    /// after keypad 9, not before 1. Two SDL keys may share a result, as both decimal keys of the
    /// keypad do.
    /// </summary>
    private static readonly Dictionary<SDL_Keycode, KeyCode> table = new()
    {
        [SDLK_UP] = KeyCode.UpArrow,
        [SDLK_DOWN] = KeyCode.DownArrow,
        [SDLK_LEFT] = KeyCode.LeftArrow,
        [SDLK_RIGHT] = KeyCode.RightArrow,
        [SDLK_RETURN] = KeyCode.Enter,
        [SDLK_ESCAPE] = KeyCode.Escape,
        [SDLK_BACKSPACE] = KeyCode.Backspace,
        [SDLK_TAB] = KeyCode.Tab,
        [SDLK_SPACE] = KeyCode.Space,
        [SDLK_DELETE] = KeyCode.Delete,
        [SDLK_INSERT] = KeyCode.Insert,
        [SDLK_HOME] = KeyCode.Home,
        [SDLK_END] = KeyCode.End,
        [SDLK_PAGEUP] = KeyCode.PageUp,
        [SDLK_PAGEDOWN] = KeyCode.PageDown,
        [SDLK_LSHIFT] = KeyCode.LeftShift,
        [SDLK_RSHIFT] = KeyCode.RightShift,
        [SDLK_LCTRL] = KeyCode.LeftControl,
        [SDLK_RCTRL] = KeyCode.RightControl,
        [SDLK_LALT] = KeyCode.LeftAlt,
        [SDLK_RALT] = KeyCode.RightAlt,
        [SDLK_MODE] = KeyCode.RightAlt,
        [SDLK_LGUI] = KeyCode.LeftCommand,
        [SDLK_RGUI] = KeyCode.RightCommand,
        [SDLK_MINUS] = KeyCode.Minus,
        [SDLK_PLUS] = KeyCode.Plus,
        [SDLK_EQUALS] = KeyCode.Equals,
        [SDLK_LEFTBRACKET] = KeyCode.LeftBracket,
        [SDLK_RIGHTBRACKET] = KeyCode.RightBracket,
        [SDLK_BACKSLASH] = KeyCode.Backslash,
        [SDLK_SLASH] = KeyCode.Slash,
        [SDLK_SEMICOLON] = KeyCode.Semicolon,
        [SDLK_APOSTROPHE] = KeyCode.Quote,
        [SDLK_GRAVE] = KeyCode.Backquote,
        [SDLK_COMMA] = KeyCode.Comma,
        [SDLK_PERIOD] = KeyCode.Period,
        [SDLK_HASH] = KeyCode.Hash,
        [SDLK_LESS] = KeyCode.Less,
        [(SDL_Keycode)'é'] = KeyCode.É,
        [SDLK_KP_0] = KeyCode.Numpad0,
        [SDLK_KP_PERIOD] = KeyCode.NumpadPeriod,
        [SDLK_KP_COMMA] = KeyCode.NumpadPeriod,
        [SDLK_KP_PLUS] = KeyCode.NumpadPlus,
        [SDLK_KP_MINUS] = KeyCode.NumpadMinus,
        [SDLK_KP_MULTIPLY] = KeyCode.NumpadMultiply,
        [SDLK_KP_DIVIDE] = KeyCode.NumpadDivide,
        [SDLK_KP_ENTER] = KeyCode.NumpadEnter,
        [SDLK_CAPSLOCK] = KeyCode.CapsLock,
        [SDLK_NUMLOCKCLEAR] = KeyCode.NumLock,
        [SDLK_SCROLLLOCK] = KeyCode.ScrollLock,
        [SDLK_PRINTSCREEN] = KeyCode.PrintScreen,
        [SDLK_PAUSE] = KeyCode.Pause,
        [SDLK_APPLICATION] = KeyCode.Menu,
    };

    /// <summary>
    /// Finds the key code. Letters that <see cref="KeyCode"/> lacks, such as Cyrillic ones, are replaced by the letter in the same place on
    /// an American keyboard.
    /// </summary>
    public static KeyCode Find(SDL_Keycode key, SDL_Scancode scancode)
    {
        var found = Find(key);
        var isLetter = scancode is >= SDL_SCANCODE_A and <= SDL_SCANCODE_Z;
        // The label wins over the position: on a French keyboard, the key in the place of Q gives
        // A. Only if the label is unknown, such as й in that same place, does the position count:
        // Q is 16 after A, so the result is KeyCode.A + 16 = Q.
        return found == KeyCode.None && isLetter ? KeyCode.A + (scancode - SDL_SCANCODE_A) : found;
    }

    /// <summary>
    /// The arithmetic needs each range to be consecutive and in the same order in KeyCode: SDLK_C
    /// is 2 after SDLK_A, so it gives KeyCode.A + 2 = C. A key missing from the table gives the
    /// enum's zero value, so None has to stay first.
    /// </summary>
    private static KeyCode Find(SDL_Keycode key) => key switch
    {
        >= SDLK_A and <= SDLK_Z => KeyCode.A + (int)(key - SDLK_A),
        >= SDLK_0 and <= SDLK_9 => KeyCode.Digit0 + (int)(key - SDLK_0),
        >= SDLK_F1 and <= SDLK_F12 => KeyCode.F1 + (int)(key - SDLK_F1),
        >= SDLK_KP_1 and <= SDLK_KP_9 => KeyCode.Numpad1 + (int)(key - SDLK_KP_1),
        _ => table.GetValueOrDefault(key),
    };
}
