using Rollendra.Game.Data;

namespace Rollendra.Game.Race;

/// <summary>The open level, and the campaign, chapter and level that were chosen last in the menu.</summary>
public sealed class LevelSettings
{
    public Campaign? Campaign;
    public Level? Level;

    /// <summary>The part of the level that the editor opened last: the level as a whole, or one of its groups.</summary>
    public string? Section;
    public Campaign? ContinueCampaign;
    public Chapter? ContinueChapter;
    public Level? ContinueLevel;
}
