using Rollendra.Game.Data;

namespace Rollendra.Game.Workshop;

/// <summary>Describes a level, block or campaign in the workshop. The values come from other users and can't be trusted.</summary>
public sealed class WorkshopItem : IVersion
{
    public enum ItemType { Level, Block, Campaign }

    public long Id { get; set; }

    /// <summary>Title of the item, and name of the folder in which it is installed.</summary>
    public string? Name { get; set; }
    public ItemType Type { get; set; }

    /// <summary>Date of the last update, in seconds since 1970.</summary>
    public long TimeStamp { get; set; }
    public long AuthorId { get; set; }
    public string? AuthorName { get; set; }
    public string? PreviewUrl { get; set; }
    public List<FileItem> Files { get; set; } = [];
    public string? Description { get; set; }
    public List<string> Tags { get; set; } = [];

    /// <summary>The version of the game in which the item was created.</summary>
    public Version? Version { get; set; }
}
