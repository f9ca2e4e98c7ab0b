/*
 * Starts this program twice as a worker with the same folder for notes, and returns what the
 * second one measured. A worker gets there through Play, which prints its figure as the last line
 * for Run to read.
 */
using System.Diagnostics;
using System.Globalization;
using Rollendra.Engine.App;

namespace Rollendra.Bench;

/// <summary>A start that can compile ahead, because there was one before it. Both need a program of their own.</summary>
internal static class LaterStart
{
    public const string Command = "start-worker";

    /// <summary>Seconds to the countdown.</summary>
    public static double Measure()
    {
        var notes = Directory.CreateTempSubdirectory("rollendra");
        try
        {
            // Only leaves its notes for the next run; its figure is dropped.
            Run(notes.FullName);
            return Run(notes.FullName);
        }
        finally
        {
            notes.Delete(recursive: true);
        }
    }

    public static void Play(string notes)
    {
        CompileAhead.Begin(notes);
        Console.WriteLine(RaceFigures.StartAndRestart().Start.ToString(CultureInfo.InvariantCulture));
    }

    private static double Run(string notes)
    {
        var program = Environment.ProcessPath!;
        // Under the dotnet host, the process path names the host, which needs the assembly as its
        // first argument.
        string[] host = Path.GetFileNameWithoutExtension(program) == "dotnet" ? [typeof(LaterStart).Assembly.Location] : [];
        using var worker = Process.Start(new ProcessStartInfo(program, [.. host, Command, notes]) { RedirectStandardOutput = true })!;
        // Reading comes before waiting, since a worker whose output pipe is full would never exit.
        var lines = worker.StandardOutput.ReadToEnd().Split('\n', StringSplitOptions.RemoveEmptyEntries);
        worker.WaitForExit();
        return double.Parse(lines[^1], CultureInfo.InvariantCulture);
    }
}
