using Newtonsoft.Json;

namespace Rollendra.Game.Tests.Play;

/// <summary>The ways through a built-in level, from its start to its finish.</summary>
/// <param name="Safe">Keeps to the rims and waits for every machine.</param>
/// <param name="Fast">Takes every short cut.</param>
/// <param name="Draft">Nobody has finished the level yet, so the tests leave it out.</param>
public sealed record Lines(Line Safe, Line Fast, bool Draft = false)
{
    public static string Folder { get; set; } = Path.Combine(AppContext.BaseDirectory, "Play", "Lines");

    /// <summary>The levels that have lines.</summary>
    public static string[] Levels =>
        [.. Directory.GetFiles(Folder).Select(file => Path.GetFileNameWithoutExtension(file)).Where(level => !Of(level).Draft).Order()];

    public static Lines Of(string level) => JsonConvert.DeserializeObject<Lines>(File.ReadAllText(Path.Combine(Folder, level + ".json")))!;
}
