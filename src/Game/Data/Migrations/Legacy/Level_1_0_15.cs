using Newtonsoft.Json;
using Rollendra.Game.Blocks;
using static Rollendra.Game.Data.LevelMaterial_1_0_15;

namespace Rollendra.Game.Data;

/// <summary>A level before 1.2.0. A single file contains its thumbnail, its materials and all its blocks.</summary>
public sealed class Level_1_0_15 : LegacyLevel
{
    public string? Author;

    /// <summary>A number in this format. The type is object, so that an invalid version doesn't make the level unreadable.</summary>
    public object? Version;
    public string? AppVersion;
    public int RngSeed = Environment.TickCount;
    public string MediumColor = "0xD7E7FF";
    public string BackgroundColor = "0xD7E7FF";
    public byte[] Thumbnail = [];

    [JsonProperty("Materials")]
    public LevelMaterial_1_0_15?[] OldMaterials =
    [
        new() { Name = "Medium", Color = "0x152392" },
        new() { Name = "Light", Color = "0x76ADFF" },
        new() { Name = "Floor", Color = "0x96A0F0", Texture = TextureType.Standart },
        new() { Name = "FloorAlt", Color = "0x96A0F0", Texture = TextureType.Inverted },
        new() { Name = "Finish", Color = "0x000000", Texture = TextureType.Standart },
        new() { Name = "FinishAlt", Color = "0x000000", Texture = TextureType.Inverted },
    ];

    public bool Locked;
    public bool Hidden;
    public LevelType LevelType = LevelType.Sandbox;
    public Dictionary<string, TreeNode<SerializedBlock>?> BlockGroups =
        new() { [LevelBlockSource.RootId] = NewLevelContent.CreateBlocks() };

    /// <summary>The full path of a file in the level's folder.</summary>
    public string ResourcePath(string local) => SafePath.RequireInside(Path!, local);
}
