using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Rollendra.Engine.App;

/// <summary>A line in the list of file kinds of a dialog.</summary>
/// <param name="Extensions">Without dots, with semicolons between them; "*" for all files.</param>
public sealed record FileKind(string Name, string Extensions);

/// <summary>What the program asks of the desktop around it: links, folders and the native file dialogs.</summary>
public static unsafe class Desktop
{
    private static readonly Dictionary<nint, Question> open = [];
    private static nint lastQuestion;

    /// <summary>Only web addresses: a text from a downloaded file must not start a program.</summary>
    public static void OpenLink(string address)
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var uri) || uri.Scheme is not ("https" or "http"))
            throw new ArgumentException($"[{address}] is not a web address.", nameof(address));
        Open(uri);
    }

    /// <summary>Shows a folder, or the folder of a file, in the file browser.</summary>
    public static void OpenFolder(string path)
    {
        var folder = Directory.Exists(path) ? path : Path.GetDirectoryName(path);
        if (folder != null && Directory.Exists(folder)) Open(new Uri(Path.GetFullPath(folder)));
    }

    private static void Open(Uri what)
    {
        if (!SDL_OpenURL(what.AbsoluteUri)) EngineLog.Warning($"{what} can't be opened: {SDL_GetError()}");
    }

    /// <summary>The chosen file; null when the user cancelled or there is no dialog on this machine.</summary>
    public static Task<string?> AskForFile(string title, string? folder, params FileKind[] kinds) =>
        First(Ask(SDL_FileDialogType.SDL_FILEDIALOG_OPENFILE, title, folder, kinds));

    /// <summary>The chosen files; none when the user cancelled or there is no dialog on this machine.</summary>
    public static Task<string[]> AskForFiles(string title, string? folder, params FileKind[] kinds) =>
        Ask(SDL_FileDialogType.SDL_FILEDIALOG_OPENFILE, title, folder, kinds, many: true);

    /// <summary>The chosen folder; null when the user cancelled or there is no dialog on this machine.</summary>
    public static Task<string?> AskForFolder(string title, string? folder) =>
        First(Ask(SDL_FileDialogType.SDL_FILEDIALOG_OPENFOLDER, title, folder, []));

    private static Task<string?> First(Task<string[]> answer) =>
        answer.ContinueWith(chosen => chosen.Result.FirstOrDefault(), TaskScheduler.Default);

    private static Task<string[]> Ask(SDL_FileDialogType type, string title, string? folder, FileKind[] kinds, bool many = false)
    {
        var question = new Question(kinds);
        nint number;
        lock (open) open[number = ++lastQuestion] = question;

        var settings = SDL_CreateProperties();
        SDL_SetStringProperty(settings, SDL_PROP_FILE_DIALOG_TITLE_STRING, title);
        SDL_SetBooleanProperty(settings, SDL_PROP_FILE_DIALOG_MANY_BOOLEAN, many);

        // Without the last separator some dialogs open the folder above.
        if (folder != null) SDL_SetStringProperty(settings, SDL_PROP_FILE_DIALOG_LOCATION_STRING, Path.Join(folder, "/"));
        if (Screen.Window != null) SDL_SetPointerProperty(settings, SDL_PROP_FILE_DIALOG_WINDOW_POINTER, (nint)Screen.Window.Handle);
        SDL_SetPointerProperty(settings, SDL_PROP_FILE_DIALOG_FILTERS_POINTER, (nint)question.Filters);
        SDL_SetNumberProperty(settings, SDL_PROP_FILE_DIALOG_NFILTERS_NUMBER, kinds.Length);
        SDL_ShowFileDialogWithProperties(type, &Answered, number, settings);
        SDL_DestroyProperties(settings);
        return question.Answer.Task;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Answered(nint number, byte** files, int filter)
    {
        Question? question;
        lock (open)
            if (!open.Remove(number, out question)) return;

        var chosen = new List<string>();
        for (var file = files; file != null && *file != null; file++) chosen.Add(Marshal.PtrToStringUTF8((nint)(*file))!);
        question.Answer.SetResult([.. chosen]);
        question.Free();
    }

    /// <summary>A dialog that is open. It reads its filters until it is answered.</summary>
    private sealed class Question
    {
        private readonly int count;

        public Question(FileKind[] kinds)
        {
            count = kinds.Length;
            Filters = (SDL_DialogFileFilter*)NativeMemory.Alloc((nuint)Math.Max(count, 1), (nuint)sizeof(SDL_DialogFileFilter));
            for (var i = 0; i < count; i++)
                Filters[i] = new SDL_DialogFileFilter { name = Text(kinds[i].Name), pattern = Text(kinds[i].Extensions) };
        }

        public TaskCompletionSource<string[]> Answer { get; } = new(TaskCreationOptions.RunContinuationsAsynchronously);

        public SDL_DialogFileFilter* Filters { get; }

        public void Free()
        {
            for (var i = 0; i < count; i++)
            {
                Marshal.FreeCoTaskMem((nint)Filters[i].name);
                Marshal.FreeCoTaskMem((nint)Filters[i].pattern);
            }

            NativeMemory.Free(Filters);
        }

        private static byte* Text(string text) => (byte*)Marshal.StringToCoTaskMemUTF8(text);
    }
}
