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

    /// <summary>Whether the level is shown in the background of the menu.</summary>
    public bool IsMenu { get; set; }

    /// <summary>Whether the level, as the background of the menu, is shown in the colours of the player's next unfinished level.</summary>
    public bool SyncColor { get; set; }
    public LevelType LevelType { get; set; } = LevelType.Race;

    /// <summary>Previous names, and when they were changed. Secrets that unlock this level may still contain an old name.</summary>
    public Dictionary<string, DateTime> FormerNames { get; set; } = [];

    /// <summary>Only written for other programs that read the file. The game ignores it.</summary>
    public string Type => "Level";

    [JsonIgnore] public string? Name { get; set; }
    [JsonIgnore] public bool Custom { get; set; } = true;
    [JsonIgnore] public bool Writable { get; set; }
    [JsonIgnore] public bool Deletable { get; set; }
    [JsonIgnore] public ResourceManager? ResourceManager { get; set; }
    [JsonIgnore] List<string> IForgivingRecord.Problems { get; } = [];
    [JsonIgnore] bool IForgivingRecord.NeedsBackup { get; set; }

    [JsonIgnore] public string? RelativePath => ResourceManager?.RelativeToStorage;
    [JsonIgnore] public string? Path => ResourceManager?.Path;
    [JsonIgnore] public Storage? Storage => ResourceManager?.Storage;

    public bool ShouldSerializeTags() => Tags.Count > 0;
    public bool ShouldSerializeEffects() => Effects.Count > 0;
    public bool ShouldSerializeFormerNames() => FormerNames.Count > 0;

    public override string? ToString() => Name;
}
