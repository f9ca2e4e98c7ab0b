using System.ComponentModel;
using Newtonsoft.Json;

namespace Rollendra.Game.Data;

/// <summary>All that a player has reached, as stored in "save.json.enc".</summary>
public sealed class GameProgress : IVersion
{
    /// <summary>By campaign name. Includes campaigns that are gone, since they may come back.</summary>
    public Dictionary<string, CampaignProgress> CampainProgress = [];

    /// <summary>Whether the next start opens the first level instead of the menu.</summary>
    public bool FirstRun = true;

    /// <summary>Only set when progress of an old version was taken over.</summary>
    public Version? Version { get; set; }

    internal CampaignProgress Of(string campaign)
    {
        if (!CampainProgress.TryGetValue(campaign, out var progress)) CampainProgress[campaign] = progress = new();
        return progress;
    }
}

/// <summary>What a player has reached in one campaign.</summary>
public sealed class CampaignProgress
{
    public Dictionary<string, ChapterResults> ChapterResults = [];

    /// <summary>The results of levels outside the chapters. Levels in chapters have an empty entry here.</summary>
    public Dictionary<string, LevelResult> LevelResults = [];

    /// <summary>Levels opened by secret paths and areas.</summary>
    public HashSet<string> UnlockedLevels = [];

    /// <summary>The names of all levels that have an entry here, including levels that no longer exist.</summary>
    internal HashSet<string> Levels =>
        [.. ChapterResults.Values.SelectMany(chapter => chapter.Levels.Keys), .. LevelResults.Keys, .. UnlockedLevels];

    internal LevelResult? Find(string level)
    {
        foreach (var chapter in ChapterResults.Values)
            if (chapter.Levels.TryGetValue(level, out var result)) return result;
        return LevelResults.GetValueOrDefault(level);
    }

    /// <summary>Deletes a level's progress and returns what it was.</summary>
    internal LevelHistory Take(string level)
    {
        var result = TakeResult(level);
        var wasUnlocked = UnlockedLevels.Remove(level);
        return new LevelHistory(result, wasUnlocked);
    }

    /// <summary>Deletes a level's results everywhere and returns the first of them.</summary>
    internal LevelResult? TakeResult(string level)
    {
        LevelResult? first = null;
        foreach (var chapter in ChapterResults.Values)
            if (chapter.Levels.Remove(level, out var chapterResult)) first ??= chapterResult;
        if (LevelResults.Remove(level, out var looseResult)) first ??= looseResult;
        return first;
    }

    /// <summary>Stores a level's progress. If the level is in a chapter, the campaign's manager moves the result there.</summary>
    internal void Put(string level, LevelHistory history)
    {
        // Nothing that is stored under this name may remain.
        Take(level);
        if (history.Result != null) LevelResults[level] = history.Result;
        if (history.Unlocked) UnlockedLevels.Add(level);
    }

    /// <summary>Removes overlong chapter names that older versions stored. The chapters find their results again by their levels.</summary>
    /// <returns>Whether there were any such names.</returns>
    internal bool DropEndlessNames()
    {
        var endless = ChapterResults.Where(entry => entry.Key.Length > Chapter.MaxNameLength).ToList();
        foreach (var (name, results) in endless)
        {
            ChapterResults.Remove(name);
            foreach (var (level, result) in results.Levels) LevelResults[level] = result;
        }

        return endless.Count > 0;
    }
}

/// <summary>What a player has reached in one level.</summary>
internal readonly record struct LevelHistory(LevelResult? Result, bool Unlocked)
{
    public bool IsEmpty => !Unlocked && Result is null or { Time: null, Bonus: null, PersonalBest: null };
}

/// <summary>The results of a chapter's levels by their names.</summary>
public sealed class ChapterResults
{
    public Dictionary<string, LevelResult> Levels = [];

    /// <summary>
    /// The levels that the chapter has now. Results of other levels stay stored but don't count; otherwise the old name of a renamed level
    /// would keep the next chapter locked for good.
    /// </summary>
    internal HashSet<string>? PresentLevels { get; set; }

    [JsonIgnore] public bool Finished => PresentResults.All(result => result.Finished);

    [JsonIgnore] public bool Played => PresentResults.Any(result => result.Finished);

    private IEnumerable<LevelResult> PresentResults =>
        Levels.Where(entry => PresentLevels is null || PresentLevels.Contains(entry.Key)).Select(entry => entry.Value);
}

/// <summary>A player's times in one level, in seconds. Each is null until there is one.</summary>
public sealed class LevelResult
{
    /// <summary>The time of the first finish. Later ones don't change it.</summary>
    public float? Time;

    /// <summary>The time left on the clock when the previous level was first finished.</summary>
    public float? Bonus;
    public float? PersonalBest;

    /// <summary>The workshop item that the level came from, or -1. Another item's level may get the same name later.</summary>
    [DefaultValue(-1L), JsonProperty(DefaultValueHandling = DefaultValueHandling.Ignore)] public long WorkshopId = -1;

    [JsonIgnore] public bool Finished => Time != null;
}
