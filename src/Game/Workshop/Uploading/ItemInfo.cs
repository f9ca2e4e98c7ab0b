namespace Rollendra.Game.Workshop;

/// <summary>What the workshop would show of one of the user's own items.</summary>
public sealed class ItemInfo(string? name, string? description, string? thumbnailPath, WorkshopItem.ItemType type, List<string> tags)
{
    public string? ContentPath;
    public string? Name = name;
    public string? Description = description;

    /// <summary>Relative to the staging folder.</summary>
    public string? ThumbnailPath = thumbnailPath;
    public WorkshopItem.ItemType Type = type;
    public List<string> Tags = tags;
}
