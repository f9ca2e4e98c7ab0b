using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Rollendra.Engine.App;

/// <summary>
/// Hears that the desktop goes away: the X server ends, or Windows ends the session. Both tell it by a call, and end the program as soon
/// as that returns. So all that is still to be done is done within the call.
/// </summary>
internal static unsafe partial class DesktopEnd
{
    private const uint SessionEnds = 0x16;
    private const int WindowProcedure = -4;

    private static Action end = static () => { };
    private static nint before;
    private static bool isEnding;

    public static void Hear(GameWindow window, Action end)
    {
        DesktopEnd.end = end;
        if (SDL_GetCurrentVideoDriver() == "x11") OnConnectionLost(&LoseConnection);
        if (!OperatingSystem.IsWindows()) return;

        var handle = SDL_GetPointerProperty(SDL_GetWindowProperties(window.Handle), SDL_PROP_WINDOW_WIN32_HWND_POINTER, 0);
        before = Replace(handle, WindowProcedure, &Receive);
    }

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
        // What ends may itself turn to the desktop that is gone.
        if (!isEnding)
        {
            isEnding = true;
            end.Tell();
        }

        Environment.Exit(Application.ExitCode);
    }
}
