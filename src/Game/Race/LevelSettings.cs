using Rollendra.Game.Data;

namespace Rollendra.Game.Race;

/// <summary>The current level, and the campaign, chapter and level that were last selected in the menu.</summary>
public sealed class LevelSettings
{
    public Campaign? Campaign;
    public Level? Level;

    /// <summary>The part of the level that was last opened in the editor: the whole level, or one of its groups.</summary>
    public string? Section;
    public Campaign? ContinueCampaign;
    public Chapter? ContinueChapter;
    public Level? ContinueLevel;
}
