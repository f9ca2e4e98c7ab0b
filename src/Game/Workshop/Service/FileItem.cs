namespace Rollendra.Game.Workshop;

/// <summary>One file of a workshop item.</summary>
public sealed class FileItem
{
    /// <summary>What follows the item's id in it is the file's path in the item's folder.</summary>
    public string? Url { get; set; }

    /// <summary>Only weights the progress.</summary>
    public long Size { get; set; }
}
