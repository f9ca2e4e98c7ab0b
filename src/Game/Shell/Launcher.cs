using Rollendra.Game.Scenes;

namespace Rollendra.Game.Shell;

/// <summary>The entry point of the game.</summary>
public static class Launcher
{
    /// <summary>Parses the command line and runs the game. Returns the exit code.</summary>
    /// <param name="register">Registers additional scenes, for tools that are based on the game.</param>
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
            CompileAhead.UseStartProfile(Application.DataFolder);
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

            // Players who started the game from the desktop don't see the log, so they need a message box.
            if (HasNoTerminal && !IsAutomatedRun(arguments)) Desktop.ShowError(error.Message);
            return 1;
        }
    }

    private static bool HasNoTerminal => OperatingSystem.IsWindows()
        ? Environment.UserInteractive && Console.OpenStandardError() == Stream.Null
        : Console.IsInputRedirected && Console.IsOutputRedirected && Console.IsErrorRedirected;

    /// <summary>
    /// Whether the program was probably started by a script. A message box would then block it, since perhaps nobody can close it. Checks
    /// the unparsed arguments, because parsing them may have failed.
    /// </summary>
    private static bool IsAutomatedRun(string[] arguments) => arguments.Any(static argument => argument is "--seconds" or "--picture");
}
