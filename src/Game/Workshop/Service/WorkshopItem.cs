using Rollendra.Game.Data;

namespace Rollendra.Game.Workshop;

/// <summary>A level, block or campaign as the workshop describes it. All values come from strangers and can't be trusted.</summary>
public sealed class WorkshopItem : IVersion
{
    public enum ItemType { Level, Block, Campaign }

    public long Id { get; set; }

    /// <summary>The item's title, which is also the name of the folder that it is installed in.</summary>
    public string? Name { get; set; }
    public ItemType Type { get; set; }

    /// <summary>In Unix seconds.</summary>
    public long TimeStamp { get; set; }
    public long AuthorId { get; set; }
    public string? AuthorName { get; set; }
    public string? PreviewUrl { get; set; }
    public List<FileItem> Files { get; set; } = [];
    public string? Description { get; set; }
    public List<string> Tags { get; set; } = [];

    /// <summary>The version of the program that the item was made with.</summary>
    public Version? Version { get; set; }
}
