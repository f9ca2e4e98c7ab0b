namespace Rollendra.Game.Shell;

/// <summary>Where the game reports how it is used. No service is attached, so every event ends here.</summary>
public sealed class Analytics : Singleton<Analytics>
{
    public static void Log(string name, string? parameterName = null, string parameterValue = "") { }

    public static void Log(string name, IReadOnlyDictionary<string, object> parameters) { }

    /// <summary>For parameters that carry bulk data.</summary>
    public static void LogWithMetadata(string name, IReadOnlyDictionary<string, object> parameters) { }

    /// <summary>A name in the form that such services take.</summary>
    public static string sanitizeName(string text) =>
        text == "" ? "NA" : string.Concat(text.Select(letter => char.IsLetterOrDigit(letter) ? char.ToLowerInvariant(letter) : '_'));

    protected override void OnSingletonAwake() { }
}
