using Newtonsoft.Json;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>A level from 1.2.0 on: its picture has a file of its own, its materials and blocks haven't.</summary>
public class Level_1_4_0 : LegacyLevel
{
    public long WorkshopId = -1;
    public long Timestamp = -1;
    public string? Author;
    public string? Description;
    public List<string> Tags = [];

    /// <summary>Read as any type, since the form of a level whose version makes no sense is recognised by its keys.</summary>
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
    public Dictionary<string, TreeNode<SerializedBlock>?>? BlockGroups = new() { [LevelBlockSource.RootId] = NewLevelContent.Tree() };

    [JsonIgnore] public Storage? Storage;
    [JsonIgnore] public ResourceManager? ResourceManager;
    [JsonIgnore] public bool Deletable;

    public bool ShouldSerializeEffects() => Effects.Count > 0;
}

/// <summary>The record from version 1.4.1 on, which no longer holds the materials.</summary>
public sealed class Level_1_4_3 : Level_1_4_0;
