using Rollendra.Engine.App;
using static SDL.SDL3;

namespace Rollendra.Engine.Ui;

/// <summary>The system's clipboard; without a window one of our own.</summary>
public static class Clipboard
{
    private static string own = "";

    public static string Text
    {
        get => Screen.Window == null ? own : SDL_GetClipboardText() ?? "";
        set
        {
            if (Screen.Window == null || !SDL_SetClipboardText(value)) own = value;
        }
    }
}
