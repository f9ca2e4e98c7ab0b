using SDL;
using static SDL.SDL3;

namespace Rollendra.Engine.App;

/// <summary>What the program asks of the desktop around it: links, folders and the native file dialogs.</summary>
public static unsafe class Desktop
{
    private static readonly Dictionary<nint, TaskCompletionSource<string[]>> waiting = [];
    private static readonly Lock guard = new();
    private static nint lastRequest;

    /// <summary>Only web addresses: a text from a downloaded file must not start a program.</summary>
    public static void OpenLink(string address)
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var uri) || uri.Scheme is not ("https" or "http"))
            throw new ArgumentException($"[{address}] is not a web address.", nameof(address));
        SDL_OpenURL(uri.AbsoluteUri);
    }

    /// <summary>Shows a folder, or the folder of a file, in the file browser.</summary>
    public static void OpenFolder(string path)
    {
        var folder = Directory.Exists(path) ? path : Path.GetDirectoryName(path);
        if (folder != null && Directory.Exists(folder)) SDL_OpenURL(new Uri(Path.GetFullPath(folder)).AbsoluteUri);
    }

    /// <summary>The chosen files; none when the user cancelled or there is no dialog on this machine.</summary>
    public static Task<string[]> AskForFiles(string filterName, string extensions, bool several = false)
    {
        var (request, answer) = Begin();
        var name = Allocate(filterName);
        var pattern = Allocate(extensions);
        var filter = new SDL_DialogFileFilter { name = name, pattern = pattern };

        // The dialog may read its filters until it answers, so they have to outlive this call.
        var kept = (SDL_DialogFileFilter*)System.Runtime.InteropServices.NativeMemory.Alloc((nuint)sizeof(SDL_DialogFileFilter));
        *kept = filter;
        SDL_ShowOpenFileDialog(&Answered, request, null, kept, 1, (byte*)null, several);
        return answer;
    }

    public static Task<string[]> AskForFolder()
    {
        var (request, answer) = Begin();
        SDL_ShowOpenFolderDialog(&Answered, request, null, (byte*)null, false);
        return answer;
    }

    private static (nint Request, Task<string[]> Answer) Begin()
    {
        var answer = new TaskCompletionSource<string[]>(TaskCreationOptions.RunContinuationsAsynchronously);
        lock (guard)
        {
            waiting[++lastRequest] = answer;
            return (lastRequest, answer.Task);
        }
    }

    [System.Runtime.InteropServices.UnmanagedCallersOnly(CallConvs = [typeof(System.Runtime.CompilerServices.CallConvCdecl)])]
    private static void Answered(nint request, byte** files, int filter)
    {
        TaskCompletionSource<string[]>? answer;
        lock (guard) waiting.Remove(request, out answer);

        var chosen = new List<string>();
        for (var i = 0; files != null && files[i] != null; i++) chosen.Add(System.Runtime.InteropServices.Marshal.PtrToStringUTF8((nint)files[i])!);
        answer?.SetResult([.. chosen]);
    }

    private static byte* Allocate(string text) => (byte*)System.Runtime.InteropServices.Marshal.StringToCoTaskMemUTF8(text);
}
