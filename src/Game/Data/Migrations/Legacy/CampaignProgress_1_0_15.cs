using Newtonsoft.Json;

namespace Rollendra.Game.Data;

/// <summary>The player's progress before 1.2.0, when there was only one campaign.</summary>
public sealed class CampaignProgress_1_0_15
{
    public Dictionary<string, ChapterResults_1_0_15?>? ChapterResults = [];
    public bool FirstRun = true;

    public CampaignProgress create() =>
        new() { ChapterResults = ChapterResults?.ToDictionary(chapter => chapter.Key, chapter => chapter.Value?.create() ?? new()) ?? [] };
}

/// <summary>The results of a chapter's levels before 1.2.0, by level name.</summary>
public sealed class ChapterResults_1_0_15
{
    public Dictionary<string, LevelChapterResult_1_0_15?>? Levels = [];
    public MedalType_1_0_15? Medal;

    [JsonIgnore] public bool Finished => Levels?.Values.All(level => level is { Finished: true }) ?? true;

    [JsonIgnore] public bool Played => Levels?.Values.Any(level => level is { Finished: true }) ?? false;

    public ChapterResults create() =>
        new() { Levels = Levels?.ToDictionary(level => level.Key, level => level.Value?.create() ?? new()) ?? [] };
}

/// <summary>The result of a level before 1.2.0. The medal isn't migrated, because it is now calculated from the time.</summary>
public sealed class LevelChapterResult_1_0_15
{
    public float? Time;
    public float? Bonus;
    public float? PersonalBest;
    public int Tries;
    public MedalType_1_0_15 Medal;

    [JsonIgnore] public bool Finished => Time != null;

    public LevelResult create() => new() { Time = Time, Bonus = Bonus, PersonalBest = PersonalBest };
}
