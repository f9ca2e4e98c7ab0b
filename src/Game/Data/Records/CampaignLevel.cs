using Newtonsoft.Json;

namespace Rollendra.Game.Data;

/// <summary>A level's entry in a campaign.</summary>
public sealed class CampaignLevel
{
    /// <summary>The level's folder in the campaign's folder.</summary>
    public string? Name;

    /// <summary>None: no time limit and no medals here.</summary>
    public LevelTimes? LevelTimes;
    public string? ThemePath;

    /// <summary>The loaded record; the campaign's storage puts it here.</summary>
    [JsonIgnore] public Level? Level;

    public override string? ToString() => Name;
}
