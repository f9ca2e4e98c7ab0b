/*
 * Measures the seconds from launching the game as its own process until its first countdown is
 * drawn, as the median of several starts. This assembly works on both sides: Start launches the
 * game with the assembly as a startup hook, and inside the game PlayWatched runs the launcher with
 * a handler that puts a Lookout into the level's scene. The Lookout's signal line on standard
 * output then stops the parent's clock.
 */
using System.Diagnostics;
using System.Runtime.InteropServices;
using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;

namespace Rollendra.Bench;

/// <summary>How long the game itself takes from its start to the first level's countdown, in seconds, with an empty data folder.</summary>
internal static class StartFigures
{
    private const int Starts = 5;
    private const string Signal = "The countdown is on the screen.";

    /// <summary>Writes the signal in the frame after the countdown was first drawn, and ends the game.</summary>
    private sealed class Lookout : Component
    {
        private int framesSeen;

        protected override void AfterUpdate()
        {
            // Counts only frames with a countdown. At 1 that frame is still to be drawn, at 2 it
            // has been, and from 3 on the signal isn't repeated.
            if (!RaceFigures.CountsDown() || ++framesSeen != 2) return;
            Console.WriteLine(Signal);
            Application.Quit();
        }
    }

    /// <summary>The repository's root folder.</summary>
    private static string Root => Path.GetFullPath("../../../..", AppContext.BaseDirectory);

    public static double OfPlay()
    {
        Make("play", "--help");
        return Median("dotnet", Path.Combine(Root, "src/Game/bin/Release/net10.0/Rollendra.dll"));
    }

    public static double OfPublished()
    {
        var system = OperatingSystem.IsWindows() ? "win" : OperatingSystem.IsMacOS() ? "osx" : "linux";
        var platform = $"{system}-{RuntimeInformation.OSArchitecture}".ToLowerInvariant();
        Make("publish", platform);
        return Median(Path.Combine(Root, "dist", platform, "Rollendra"));
    }

    /// <summary>Runs inside the game's process and replaces its main program.</summary>
    public static int PlayWatched() => Launcher.Run(Environment.GetCommandLineArgs()[1..], WatchForCountdown);

    private static void WatchForCountdown() => SceneManager.SceneLoaded += static scene =>
    {
        if (scene.Name == LevelScene.Name) new SceneObject("Lookout").AddComponent<Lookout>();
    };

    private static void Make(string script, string argument)
    {
        using var making = Process.Start(new ProcessStartInfo("bash", [Path.Combine(Root, script), argument])
        {
            RedirectStandardOutput = true,
        })!;
        // Must come before the wait: a script that fills the redirected pipe would otherwise block
        // and never exit.
        making.StandardOutput.ReadToEnd();
        making.WaitForExit();
        if (making.ExitCode != 0) throw new InvalidOperationException($"./{script} failed.");
    }

    /// <summary>
    /// Starts of 2.0, 2.1, 2.2, 2.4 and 3.1 seconds give 2.2, at index 5 / 2 = 2, so one slow start
    /// barely matters.
    /// </summary>
    private static double Median(params string[] command) =>
        Enumerable.Range(0, Starts).Select(_ => Start(command)).Order().ElementAt(Starts / 2);

    private static double Start(string[] command)
    {
        using var data = new RaceFigures.DataFolder();
        // Must follow the line above, which points Application.DataFolder to a new empty folder.
        string[] switches = ["--level", RaceFigures.FirstLevel, "--data", Application.DataFolder, "--seconds", "60"];
        var how = new ProcessStartInfo(command[0], [.. command[1..], .. switches])
        {
            RedirectStandardOutput = true,
            Environment = { ["DOTNET_STARTUP_HOOKS"] = typeof(StartFigures).Assembly.Location, ["SDL_VIDEO_DRIVER"] = "offscreen" },
        };

        var start = Stopwatch.GetTimestamp();
        using var game = Process.Start(how)!;
        while (game.StandardOutput.ReadLine() is { } line)
        {
            if (line != Signal) continue;
            // Taken before the wait, so that the game's shutdown doesn't count. The wait lets the
            // game exit before its data folder is deleted.
            var seconds = Stopwatch.GetElapsedTime(start).TotalSeconds;
            game.WaitForExit();
            return seconds;
        }

        throw new InvalidOperationException("The game ended before its countdown.");
    }
}
