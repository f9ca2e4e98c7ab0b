namespace Rollendra.Game.Data;

/// <summary>A named sequence of levels in a campaign.</summary>
public sealed class Chapter
{
    /// <summary>In characters; longer names are cut. The player's progress keeps each name, and a stranger's may have megabytes.</summary>
    public const int MaxNameLength = 500;

    public string? Name;
    public List<CampaignLevel> Levels = [];
    public string? ThemePath;

    public override string? ToString() => Name;
}
