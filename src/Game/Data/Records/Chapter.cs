namespace Rollendra.Game.Data;

/// <summary>A named sequence of levels in a campaign.</summary>
public sealed class Chapter
{
    /// <summary>Maximum number of characters. Keeps the player's progress small, even if a downloaded campaign has huge names.</summary>
    public const int MaxNameLength = 500;

    public string? Name;
    public List<CampaignLevel> Levels = [];
    public string? ThemePath;

    public override string? ToString() => Name;
}
