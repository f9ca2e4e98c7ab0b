using Rollendra.Engine.Scene;

namespace Rollendra.Engine.App;

public enum LogLevel { Info, Warning, Error }

/// <summary>The program's log. Lines are printed to the error output, and passed to the events below.</summary>
public static class EngineLog
{
    /// <summary>Receives the level, the text and the exception, if there is one.</summary>
    public static event Action<LogLevel, string, Exception?>? Written;

    /// <summary>Receives what is printed, whether or not there is a terminal to show it.</summary>
    public static event Action<string>? LinePrinted;

    private const int MaxCountedLines = 1000;

    /// <summary>How often each line was to be printed.</summary>
    private static readonly Dictionary<string, int> timesPrinted = [];

    public static void Info(string text) => Write(LogLevel.Info, text, null);

    /// <summary>
    /// Prints a line that somebody has asked for, such as the author of a script. It goes to the normal output, however often it comes.
    /// </summary>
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
    /// Writes a line to the console. An error that occurs in every frame must not bury the rest: after three times, only the tenth,
    /// hundredth and so on is printed.
    /// </summary>
    private static void Print(string line, Exception? error)
    {
        int times;
        lock (timesPrinted)
        {
            if (timesPrinted.Count > MaxCountedLines) timesPrinted.Clear();
            times = timesPrinted.GetValueOrDefault(line) + 1;
            timesPrinted[line] = times;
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
            // The terminal has been closed, or there was none, and the game goes on.
        }
    }
}
