using Newtonsoft.Json;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>A level's properties, as stored in "level.json". Its blocks are in other files beside it.</summary>
[JsonConverter(typeof(ForgivingJsonConverter))]
public sealed class Level : IVersion, IStorageProvider, IResourceProvider, IWorkshopItem, IForgivingRecord
{
    private static readonly Color newColor = Color.Rgb(0xD7E7FF);

    public long WorkshopId { get; set; } = -1;
    public long Timestamp { get; set; } = -1;
    public string? Author { get; set; }
    public string? Description { get; set; }
    public List<string> Tags { get; set; } = [];
    public Version? Version { get; set; }

    /// <summary>The seed of all random numbers in the level.</summary>
    public int RngSeed { get; set; } = Environment.TickCount;
    public Color UiColor { get; set; } = newColor;
    public Color BackgroundColor { get; set; } = newColor;
    public string? ThumbnailPath { get; set; }
    public string? ThemePath { get; set; }
    public LevelTimes? LevelTimes { get; set; }

    /// <summary>Attribute keys and values of the level's light, fog and camera.</summary>
    public Dictionary<string, string> Effects { get; set; } = [];
    public bool Locked { get; set; }
    public bool LockedHidden { get; set; }
    public bool Hidden { get; set; }

    /// <summary>Whether the level runs behind the menu.</summary>
    public bool IsMenu { get; set; }

    /// <summary>Whether a level behind the menu takes the colours of the level that the player continues with.</summary>
    public bool SyncColor { get; set; }
    public LevelType LevelType { get; set; } = LevelType.Race;

    /// <summary>The level's earlier names, and when it gave up each. Secrets in other levels may still refer to it by them.</summary>
    public Dictionary<string, DateTime> FormerNames { get; set; } = [];

    /// <summary>Written for tools that read the file; never read back.</summary>
    public string Type => "Level";

    [JsonIgnore] public string? Name { get; set; }
    [JsonIgnore] public bool Custom { get; set; } = true;
    [JsonIgnore] public bool Writable { get; set; }
    [JsonIgnore] public bool Deletable { get; set; }
    [JsonIgnore] public ResourceManager? ResourceManager { get; set; }
    [JsonIgnore] List<string> IForgivingRecord.Problems { get; } = [];
    [JsonIgnore] bool IForgivingRecord.IsIncomplete { get; set; }

    [JsonIgnore] public string? RelativePath => ResourceManager?.RelativeToStorage;
    [JsonIgnore] public string? Path => ResourceManager?.Path;
    [JsonIgnore] public Storage? Storage => ResourceManager?.Storage;

    public bool ShouldSerializeTags() => Tags.Count > 0;
    public bool ShouldSerializeEffects() => Effects.Count > 0;
    public bool ShouldSerializeFormerNames() => FormerNames.Count > 0;

    public override string? ToString() => Name;
}
