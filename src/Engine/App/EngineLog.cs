using Rollendra.Engine.Scene;

namespace Rollendra.Engine.App;

public enum LogLevel { Info, Warning, Error }

/// <summary>The program's log. Lines are printed to the error output, and passed to the events below.</summary>
public static class EngineLog
{
    /// <summary>Receives the level, the text and the exception, if there is one.</summary>
    public static event Action<LogLevel, string, Exception?>? Written;

    /// <summary>Raised for each printed line, even if there is no terminal.</summary>
    public static event Action<string>? LinePrinted;

    private const int MaxCountedLines = 1000;

    /// <summary>Number of times that each line was logged, including repetitions that weren't printed.</summary>
    private static readonly Dictionary<string, int> timesLogged = [];

    public static void Info(string text) => Write(LogLevel.Info, text, null);

    /// <summary>Prints a line to the standard output, for example for a level's script. Repeated lines aren't left out.</summary>
    public static void Say(string text)
    {
        WriteLine(Console.Out, text);
        Info(text);
    }

    public static void Warning(string text) => Write(LogLevel.Warning, text, null);

    public static void Error(string text, EngineObject? about = null) => Write(LogLevel.Error, PrefixFor(about) + text, null);

    public static void Exception(Exception error, EngineObject? about = null) =>
        Write(LogLevel.Error, $"{PrefixFor(about)}{error.GetType().Name}: {error.Message}", error);

    private static string PrefixFor(EngineObject? about) => about is null ? "" : $"[{about.Name}] {about.GetType().Name}: ";

    private static void Write(LogLevel level, string text, Exception? error)
    {
        if (level != LogLevel.Info) Print($"{level}: {text}", error);
        Written?.Invoke(level, text, error);
    }

    /// <summary>
    /// Prints a warning or an error. From the fourth time on, a repeated line is only printed at the 10th, 100th, 1000th time and so on.
    /// Otherwise, an error that occurs in every frame would bury all others.
    /// </summary>
    private static void Print(string line, Exception? error)
    {
        int times;
        lock (timesLogged)
        {
            if (timesLogged.Count > MaxCountedLines) timesLogged.Clear();
            times = timesLogged.GetValueOrDefault(line) + 1;
            timesLogged[line] = times;
        }

        var isPowerOfTen = Math.Log10(times) % 1 == 0;
        if (times <= 3) WriteLine(Console.Error, error == null ? line : $"{line}\n{error.StackTrace}");
        else if (isPowerOfTen) WriteLine(Console.Error, $"{line} ({times} times)");
    }

    private static void WriteLine(TextWriter output, string line)
    {
        LinePrinted?.Invoke(line);
        try
        {
            output.WriteLine(line);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // There is no terminal, or it has been closed.
        }
    }
}
