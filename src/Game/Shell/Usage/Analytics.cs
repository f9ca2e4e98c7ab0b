namespace Rollendra.Game.Shell;

/// <summary>Receives events about the usage of the game. No analytics service is connected, so the events are discarded.</summary>
public sealed class Analytics : Singleton<Analytics>
{
    public static void Log(string name, string? parameterName = null, string parameterValue = "") { }

    public static void Log(string name, IReadOnlyDictionary<string, object> parameters) { }

    /// <summary>For events with large parameters, such as the path of a ball. Discards them, like the other methods.</summary>
    public static void LogWithMetadata(string name, IReadOnlyDictionary<string, object> parameters) { }

    /// <summary>Converts a text to an event name that analytics services accept: lower-case letters, digits and underscores.</summary>
    public static string sanitizeName(string text) =>
        text == "" ? "NA" : string.Concat(text.Select(letter => char.IsLetterOrDigit(letter) ? char.ToLowerInvariant(letter) : '_'));

    protected override void OnSingletonAwake() { }
}
