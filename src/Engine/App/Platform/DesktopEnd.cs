using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Rollendra.Engine.App;

/// <summary>
/// Notices that the desktop session ends, and closes the program properly. On X11 and Windows, a callback reports this, and the program is
/// killed as soon as the callback returns, so everything is done inside it. Wayland only closes the connection, and its libraries may then
/// block the main thread for ever. So another thread waits for that, and ends the program.
/// </summary>
internal static unsafe partial class DesktopEnd
{
    /// <summary>Windows calls these WM_ENDSESSION and GWLP_WNDPROC.</summary>
    private const uint SessionEnds = 0x16;
    private const int WindowProcedure = -4;

    private static Action end = static () => { };

    /// <summary>The window's own procedure, which still handles all messages.</summary>
    private static nint oldProcedure;
    private static bool isEnding;

    /// <summary>
    /// Held by the thread that is running or ending the game, so that no other thread does so at the same time. Only used on Wayland.
    /// </summary>
    private static Lock? gameLock;

    public static void Watch(GameWindow window, Action end)
    {
        DesktopEnd.end = end;
        var properties = SDL_GetWindowProperties(window.Handle);
        if (SDL_GetCurrentVideoDriver() == "x11") OnConnectionLost(&LoseConnection);
        if (SDL_GetCurrentVideoDriver() == "wayland")
            WatchConnection(Descriptor(SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_WAYLAND_DISPLAY_POINTER, 0)));
        if (!OperatingSystem.IsWindows()) return;

        var handle = SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_WIN32_HWND_POINTER, 0);
        oldProcedure = Replace(handle, WindowProcedure, &Receive);
    }

    /// <summary>To be called before every call that waits for the desktop, with <see cref="LockGame"/> after it.</summary>
    public static void UnlockGame() => gameLock?.Exit();

    /// <summary>Never returns once the desktop has gone and the program is being ended.</summary>
    public static void LockGame() => gameLock?.Enter();

    /// <summary>Ends the game when the connection to the desktop closes.</summary>
    private static void WatchConnection(int connection)
    {
        gameLock = new Lock();
        gameLock.Enter();
        new Thread(() =>
        {
            // This is a "pollfd". The lower half is the descriptor. The upper half would name events to wait for, but a closed connection
            // is always reported.
            long watched = connection;
            const int noTimeout = -1;
            while (Poll(ref watched, 1, noTimeout) < 0)
            {
                // A signal has interrupted the waiting.
            }

            gameLock.Enter();
            end.NotifyAll();
            EndSignal.ExitNow(Application.ExitCode);
        })
        { IsBackground = true, Name = "Desktop's end" }.Start();
    }

    [LibraryImport("libwayland-client.so.0", EntryPoint = "wl_display_get_fd")]
    private static partial int Descriptor(nint display);

    [LibraryImport("libc", EntryPoint = "poll")]
    private static partial int Poll(ref long watched, nuint count, int milliseconds);

    [LibraryImport("libX11.so.6", EntryPoint = "XSetIOErrorHandler")]
    private static partial nint OnConnectionLost(delegate* unmanaged[Cdecl]<nint, int> handler);

    [LibraryImport("user32", EntryPoint = "SetWindowLongPtrW")]
    private static partial nint Replace(nint window, int index, delegate* unmanaged[Stdcall]<nint, uint, nint, nint, nint> procedure);

    [LibraryImport("user32", EntryPoint = "CallWindowProcW")]
    private static partial nint Call(nint procedure, nint window, uint message, nint first, nint second);

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int LoseConnection(nint display)
    {
        End();
        return 0;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvStdcall)])]
    private static nint Receive(nint window, uint message, nint first, nint second)
    {
        var isSessionEnding = message == SessionEnds && first != 0;
        if (isSessionEnding) End();
        return Call(oldProcedure, window, message, first, second);
    }

    private static void End()
    {
        // The code that ends the program may use the closed connection, which leads here again.
        if (!isEnding)
        {
            isEnding = true;
            end.NotifyAll();
        }

        Environment.Exit(Application.ExitCode);
    }
}
