using SDL;
using Silk.NET.OpenGL;
using static SDL.SDL3;

namespace Rollendra.Engine.App;

/// <summary>The window and its OpenGL context.</summary>
public sealed unsafe class GameWindow : IDisposable
{
    private readonly SDL_Window* window;
    private readonly SDL_GLContextState* context;

    public GameWindow(AppOptions options)
    {
        // The program handles signals itself. Closing the window must not raise a quit event, which is reserved for the end of the session.
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"u8);
        SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0"u8);
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO | SDL_InitFlags.SDL_INIT_EVENTS))
            throw new StartException($"Rollendra found no screen to play on ({SDL_GetError()}).");

        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, 24);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, 8);

        window = SDL_CreateWindow(options.Title, options.Width, options.Height,
            SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY);
        context = window == null ? null : SDL_GL_CreateContext(window);
        if (context == null)
        {
            var reason = SDL_GetError();
            SDL_Quit();
            throw new StartException($"Rollendra needs a graphics driver with OpenGL 3.3 ({reason}).");
        }

        Gl = GL.GetApi(name => SDL_GL_GetProcAddress(name));
        SetVerticalSync(Screen.VerticalSync);
        ReadSize();
        Screen.Use(this);
    }

    public GL Gl { get; }

    /// <summary>The native window, for cursors and text input.</summary>
    internal SDL_Window* Handle => window;

    /// <summary>Number of pixels per unit of the window system, in which mouse positions and window sizes are given.</summary>
    internal float PixelDensity => SDL_GetWindowPixelDensity(window);

    public bool Minimised
    {
        get
        {
            const SDL_WindowFlags invisible = SDL_WindowFlags.SDL_WINDOW_MINIMIZED | SDL_WindowFlags.SDL_WINDOW_HIDDEN;
            return (SDL_GetWindowFlags(window) & invisible) != 0;
        }
    }

    public float RefreshRate
    {
        get
        {
            var mode = SDL_GetCurrentDisplayMode(SDL_GetDisplayForWindow(window));
            return mode == null ? 0 : mode->refresh_rate;
        }
    }

    public IReadOnlyList<Resolution> Resolutions
    {
        get
        {
            var resolutions = new List<Resolution>();
            int count;
            var modes = SDL_GetFullscreenDisplayModes(SDL_GetDisplayForWindow(window), &count);
            for (var i = 0; modes != null && i < count; i++)
                resolutions.Add(new Resolution(modes[i]->w, modes[i]->h, modes[i]->refresh_rate));
            SDL_free(modes);
            return resolutions;
        }
    }

    /// <summary>Handles the events of the window itself, and passes all events on.</summary>
    public void ReadEvents(Action<SDL_Event> receive)
    {
        SDL_Event systemEvent;
        while (Poll(&systemEvent))
        {
            switch (systemEvent.Type)
            {
                case SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED:
                    Application.RequestQuit();
                    break;
                case SDL_EventType.SDL_EVENT_QUIT:
                    // On macOS, the application menu sends this event too. Elsewhere it means that the desktop session has ended, so the
                    // user can't be asked any more.
                    if (OperatingSystem.IsMacOS()) Application.RequestQuit();
                    else Application.Terminate();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
                    ReadSize();
                    break;
            }

            if (systemEvent.Type is SDL_EventType.SDL_EVENT_WINDOW_EXPOSED or SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED)
                NeedsRedraw = true;
            receive(systemEvent);
        }
    }

    /// <summary>
    /// True if the window's content was lost, for example because another window has covered it. It must be drawn again then.
    /// </summary>
    internal bool NeedsRedraw { get; private set; } = true;

    public void Show()
    {
        NeedsRedraw = false;
        DesktopEnd.UnlockGame();
        SDL_GL_SwapWindow(window);
        DesktopEnd.LockGame();
    }

    internal void SetVerticalSync(bool on) => SDL_GL_SetSwapInterval(on ? 1 : 0);

    /// <summary>
    /// Switches between window and full screen. Full screen uses the display's mode that is closest to the resolution, or the desktop's
    /// resolution if all modes are smaller.
    /// </summary>
    internal void SetFullScreen(bool on, Resolution? resolution)
    {
        // The offscreen driver has no screen to fill.
        if (SDL_GetCurrentVideoDriver() == "offscreen") return;

        SDL_DisplayMode mode;
        var display = SDL_GetDisplayForWindow(window);
        var hasMode = on && resolution != null
            && SDL_GetClosestFullscreenDisplayMode(display, resolution.Width, resolution.Height, resolution.RefreshRate, true, &mode);
        SDL_SetWindowFullscreenMode(window, hasMode ? &mode : null);
        SDL_SetWindowFullscreen(window, on);
        if (on || resolution == null) return;

        // A window's size is in desktop units, which can be several pixels each. Resolutions are in pixels, except on macOS.
        var desktop = SDL_GetDesktopDisplayMode(display);
        var density = desktop == null || OperatingSystem.IsMacOS() ? 1 : desktop->pixel_density;
        SDL_SetWindowSize(window, (int)(resolution.Width / density), (int)(resolution.Height / density));

        // Centre the window. Otherwise it grows from its upper left corner, and may reach beyond the display.
        var middle = (int)(SDL_WINDOWPOS_CENTERED_MASK | (uint)display);
        SDL_SetWindowPosition(window, middle, middle);
    }

    private static bool Poll(SDL_Event* systemEvent)
    {
        DesktopEnd.UnlockGame();
        var hasEvent = SDL_PollEvent(systemEvent);
        DesktopEnd.LockGame();
        return hasEvent;
    }

    private void ReadSize()
    {
        int width, height;
        if (SDL_GetWindowSizeInPixels(window, &width, &height)) Screen.Resize(width, height);
    }

    public void Dispose()
    {
        Screen.Use(null);
        SDL_GL_DestroyContext(context);
        SDL_DestroyWindow(window);
        SDL_Quit();
    }
}
