using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using SDL;
using static SDL.SDL3;

namespace Rollendra.Engine.Input;

/// <summary>The mouse cursor. It can have an image, be hidden, or be locked to the middle of the window.</summary>
public static unsafe class Cursor
{
    private static readonly Dictionary<(Texture2D Picture, int Version, Vector2 HotSpot), nint> cursors = [];

    public static bool Visible
    {
        get => field;
        set
        {
            field = value;
            Apply();
        }
    } = true;

    /// <summary>A locked cursor is always hidden, and the mouse reports only its movement.</summary>
    public static bool Locked
    {
        get => field;
        set
        {
            if (field == value) return;
            field = value;
            Mouse.Center();
            if (!value) MoveToMiddle();
            Apply();
        }
    }

    /// <summary>
    /// Sets the cursor's image, or restores the system's arrow if it is null. The hot spot is in pixels from the upper left corner.
    /// </summary>
    public static void SetPicture(Texture2D? picture, Vector2 hotSpot = default)
    {
        if (Screen.Window == null) return;
        SDL_SetCursor(picture == null ? SDL_GetDefaultCursor() : FindOrCreate(picture, hotSpot));
    }

    internal static void Clear()
    {
        Visible = true;
        Locked = false;
        SetPicture(null);
        foreach (var cursor in cursors.Values) SDL_DestroyCursor((SDL_Cursor*)cursor);
        cursors.Clear();
    }

    /// <summary>
    /// Moves the system's cursor to the middle of the window. By default, an unlocked cursor returns to where it was locked. If the window
    /// has shrunk since then, this may be outside of it, and X11 then grabs and releases the cursor endlessly.
    /// </summary>
    private static void MoveToMiddle()
    {
        if (Screen.Window is not { } window) return;
        int width, height;
        if (SDL_GetWindowSize(window.Handle, &width, &height)) SDL_WarpMouseInWindow(window.Handle, width / 2f, height / 2f);
    }

    private static void Apply()
    {
        if (Screen.Window is not { } window) return;
        SDL_SetWindowRelativeMouseMode(window.Handle, Locked);
        if (Visible && !Locked) SDL_ShowCursor();
        else SDL_HideCursor();
    }

    /// <summary>Returns the system cursor for an image.</summary>
    private static SDL_Cursor* FindOrCreate(Texture2D picture, Vector2 hotSpot)
    {
        var key = (picture, picture.Version, hotSpot);
        if (cursors.TryGetValue(key, out var cached)) return (SDL_Cursor*)cached;

        // Textures start with the lowest row, but cursor surfaces with the highest.
        var rowLength = picture.Width * 4;
        var pixels = new byte[picture.Pixels.Length];
        for (var y = 0; y < picture.Height; y++)
        {
            var row = picture.Pixels.AsSpan(y * rowLength, rowLength);
            row.CopyTo(pixels.AsSpan((picture.Height - 1 - y) * rowLength));
        }

        SDL_Cursor* cursor;
        fixed (byte* start = pixels)
        {
            var surface =
                SDL_CreateSurfaceFrom(picture.Width, picture.Height, SDL_PixelFormat.SDL_PIXELFORMAT_ABGR8888, (nint)start, rowLength);
            cursor = SDL_CreateColorCursor(surface, (int)hotSpot.x, (int)hotSpot.y);
            SDL_DestroySurface(surface);
        }

        if (cursor == null) return SDL_GetDefaultCursor();
        cursors[key] = (nint)cursor;
        return cursor;
    }
}
