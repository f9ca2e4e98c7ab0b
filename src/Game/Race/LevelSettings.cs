using Rollendra.Game.Data;

namespace Rollendra.Game.Race;

/// <summary>The open level, and what was chosen last in the menu, where "Continue" looks for the next level.</summary>
public sealed class LevelSettings
{
    public Campaign? Campaign;
    public Level? Level;

    /// <summary>The part of the level that was chosen in the editor.</summary>
    public string? Section;
    public Campaign? ContinueCampaign;
    public Chapter? ContinueChapter;
    public Level? ContinueLevel;
}
