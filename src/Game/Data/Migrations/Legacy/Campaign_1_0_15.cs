namespace Rollendra.Game.Data;

/// <summary>A campaign before 1.2.0, with its picture inside the record.</summary>
public sealed class Campaign_1_0_15
{
    public byte[] Thumbnail = [];
    public string? ThumbnailPath;
    public List<Chapter> Chapters = [];

    /// <summary>Read as any type, so that a version that makes no sense doesn't make the whole campaign unreadable.</summary>
    public object? Version;

    public Campaign create() => new() { ThumbnailPath = ThumbnailPath, Chapters = Chapters, Version = new Version(1, 0, 15) };
}
