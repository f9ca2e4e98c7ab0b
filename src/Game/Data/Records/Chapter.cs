namespace Rollendra.Game.Data;

/// <summary>A named run of levels in a campaign.</summary>
public sealed class Chapter
{
    public string? Name;
    public List<CampaignLevel> Levels = [];
    public string? ThemePath;

    public override string? ToString() => Name;
}
