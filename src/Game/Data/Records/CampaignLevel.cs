using Newtonsoft.Json;

namespace Rollendra.Game.Data;

/// <summary>A level's entry in a campaign.</summary>
public sealed class CampaignLevel
{
    /// <summary>The level's folder in the campaign's folder.</summary>
    public string? Name;

    /// <summary>If null, there is no time limit here, and the medals follow from the level's own times.</summary>
    public LevelTimes? LevelTimes;
    public string? ThemePath;

    /// <summary>The loaded record; the campaign's storage puts it here.</summary>
    [JsonIgnore] public Level? Level;

    public override string? ToString() => Name;
}
