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
        // The program handles signals itself. A quit event must mean that the desktop has gone, so closing the window doesn't raise one.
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

    /// <summary>For parts of the engine that call the window system themselves, such as cursors and text input.</summary>
    internal SDL_Window* Handle => window;

    /// <summary>How many pixels one unit of the window system has.</summary>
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

    /// <summary>Passes on the events since the last frame, and reacts to those of the window itself.</summary>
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
                    // On macOS, the program's menu sends this event too. Elsewhere the desktop has gone, and the user can't be asked.
                    if (OperatingSystem.IsMacOS()) Application.RequestQuit();
                    else Application.Terminate();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
                    ReadSize();
                    break;
            }

            if (systemEvent.Type is SDL_EventType.SDL_EVENT_WINDOW_EXPOSED or SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED)
                LostPicture = true;
            receive(systemEvent);
        }
    }

    /// <summary>
    /// Whether the window has to be drawn again even if nothing has changed, for example because another window has covered it.
    /// </summary>
    internal bool LostPicture { get; private set; } = true;

    public void Show()
    {
        LostPicture = false;
        DesktopEnd.UnlockGame();
        SDL_GL_SwapWindow(window);
        DesktopEnd.LockGame();
    }

    internal void SetVerticalSync(bool on) => SDL_GL_SetSwapInterval(on ? 1 : 0);

    /// <summary>Switches between a window and the full screen, in the given resolution if the display has it.</summary>
    internal void SetFullScreen(bool on, Resolution? resolution)
    {
        // Without a real screen, the window keeps its size.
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

        // The window grows from its corner, so it could reach beyond the display if it weren't centred.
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
