using Newtonsoft.Json;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>A level from 1.2.0 to 1.4.0. The file contains its materials and blocks. The thumbnail has its own file.</summary>
public class Level_1_4_0 : LegacyLevel
{
    public long WorkshopId = -1;
    public long Timestamp = -1;
    public string? Author;
    public string? Description;
    public List<string> Tags = [];

    /// <summary>The type is object, so that an invalid version doesn't make the level unreadable.</summary>
    public object? Version;
    public int RngSeed = Environment.TickCount;
    public Color UiColor = Color.Rgb(0xD7E7FF);
    public Color BackgroundColor = Color.Rgb(0xD7E7FF);
    public string? ThumbnailPath;
    public string? ThemePath;
    public LevelTimes? LevelTimes;
    public LevelMaterial_1_4_0?[]? Materials;
    public Dictionary<string, string> Effects = [];
    public bool Locked;
    public bool LockedHidden;
    public bool Hidden;
    public bool IsMenu;
    public bool SyncColor;
    public LevelType LevelType = LevelType.Race;
    public Dictionary<string, TreeNode<SerializedBlock>?>? BlockGroups =
        new() { [LevelBlockSource.RootId] = NewLevelContent.CreateBlocks() };

    [JsonIgnore] public Storage? Storage;
    [JsonIgnore] public ResourceManager? ResourceManager;
    [JsonIgnore] public bool Deletable;

    public bool ShouldSerializeEffects() => Effects.Count > 0;
}

/// <summary>A level from 1.4.1 until the migration to 1.4.3. The file contains its blocks, but no materials.</summary>
public sealed class Level_1_4_3 : Level_1_4_0;
