namespace Rollendra.Engine.App;

/// <summary>What the program knows about itself and the machine, and how it ends.</summary>
public static class Application
{
    /// <summary>Set in Directory.Build.props. Every stored record contains it, and migrations compare it.</summary>
    public static Version Version { get; } = Version.Parse(typeof(Application).Assembly.GetName().Version!.ToString(3));

    /// <summary>Where the user's settings, saves and levels lie.</summary>
    public static string DataFolder { get; private set; } = DefaultDataFolder();

    /// <summary>The data that ships beside the program; read-only to it.</summary>
    public static string AssetsFolder { get; } = Path.Combine(AppContext.BaseDirectory, "assets");

    /// <summary>Stays the same for this machine; encrypted files depend on it.</summary>
    public static string DeviceId => DeviceIdentity.Value;

    /// <summary>Phones and tablets. They start with a larger interface and other controls.</summary>
    public static bool IsHandheld => OperatingSystem.IsAndroid() || OperatingSystem.IsIOS();

    /// <summary>Raised before the program ends. A handler that refuses has to end the program later, for example after a dialog.</summary>
    public static event Action<QuitRequest>? QuitRequested;

    /// <summary>
    /// Raised when the operating system ends the program. The user can't be asked any more, so unsaved work has to be backed up now. This
    /// may happen on another thread, while the main thread is blocked.
    /// </summary>
    public static event Action? Terminated;

    /// <summary>
    /// Raised when a run is over. Static state that belongs to one run has to be cleared then, since tests play many runs in one process.
    /// </summary>
    public static event Action? Ended;

    /// <summary>Whether the program ends after this frame.</summary>
    public static bool IsQuitting { get; private set; }

    /// <summary>
    /// Whether the operating system is ending the program. It can tell this in several ways: at a logout, the desktop closes its connection
    /// and a signal arrives. Each of them sets this.
    /// </summary>
    internal static bool IsTerminated { get; private set; }

    /// <summary>The exit code of the program. Anything but 0 means that something has failed.</summary>
    public static int ExitCode { get; set; }

    /// <summary>Creates the folder. Throws a StartException if no files can be written there.</summary>
    public static void UseDataFolder(string folder)
    {
        DataFolder = Path.GetFullPath(folder);
        try
        {
            Directory.CreateDirectory(DataFolder);
            var path = Path.Combine(DataFolder, Path.GetRandomFileName());

            // Creates an empty file and deletes it at once.
            using var trial = new FileStream(path, FileMode.CreateNew, FileAccess.Write, FileShare.None, 1, FileOptions.DeleteOnClose);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            throw new StartException($"Rollendra can't keep its data in {DataFolder}: {error.Message}");
        }
    }

    /// <summary>Asks to end the program, as closing the window does. Handlers can refuse.</summary>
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

    /// <summary>Ends the program as the operating system does: unsaved work is backed up, and nobody can refuse.</summary>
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
