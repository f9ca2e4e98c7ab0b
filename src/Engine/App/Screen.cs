namespace Rollendra.Engine.App;

/// <summary>
/// Size of the frames in pixels, and display settings. They also have values if there is no window, so that layouts can be tested.
/// </summary>
public static class Screen
{
    public static int Width { get; private set; } = 1280;
    public static int Height { get; private set; } = 720;

    /// <summary>The display's full-screen modes, largest first. Empty without a window.</summary>
    public static IReadOnlyList<Resolution> Resolutions => Window?.Resolutions ?? [];

    /// <summary>Refresh rate of the display in hertz; 0 if unknown.</summary>
    public static float RefreshRate => Window?.RefreshRate ?? 0;

    /// <summary>Maximum number of frames per second; 0 for no limit.</summary>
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

    /// <summary>Prevents the display from switching off while the user touches nothing.</summary>
    public static void KeepAwake()
    {
        if (Window != null) SDL.SDL3.SDL_DisableScreenSaver();
    }

    public static void Resize(int width, int height) => (Width, Height) = (Math.Max(1, width), Math.Max(1, height));

    internal static void Use(GameWindow? window) => Window = window;

    /// <summary>Null if the game runs without a window.</summary>
    internal static GameWindow? Window { get; private set; }
}
