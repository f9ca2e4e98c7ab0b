using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Rollendra.Engine.App;

/// <summary>
/// Closes the program properly when the desktop session ends. X11 and Windows call a callback, and kill the program as soon as it returns,
/// so everything is done inside it. Wayland only closes the connection, and its libraries may then block the main thread for ever. So
/// another thread waits for that, and ends the program.
/// </summary>
internal static unsafe partial class DesktopEnd
{
    /// <summary>WM_ENDSESSION and GWLP_WNDPROC of the Windows API.</summary>
    private const uint EndSessionMessage = 0x16;
    private const int WindowProcedureIndex = -4;

    private static Action end = static () => { };

    /// <summary>The window's own procedure, which still handles all messages.</summary>
    private static nint originalProcedure;
    private static bool isEnding;

    /// <summary>
    /// Held by the thread that is running or ending the game, so that no other thread does so at the same time. Only used on Wayland.
    /// </summary>
    private static Lock? gameLock;

    /// <summary>Calls <paramref name="end"/> when the desktop session ends.</summary>
    public static void Watch(GameWindow window, Action end)
    {
        DesktopEnd.end = end;
        var properties = SDL_GetWindowProperties(window.Handle);
        if (SDL_GetCurrentVideoDriver() == "x11") SetConnectionErrorHandler(&HandleConnectionError);
        if (SDL_GetCurrentVideoDriver() == "wayland")
            WatchConnection(GetDisplayDescriptor(SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_WAYLAND_DISPLAY_POINTER, 0)));
        if (!OperatingSystem.IsWindows()) return;

        var handle = SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_WIN32_HWND_POINTER, 0);
        originalProcedure = SetWindowLongPtr(handle, WindowProcedureIndex, &HandleMessage);
    }

    /// <summary>Call this before each function that waits for the desktop, and <see cref="LockGame"/> after it.</summary>
    public static void UnlockGame() => gameLock?.Exit();

    /// <summary>Never returns once another thread is ending the program.</summary>
    public static void LockGame() => gameLock?.Enter();

    /// <summary>Ends the game when the connection to the desktop closes.</summary>
    private static void WatchConnection(int connection)
    {
        // The calling thread runs the game, so it holds the lock from now on. It only releases it in UnlockGame().
        gameLock = new Lock();
        gameLock.Enter();
        new Thread(() =>
        {
            // No events have to be requested, because a closed connection is always reported.
            var watched = new PollDescriptor { File = connection };
            const int noTimeout = -1;
            while (Poll(ref watched, 1, noTimeout) < 0)
            {
                // Interrupted by a signal, so wait again.
            }

            // Waits until the main thread isn't running the game, and never releases the lock, so that it can't continue.
            gameLock.Enter();
            end.NotifyAll();
            EndSignal.ExitNow(Application.ExitCode);
        })
        { IsBackground = true, Name = "Desktop's end" }.Start();
    }

    [LibraryImport("libwayland-client.so.0", EntryPoint = "wl_display_get_fd")]
    private static partial int GetDisplayDescriptor(nint display);

    [LibraryImport("libc", EntryPoint = "poll")]
    private static partial int Poll(ref PollDescriptor watched, nuint count, int milliseconds);

    [LibraryImport("libX11.so.6", EntryPoint = "XSetIOErrorHandler")]
    private static partial nint SetConnectionErrorHandler(delegate* unmanaged[Cdecl]<nint, int> handler);

    [LibraryImport("user32", EntryPoint = "SetWindowLongPtrW")]
    private static partial nint SetWindowLongPtr(nint window, int index, delegate* unmanaged[Stdcall]<nint, uint, nint, nint, nint> value);

    [LibraryImport("user32", EntryPoint = "CallWindowProcW")]
    private static partial nint CallWindowProcedure(nint procedure, nint window, uint message, nint first, nint second);

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int HandleConnectionError(nint display)
    {
        End();
        return 0;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvStdcall)])]
    private static nint HandleMessage(nint window, uint message, nint first, nint second)
    {
        var isSessionEnding = message == EndSessionMessage && first != 0;
        if (isSessionEnding) End();
        return CallWindowProcedure(originalProcedure, window, message, first, second);
    }

    private static void End()
    {
        // The end callback may use the closed connection, which calls this method again.
        if (!isEnding)
        {
            isEnding = true;
            end.NotifyAll();
        }

        Environment.Exit(Application.ExitCode);
    }

    /// <summary>The "pollfd" of the C library.</summary>
    private struct PollDescriptor
    {
        public int File;
        public short RequestedEvents, ReturnedEvents;
    }
}
