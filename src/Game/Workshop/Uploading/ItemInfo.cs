namespace Rollendra.Game.Workshop;

/// <summary>The name, description, thumbnail and tags of an item to upload.</summary>
public sealed class ItemInfo(string? name, string? description, string? thumbnailPath, WorkshopItem.ItemType type, List<string> tags)
{
    public string? ContentPath;
    public string? Name = name;
    public string? Description = description;

    /// <summary>Path relative to the staging folder.</summary>
    public string? ThumbnailPath = thumbnailPath;
    public WorkshopItem.ItemType Type = type;
    public List<string> Tags = tags;
}
