using Rollendra.Game.Data;

namespace Rollendra.Game.Race;

/// <summary>Where the player is, for the whole run and across all scenes.</summary>
public static class LevelSession
{
    public static LevelSettings Settings { get; } = new();

    /// <summary>The open menu pages, joined with "/".</summary>
    public static string? MenuPath { get; set; }
}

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
