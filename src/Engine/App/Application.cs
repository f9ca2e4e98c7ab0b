namespace Rollendra.Engine.App;

/// <summary>Information about the program and the machine, and the ways to quit.</summary>
public static class Application
{
    /// <summary>
    /// The program's version, from Directory.Build.props. It is stored in every saved record, and migrations depend on it.
    /// </summary>
    public static Version Version { get; } = Version.Parse(typeof(Application).Assembly.GetName().Version!.ToString(3));

    /// <summary>Folder with the user's settings, saves and levels.</summary>
    public static string DataFolder { get; private set; } = DefaultDataFolder();

    /// <summary>Folder with the read-only data that ships with the program.</summary>
    public static string AssetsFolder { get; } = Path.Combine(AppContext.BaseDirectory, "assets");

    /// <summary>Identifies this machine. It never changes, because encrypted files depend on it.</summary>
    public static string DeviceId => DeviceIdentity.Value;

    /// <summary>True on phones and tablets. They start with a larger interface and other controls.</summary>
    public static bool IsHandheld => OperatingSystem.IsAndroid() || OperatingSystem.IsIOS();

    /// <summary>
    /// Raised before the program quits. A handler can refuse, for example to show a dialog first. It then has to call <see cref="Quit()"/>
    /// itself.
    /// </summary>
    public static event Action<QuitRequest>? QuitRequested;

    /// <summary>
    /// Raised when the operating system ends the program. The user can't be asked any more, so unsaved work has to be backed up now. This
    /// may happen on another thread, while the main thread is blocked.
    /// </summary>
    public static event Action? Terminated;

    /// <summary>
    /// Raised at the end of a run. Handlers clear the static state that belongs to it, since tests play many runs in one process.
    /// </summary>
    public static event Action? Ended;

    /// <summary>Whether the program ends after this frame.</summary>
    public static bool IsQuitting { get; private set; }

    /// <summary>
    /// True once the operating system has told the program to end. At a logout, both a signal and the closed connection to the desktop
    /// report this.
    /// </summary>
    internal static bool IsTerminated { get; private set; }

    /// <summary>Exit code of the program. 0 means success.</summary>
    public static int ExitCode { get; set; }

    /// <summary>Sets <see cref="DataFolder"/>, and creates it if necessary. Throws a StartException if it isn't writable.</summary>
    public static void UseDataFolder(string folder)
    {
        DataFolder = Path.GetFullPath(folder);
        try
        {
            Directory.CreateDirectory(DataFolder);
            var path = Path.Combine(DataFolder, Path.GetRandomFileName());

            // Test whether the folder is writable.
            using var testFile = new FileStream(path, FileMode.CreateNew, FileAccess.Write, FileShare.None, 1, FileOptions.DeleteOnClose);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            throw new StartException($"Rollendra can't keep its data in {DataFolder}: {error.Message}");
        }
    }

    /// <summary>Quits, unless a handler of <see cref="QuitRequested"/> refuses. Also called when the user closes the window.</summary>
    public static void RequestQuit()
    {
        var request = new QuitRequest();
        QuitRequested.NotifyAll(request);
        if (!request.Refused) Quit();
    }

    public static void Quit() => IsQuitting = true;

    public static void Quit(int exitCode)
    {
        ExitCode = exitCode;
        Quit();
    }

    /// <summary>Quits without asking. Handlers can only back up unsaved work. Called when the operating system ends the program.</summary>
    public static void Terminate()
    {
        IsTerminated = true;
        Terminated.NotifyAll();
        Quit();
    }

    internal static void End() => Ended.NotifyAll();

    internal static void Reset()
    {
        IsQuitting = IsTerminated = false;
        ExitCode = 0;
        QuitRequested = null;
        Terminated = null;
    }

    private static string DefaultDataFolder() => Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
        "Rollendra");
}
