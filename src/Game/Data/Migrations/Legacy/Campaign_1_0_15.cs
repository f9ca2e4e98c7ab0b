namespace Rollendra.Game.Data;

/// <summary>A campaign before 1.2.0. The file also contains the thumbnail.</summary>
public sealed class Campaign_1_0_15
{
    public byte[] Thumbnail = [];
    public string? ThumbnailPath;
    public List<Chapter> Chapters = [];

    /// <summary>The type is object, so that an invalid version doesn't make the whole campaign unreadable.</summary>
    public object? Version;

    public Campaign create() => new() { ThumbnailPath = ThumbnailPath, Chapters = Chapters, Version = new Version(1, 0, 15) };
}
