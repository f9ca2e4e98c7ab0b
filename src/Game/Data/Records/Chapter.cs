namespace Rollendra.Game.Data;

/// <summary>A named run of levels in a campaign.</summary>
public sealed class Chapter
{
    /// <summary>In letters. The player's progress keeps each name for good, and a stranger's may go on for megabytes.</summary>
    public const int LongestName = 500;

    public string? Name;
    public List<CampaignLevel> Levels = [];
    public string? ThemePath;

    public override string? ToString() => Name;
}
