using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Rollendra.Game.Tests.Limits;

/// <summary>A level of a stranger's campaign: a floor with a start and a finish, and whatever the test adds.</summary>
internal sealed class HostileLevel
{
    public const string Name = "Theirs/Level";

    private readonly List<JObject> blocks = [];
    private readonly Dictionary<string, byte[]> files = [];

    public HostileLevel()
    {
        Add("Block", "transform_0_position=-4,0,4", "transform_0_scale=8,1,8");
        Add("Start", "transform_0_scale=2,1,2");
        Add("Finish", "transform_0_position=0,0,3");
    }

    public Dictionary<string, string> Effects { get; } = [];

    /// <summary>The GUID that the next block gets.</summary>
    public string NextGuid => blocks.Count.ToString("x8");

    /// <summary>The GUID of the block that was added last.</summary>
    public string LastGuid => (blocks.Count - 1).ToString("x8");

    public static string FolderIn(string dataFolder) => Path.Combine(dataFolder, "Campaigns", "Theirs", "Level");

    /// <param name="attributes">Each "KEY=VALUE".</param>
    public HostileLevel Add(string id, params string[] attributes)
    {
        var values = new JObject(attributes.Select(text => text.Split('=', 2)).Select(pair => new JProperty(pair[0], pair[1])));
        blocks.Add(new JObject { ["Name"] = $"{id} {blocks.Count}", ["GUID"] = NextGuid, ["ID"] = id, ["Attributes"] = values });
        return this;
    }

    public HostileLevel Add(int count, string id, Func<int, string[]>? attributes = null, bool areGroups = false)
    {
        for (var i = 0; i < count; i++)
        {
            Add(id, attributes?.Invoke(i) ?? []);
            if (areGroups) AsGroup();
        }

        return this;
    }

    public HostileLevel Named(string name)
    {
        blocks[^1]["Name"] = name;
        return this;
    }

    public HostileLevel AsGroup()
    {
        blocks[^1]["Group"] = true;
        return this;
    }

    public HostileLevel With(string file, string text) => With(file, System.Text.Encoding.UTF8.GetBytes(text));

    /// <summary>A file in the level's folder; it may take the place of "block.json" or "level.json".</summary>
    public HostileLevel With(string file, byte[] content)
    {
        files[file] = content;
        return this;
    }

    public void WriteTo(string dataFolder)
    {
        WriteInto(FolderIn(dataFolder));
        File.WriteAllText(
            Path.Combine(FolderIn(dataFolder), "../campaign.json"), """{"Chapters":[{"Name":"One","Levels":[{"Name":"Level"}]}]}""");
    }

    /// <summary>The level's own files, without a campaign round them.</summary>
    public void WriteInto(string folder)
    {
        Directory.CreateDirectory(folder);
        Write("level.json", new { Version = "1.5.0", LevelType = "Race", Effects });
        Write("block.json", new { Children = blocks.Select(block => new { Item = block }) });
        foreach (var (file, content) in files)
        {
            Directory.CreateDirectory(Path.GetDirectoryName(Path.Combine(folder, file))!);
            File.WriteAllBytes(Path.Combine(folder, file), content);
        }

        void Write(string file, object record) => File.WriteAllText(Path.Combine(folder, file), JsonConvert.SerializeObject(record));
    }
}
