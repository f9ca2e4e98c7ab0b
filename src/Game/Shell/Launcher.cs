using Rollendra.Game.Scenes;

namespace Rollendra.Game.Shell;

/// <summary>Runs the game in a window, from reading the command line to the exit code.</summary>
public static class Launcher
{
    /// <summary>Runs the program as its command line says. Returns the exit code.</summary>
    /// <param name="register">Adds the scenes of a tool to the game's own.</param>
    public static int Run(string[] arguments, Action? register = null)
    {
        using var log = new LogFile();
        try
        {
            var options = StartOptions.Read(arguments);
            if (options.Help)
            {
                Console.WriteLine(StartOptions.Usage);
                return 0;
            }

            StartOptions.Current = options;
            Application.UseDataFolder(options.Data ?? Application.DataFolder);
            using var claim = new DataClaim(Application.DataFolder);
            log.Open(Application.DataFolder);
            CompileAhead.AsLastTime(Application.DataFolder);
            HeadStart.Begin();
            using var app = new GameApp(new AppOptions { Seconds = options.Seconds, PictureFile = options.Picture });
            Subsystems.Register();
            register?.Invoke();
            SceneManager.Load(StartScene.Name);
            return app.Run();
        }
        catch (StartException error)
        {
            EngineLog.Error(error.Message);
            if (IsSilent && !EndsByItself(arguments)) Desktop.ShowError(error.Message);
            return 1;
        }
    }

    /// <summary>Whether nobody sees the errors on the terminal, as when the game was started from the desktop.</summary>
    private static bool IsSilent => OperatingSystem.IsWindows()
        ? Environment.UserInteractive && Console.OpenStandardError() == Stream.Null
        : Console.IsInputRedirected && Console.IsOutputRedirected && Console.IsErrorRedirected;

    /// <summary>
    /// Whether the program is to end by itself: then perhaps nobody is there to close a message. Looks at the bare arguments, since an
    /// error in them may be the reason for the message.
    /// </summary>
    private static bool EndsByItself(string[] arguments) => arguments.Any(static argument => argument is "--seconds" or "--picture");
}
