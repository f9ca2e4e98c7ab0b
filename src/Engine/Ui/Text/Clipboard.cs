using Rollendra.Engine.App;
using static SDL.SDL3;

namespace Rollendra.Engine.Ui;

/// <summary>The system's clipboard, or a private one if there is no window.</summary>
public static class Clipboard
{
    private static string privateText = "";

    public static string Text
    {
        get => Screen.Window == null ? privateText : SDL_GetClipboardText() ?? "";
        set
        {
            if (Screen.Window == null || !SDL_SetClipboardText(value)) privateText = value;
        }
    }
}
