using System.ComponentModel;
using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text.RegularExpressions;
using SDL;
using static SDL.SDL3;

namespace Rollendra.Engine.App;

/// <summary>Opens links, folders and native file dialogs.</summary>
public static unsafe class Desktop
{
    /// <summary>The dialog that is open. It may be answered on another thread.</summary>
    private static Question? open;

    /// <summary>Raised on the main thread if something couldn't be opened. This can be some frames after the request.</summary>
    public static event Action<DesktopFailure>? Failed;

    /// <summary>Shows a message box of the operating system, and waits until it is closed. Works without a game window.</summary>
    public static void ShowError(string message)
    {
        // X11's message box doesn't wrap lines, not even at the screen's edge. A long path may have no space where it could be broken.
        // So lines of more than 70 characters are broken, if possible after a space.
        var lines = Regex.Replace(message, "(?=.{71})(.{1,70} |.{70})", "$1\n");
        SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_ERROR, "Rollendra", lines, null);
    }

    /// <summary>Opens web addresses only, because an address from a downloaded file must not start a program.</summary>
    public static void OpenLink(string address)
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var uri) || uri.Scheme is not ("https" or "http"))
            throw new ArgumentException($"[{address}] is not a web address.", nameof(address));
        Open(uri.AbsoluteUri, "link", "web browser", address);
    }

    /// <summary>Shows a folder, or the folder of a file, in the file browser.</summary>
    public static void OpenFolder(string path)
    {
        var folder = Directory.Exists(path) ? path : Path.GetDirectoryName(path);
        if (Directory.Exists(folder)) Open(AddressOf(Path.GetFullPath(folder)), "folder", "file browser", folder);
        else TellFailed(new DesktopFailure("The folder doesn't exist.", path), SynchronizationContext.Current);
    }

    /// <summary>
    /// Windows can't open folders by URLs with escaped characters, so it gets the path. Without the separator at the end, it could start a
    /// program of the same name instead.
    /// </summary>
    private static string AddressOf(string folder) =>
        OperatingSystem.IsWindows() ? Path.Join(folder, @"\") : new Uri(folder).AbsoluteUri;

    /// <summary>Opens a URL in the desktop's default program for it. Tells the user if there is none.</summary>
    /// <param name="kind">"link" or "folder", for the error message.</param>
    /// <param name="program">"web browser" or "file browser", for the error message.</param>
    /// <param name="address">The link or path as the user knows it, for the error message.</param>
    private static void Open(string url, string kind, string program, string address)
    {
        var mainThread = SynchronizationContext.Current;

        // On Linux, SDL is only the fallback if xdg-open is missing.
        if (OperatingSystem.IsLinux() && StartXdgOpen(url, TellProgramMissing)) return;
        if (SDL_OpenURL(url)) return;
        if (OperatingSystem.IsLinux()) TellCantOpen("the program xdg-open is not installed");
        else TellProgramMissing();

        void TellProgramMissing() => TellCantOpen($"no {program} was found");

        void TellCantOpen(string reason) =>
            TellFailed(new DesktopFailure($"The {kind} can't be opened: {reason}.", address), mainThread);
    }

    /// <summary>
    /// Starts xdg-open. SDL would do this too, but doesn't notice if xdg-open finds no program for the address. Returns false if xdg-open
    /// is missing.
    /// </summary>
    private static bool StartXdgOpen(string url, Action failed)
    {
        const int noProgram = 3;
        const int programFailed = 4;
        var process = new Process { StartInfo = new ProcessStartInfo("xdg-open", [url]), EnableRaisingEvents = true };
        process.Exited += (_, _) =>
        {
            if (process.ExitCode is noProgram or programFailed) failed();
            process.Dispose();
        };
        try
        {
            return process.Start();
        }
        catch (Win32Exception)
        {
            process.Dispose();
            return false;
        }
    }

    private static void TellFailed(DesktopFailure failure, SynchronizationContext? mainThread) => mainThread?.Post(_ =>
    {
        EngineLog.Warning($"{failure.Reason} {failure.Address}");
        Failed?.Invoke(failure);
    }, null);

    /// <summary>Returns the chosen file, or null if the user has cancelled or no dialog could be opened.</summary>
    public static Task<string?> AskForFile(string title, string? folder, params FileKind[] kinds) =>
        FirstOf(Ask(SDL_FileDialogType.SDL_FILEDIALOG_OPENFILE, title, folder, kinds));

    /// <summary>Returns the chosen files. There are none if the user has cancelled or no dialog could be opened.</summary>
    public static Task<string[]> AskForFiles(string title, string? folder, params FileKind[] kinds) =>
        Ask(SDL_FileDialogType.SDL_FILEDIALOG_OPENFILE, title, folder, kinds, many: true);

    /// <summary>Returns the chosen folder, or null if the user has cancelled or no dialog could be opened.</summary>
    public static Task<string?> AskForFolder(string title, string? folder) =>
        FirstOf(Ask(SDL_FileDialogType.SDL_FILEDIALOG_OPENFOLDER, title, folder, []));

    private static Task<string?> FirstOf(Task<string[]> answer) =>
        answer.ContinueWith(chosen => chosen.Result.FirstOrDefault(), TaskScheduler.Default);

    /// <summary>Shows a file dialog. The answer is empty if the user cancels it, or if one is open already.</summary>
    private static Task<string[]> Ask(SDL_FileDialogType type, string title, string? folder, FileKind[] kinds, bool many = false)
    {
        // The game continues while a dialog is open, so the user may click on the button again. Right after the first click, this is no
        // error: the dialog may not be visible yet.
        if (open is { } other)
        {
            if (!other.IsOpening)
                TellFailed(new DesktopFailure("A file dialog is already open. It may be behind this window."), other.MainThread);
            return Task.FromResult<string[]>([]);
        }

        var question = new Question(kinds);
        open = question;

        var settings = SDL_CreateProperties();
        SDL_SetStringProperty(settings, SDL_PROP_FILE_DIALOG_TITLE_STRING, title);
        SDL_SetBooleanProperty(settings, SDL_PROP_FILE_DIALOG_MANY_BOOLEAN, many);

        // Without a separator at the end, some dialogs open the parent folder.
        if (folder != null) SDL_SetStringProperty(settings, SDL_PROP_FILE_DIALOG_LOCATION_STRING, Path.Join(folder, "/"));
        if (Screen.Window != null) SDL_SetPointerProperty(settings, SDL_PROP_FILE_DIALOG_WINDOW_POINTER, (nint)Screen.Window.Handle);
        SDL_SetPointerProperty(settings, SDL_PROP_FILE_DIALOG_FILTERS_POINTER, (nint)question.Filters);
        SDL_SetNumberProperty(settings, SDL_PROP_FILE_DIALOG_NFILTERS_NUMBER, kinds.Length);
        SDL_ShowFileDialogWithProperties(type, &Answered, 0, settings);
        SDL_DestroyProperties(settings);
        return question.Answer.Task;
    }

    /// <summary>Called by SDL when the user has answered or cancelled the dialog, or when none could open.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Answered(nint data, byte** files, int filter)
    {
        if (Interlocked.Exchange(ref open, null) is not { } question) return;

        // A missing list means that no dialog could be opened. If the user has cancelled, the list is empty, or contains an empty name
        // (zenity).
        if (files == null)
        {
            var advice = OperatingSystem.IsLinux() ? "Install zenity or a desktop portal (xdg-desktop-portal)." : SDL_GetError();
            TellFailed(new DesktopFailure($"No file dialog can be opened. {advice}"), question.MainThread);
        }

        var chosen = new List<string>();
        for (var file = files; file != null && *file != null; file++)
        {
            var isEmptyName = **file == 0;
            if (!isEmptyName) chosen.Add(Marshal.PtrToStringUTF8((nint)(*file))!);
        }

        question.Answer.SetResult([.. chosen]);
        question.Free();
    }

    /// <summary>
    /// A dialog that is open. Its filters are in native memory, because the dialog reads them until the user has answered.
    /// </summary>
    private sealed class Question
    {
        private const int OpeningMilliseconds = 3000;

        private readonly int count;
        private readonly long asked = Environment.TickCount64;

        public Question(FileKind[] kinds)
        {
            count = kinds.Length;
            Filters = (SDL_DialogFileFilter*)NativeMemory.Alloc((nuint)Math.Max(count, 1), (nuint)sizeof(SDL_DialogFileFilter));
            for (var i = 0; i < count; i++)
                Filters[i] = new SDL_DialogFileFilter { name = ToNative(kinds[i].Name), pattern = ToNative(kinds[i].Extensions) };
        }

        public TaskCompletionSource<string[]> Answer { get; } = new(TaskCreationOptions.RunContinuationsAsynchronously);

        public SynchronizationContext? MainThread { get; } = SynchronizationContext.Current;

        public SDL_DialogFileFilter* Filters { get; }

        /// <summary>
        /// True for the first seconds, because the dialog may not be visible yet. Further requests are ignored silently during this time.
        /// </summary>
        public bool IsOpening => Environment.TickCount64 - asked < OpeningMilliseconds;

        public void Free()
        {
            for (var i = 0; i < count; i++)
            {
                Marshal.FreeCoTaskMem((nint)Filters[i].name);
                Marshal.FreeCoTaskMem((nint)Filters[i].pattern);
            }

            NativeMemory.Free(Filters);
        }

        private static byte* ToNative(string text) => (byte*)Marshal.StringToCoTaskMemUTF8(text);
    }
}
