using Rollendra.Game.Tests.Core;

namespace Rollendra.Game.Tests.Race;

/// <summary>A small level of the user's own: a floor with an abyss round it, and what a test puts there.</summary>
internal static class Yard
{
    public const string Level = "Mine/Yard";

    public static readonly Thing Start = new("Start", "0,0,0", "4,1,4");
    public static readonly Thing Finish = new("Finish", "0,0,12", "4,1,4");

    /// <summary>Its x coordinate is the number of seconds that the level has been running.</summary>
    public static readonly Thing Ferry = new("Block", "0,-3,0", "1,1,1", "\"move_0_distance\":\"100,0,0\",\"move_0_duration\":\"100\"");

    /// <param name="Position">The middle of its underside or, for a block, the corner of its top with the lowest x and highest z.</param>
    public sealed record Thing(string Id, string Position, string Scale, string? Attribute = null);

    public static TemporaryFolder WithYard(this TemporaryFolder folder, params Thing[] things) => folder.WithYardOf("Race", things);

    /// <summary>Writes the level and a second one, "Garden", which is the same but has a longer time limit.</summary>
    public static TemporaryFolder WithYardOf(this TemporaryFolder folder, string type, params Thing[] things)
    {
        var allThings = things.Prepend(new Thing("Block", "-15,0,15", "30,1,30")).Append(new Thing("DeathZone", "0,-12,0", "80,4,80"));
        var level = $$"""{"Version":"1.5.0","LevelType":"{{type}}","UiColor":"0x1E4A7AFF"}""";
        var blocks = $$"""{"Children":[{{string.Join(",", allThings.Select(Write))}}]}""";
        return folder.WithFiles(
            $$"""Campaigns/Mine/campaign.json={"Chapters":[{"Name":"One","Levels":[{{Entry("Yard", 50)}},{{Entry("Garden", 65)}}] }] }""",
            $"Campaigns/Mine/Yard/level.json={level}", $"Campaigns/Mine/Yard/block.json={blocks}",
            $"Campaigns/Mine/Garden/level.json={level}", $"Campaigns/Mine/Garden/block.json={blocks}");
    }

    private static string Entry(string name, int time) =>
        $$"""{"Name":"{{name}}","LevelTimes":{"Time":{{time}},"MedalTimes":[23,19,15,11,9] } }""";

    private static string Write(Thing thing, int index)
    {
        var attributes = $"\"transform_0_position\":\"{thing.Position}\",\"transform_0_scale\":\"{thing.Scale}\"";
        if (thing.Attribute != null) attributes += "," + thing.Attribute;
        var item = $$"""{"Name":"{{thing.Id}} {{index}}","GUID":"0000000{{index}}","ID":"{{thing.Id}}","Attributes":{ {{attributes}} } }""";
        return $$"""{"Item":{{item}} }""";
    }
}
