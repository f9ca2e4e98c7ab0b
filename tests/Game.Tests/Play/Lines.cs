using Newtonsoft.Json.Linq;
using Rollendra.Engine.Maths;

namespace Rollendra.Game.Tests.Play;

/// <summary>The ways through a built-in level, from its start to its finish, as x and z.</summary>
/// <param name="Safe">Keeps to the rims.</param>
/// <param name="Fast">Takes every short cut.</param>
public sealed record Lines(Vector2[] Safe, Vector2[] Fast)
{
    private static string Folder => Path.Combine(AppContext.BaseDirectory, "Play", "Lines");

    /// <summary>The levels that have lines.</summary>
    public static string[] Levels => [.. Directory.GetFiles(Folder).Select(file => Path.GetFileNameWithoutExtension(file)).Order()];

    public static Lines Of(string level)
    {
        var file = JObject.Parse(File.ReadAllText(Path.Combine(Folder, level + ".json")));
        return new Lines(Points(file["Safe"]!), Points(file["Fast"]!));
    }

    private static Vector2[] Points(JToken line) => [.. line.Select(point => new Vector2((float)point[0]!, (float)point[1]!))];
}
