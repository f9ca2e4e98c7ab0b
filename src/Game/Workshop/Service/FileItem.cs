namespace Rollendra.Game.Workshop;

/// <summary>One file of a workshop item.</summary>
public sealed class FileItem
{
    /// <summary>The part after the item's id is the file's path in the item's folder.</summary>
    public string? Url { get; set; }

    /// <summary>In bytes. Only used to show the progress.</summary>
    public long Size { get; set; }
}
