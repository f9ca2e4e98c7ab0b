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
    private const uint SessionEnds = 0x16;
    private const int WindowProcedure = -4;

    private static Action end = static () => { };
    private static nint before;
    private static bool isEnding;

    /// <summary>
    /// Held by the thread that is running or ending the game, so that no other thread does so at the same time. Only used on Wayland.
    /// </summary>
    private static Lock? turn;

    public static void Hear(GameWindow window, Action end)
    {
        DesktopEnd.end = end;
        var properties = SDL_GetWindowProperties(window.Handle);
        if (SDL_GetCurrentVideoDriver() == "x11") OnConnectionLost(&LoseConnection);
        if (SDL_GetCurrentVideoDriver() == "wayland")
            Watch(Descriptor(SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_WAYLAND_DISPLAY_POINTER, 0)));
        if (!OperatingSystem.IsWindows()) return;

        before = Replace(SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_WIN32_HWND_POINTER, 0), WindowProcedure, &Receive);
    }

    /// <summary>To be called before every call that waits for the desktop, with <see cref="GoOn"/> after it.</summary>
    public static void LetGo() => turn?.Exit();

    /// <summary>Never returns once the desktop has gone and the program is being ended.</summary>
    public static void GoOn() => turn?.Enter();

    private static void Watch(int connection)
    {
        turn = new Lock();
        turn.Enter();
        new Thread(() =>
        {
            // The lower half is the descriptor. The upper half would name events to wait for, but a closed connection is always reported.
            long watched = connection;
            while (Poll(ref watched, 1, -1) < 0) { }

            turn.Enter();
            end.Tell();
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
    private static partial nint Replace(nint window, int what, delegate* unmanaged[Stdcall]<nint, uint, nint, nint, nint> procedure);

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
        if (message == SessionEnds && first != 0) End();
        return Call(before, window, message, first, second);
    }

    private static void End()
    {
        // The code that ends the program may use the closed connection, which leads here again.
        if (!isEnding)
        {
            isEnding = true;
            end.Tell();
        }

        Environment.Exit(Application.ExitCode);
    }
}
