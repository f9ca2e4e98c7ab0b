using Newtonsoft.Json;

namespace Rollendra.Game.Data;

/// <summary>A level's entry in a campaign.</summary>
public sealed class CampaignLevel
{
    /// <summary>The name of the level's folder, which is in the campaign's folder.</summary>
    public string? Name;

    /// <summary>Time limit and medal times in this campaign. If null, there is no limit, and the level's own medal times apply.</summary>
    public LevelTimes? LevelTimes;
    public string? ThemePath;

    /// <summary>The loaded level. Set by <see cref="LevelStorage"/>.</summary>
    [JsonIgnore] public Level? Level;

    public override string? ToString() => Name;
}
