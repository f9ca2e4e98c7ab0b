namespace Rollendra.Game.Workshop;

/// <summary>A file of a workshop item.</summary>
public sealed class FileItem
{
    /// <summary>Contains the id of the item, followed by the path of the file in the item's folder.</summary>
    public string? Url { get; set; }

    /// <summary>Size in bytes. Only used to show the progress.</summary>
    public long Size { get; set; }
}
