using Newtonsoft.Json;

namespace Rollendra.Game.Tests.Play;

/// <summary>The ways through a built-in level, from its start to its finish.</summary>
/// <param name="Safe">Keeps to the rims and waits for every machine.</param>
/// <param name="Fast">Takes every short cut.</param>
public sealed record Lines(Line Safe, Line Fast)
{
    public static string Folder { get; set; } = Path.Combine(AppContext.BaseDirectory, "Play", "Lines");

    /// <summary>The levels that have lines.</summary>
    public static string[] Levels => [.. Directory.GetFiles(Folder).Select(file => Path.GetFileNameWithoutExtension(file)).Order()];

    public static Lines Read(string level) =>
        JsonConvert.DeserializeObject<Lines>(File.ReadAllText(Path.Combine(Folder, level + ".json")))!;
}
