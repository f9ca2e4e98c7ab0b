using Newtonsoft.Json;
using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>Where a block definition comes from.</summary>
public enum BlockSourceType { None, BuildIn, Level, Global }

/// <summary>
/// An entry of the palette, as stored in its folder's "block.json": one block with values of its own, or a group of blocks that is
/// placed as one.
/// </summary>
public sealed class BlockGroup : IVersion, IStorageProvider, IWorkshopItem
{
    /// <summary>A group has its blocks as children and no item; a single block is an item without children.</summary>
    public TreeNode<SerializedBlock>? Block { get; set; }
    public bool IsGroup { get; set; }
    public bool IsHidden { get; set; }
    public bool IsFavorite { get; set; }
    public string? Category { get; set; }
    public string? Name { get; set; }
    public string? Author { get; set; }
    public string? Description { get; set; }
    public List<string> Tags { get; set; } = [];
    public long WorkshopId { get; set; } = -1;
    public long Timestamp { get; set; } = -1;
    public Version? Version { get; set; }
    public int Priority { get; set; }

    /// <summary>Has materials, scripts, textures and sounds in its own folder.</summary>
    public bool IsCustomResource { get; set; }

    /// <summary>The key in the catalogue. Levels only store ids of groups and templates; others change each time the game starts.</summary>
    [JsonIgnore] public string Id { get; set; } = "";
    [JsonIgnore] public string? RelativePath { get; set; }
    [JsonIgnore] public string? Path { get; set; }
    [JsonIgnore] public Storage? Storage { get; set; }
    [JsonIgnore] public bool Writable { get; set; }
    [JsonIgnore] public BlockSourceType BlockSourceType { get; set; }

    /// <summary>null if the definition uses the resources of the level.</summary>
    [JsonIgnore] public ResourceManager? Resource { get; set; }

    public override string? ToString() => Name;
}
