namespace Rollendra.Engine.App;

/// <summary>The size of the drawn frames in pixels, and how they are shown. A headless host has a size too, to test layouts.</summary>
public static class Screen
{
    public static int Width { get; private set; } = 1280;
    public static int Height { get; private set; } = 720;

    /// <summary>What the display offers, largest first; empty without a window.</summary>
    public static IReadOnlyList<Resolution> Resolutions => Window?.Resolutions ?? [];

    /// <summary>How many times per second the display shows a new picture; 0 if unknown.</summary>
    public static float RefreshRate => Window?.RefreshRate ?? 0;

    /// <summary>The highest number of frames per second; 0 for no limit.</summary>
    public static int FrameRateCap { get; set; }

    public static bool FullScreen { get; private set; }

    public static bool VerticalSync
    {
        get => field;
        set
        {
            field = value;
            Window?.SetVerticalSync(value);
        }
    } = true;

    /// <summary>
    /// Only affects phones and tablets. Automatic allows both landscape orientations, depending on how the device is held.
    /// </summary>
    public static ScreenOrientation Orientation
    {
        get;
        set
        {
            field = value;
            var allowed = value == ScreenOrientation.Automatic ? "LandscapeLeft LandscapeRight" : value.ToString();
            if (Window != null) SDL.SDL3.SDL_SetHint(SDL.SDL3.SDL_HINT_ORIENTATIONS, allowed);
        }
    }

    /// <param name="resolution">If null, full screen uses the desktop's resolution, and a window keeps its size.</param>
    public static void SetFullScreen(bool on, Resolution? resolution = null)
    {
        FullScreen = on;
        Window?.SetFullScreen(on, resolution);
    }

    /// <summary>Keeps the display from going dark when nothing is touched for a while.</summary>
    public static void KeepAwake()
    {
        if (Window != null) SDL.SDL3.SDL_DisableScreenSaver();
    }

    /// <summary>Sets the size from this frame on.</summary>
    public static void Resize(int width, int height) => (Width, Height) = (Math.Max(1, width), Math.Max(1, height));

    internal static void Use(GameWindow? window) => Window = window;

    /// <summary>Null if the game runs without a window.</summary>
    internal static GameWindow? Window { get; private set; }
}
