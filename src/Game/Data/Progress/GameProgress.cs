using System.ComponentModel;
using Newtonsoft.Json;

namespace Rollendra.Game.Data;

/// <summary>The player's progress in all campaigns, stored in "save.json.enc".</summary>
public sealed class GameProgress : IVersion
{
    /// <summary>Progress by campaign name. Deleted campaigns keep their progress, since they may be installed again.</summary>
    public Dictionary<string, CampaignProgress> CampainProgress = [];

    /// <summary>Whether the next start opens the first level instead of the menu.</summary>
    public bool FirstRun = true;

    /// <summary>Only set if the progress was migrated from an old version.</summary>
    public Version? Version { get; set; }

    internal CampaignProgress GetOrAdd(string campaign)
    {
        if (!CampainProgress.TryGetValue(campaign, out var progress)) CampainProgress[campaign] = progress = new();
        return progress;
    }
}

/// <summary>The player's progress in one campaign.</summary>
public sealed class CampaignProgress
{
    public Dictionary<string, ChapterResults> ChapterResults = [];

    /// <summary>Results of levels outside the chapters, by name. Levels in chapters have an empty entry here.</summary>
    public Dictionary<string, LevelResult> LevelResults = [];

    /// <summary>Names of the levels that the player has unlocked by finding secrets.</summary>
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

    /// <summary>Removes a level's progress and returns it.</summary>
    internal LevelHistory RemoveHistory(string level)
    {
        var result = RemoveResults(level);
        var wasUnlocked = UnlockedLevels.Remove(level);
        return new LevelHistory(result, wasUnlocked);
    }

    /// <summary>Removes a level's results, in and outside the chapters. Returns the first one that was found.</summary>
    internal LevelResult? RemoveResults(string level)
    {
        LevelResult? first = null;
        foreach (var chapter in ChapterResults.Values)
            if (chapter.Levels.Remove(level, out var chapterResult)) first ??= chapterResult;
        if (LevelResults.Remove(level, out var otherResult)) first ??= otherResult;
        return first;
    }

    /// <summary>Replaces a level's progress. <see cref="CampaignProgressManager"/> later moves the result to the level's chapter.</summary>
    internal void SetHistory(string level, LevelHistory history)
    {
        RemoveHistory(level);
        if (history.Result != null) LevelResults[level] = history.Result;
        if (history.Unlocked) UnlockedLevels.Add(level);
    }

    /// <summary>Removes chapters with overlong names, which old versions allowed, but keeps the results of their levels.</summary>
    /// <returns>Whether there were any such chapters.</returns>
    internal bool RemoveOverlongChapterNames()
    {
        var overlong = ChapterResults.Where(entry => entry.Key.Length > Chapter.MaxNameLength).ToList();
        foreach (var (name, results) in overlong)
        {
            ChapterResults.Remove(name);

            // The CampaignProgressManager that is created later moves these results to the chapter with the shortened name.
            foreach (var (level, result) in results.Levels) LevelResults[level] = result;
        }

        return overlong.Count > 0;
    }
}

/// <summary>The player's progress in one level.</summary>
internal readonly record struct LevelHistory(LevelResult? Result, bool Unlocked)
{
    public bool IsEmpty => !Unlocked && Result is null or { Time: null, Bonus: null, PersonalBest: null };
}

/// <summary>The results of a chapter's levels, by level name.</summary>
public sealed class ChapterResults
{
    public Dictionary<string, LevelResult> Levels = [];

    /// <summary>
    /// Names of the levels that are in the chapter now. Results of other levels are kept, but they don't count. Otherwise, a level that was
    /// removed from the chapter could never be finished, and the next chapter would stay locked.
    /// </summary>
    internal HashSet<string>? CurrentLevels { get; set; }

    [JsonIgnore] public bool Finished => CurrentResults.All(result => result.Finished);

    [JsonIgnore] public bool Played => CurrentResults.Any(result => result.Finished);

    private IEnumerable<LevelResult> CurrentResults =>
        Levels.Where(entry => CurrentLevels is null || CurrentLevels.Contains(entry.Key)).Select(entry => entry.Value);
}

/// <summary>The player's times in one level, in seconds. They are null until the player has achieved them.</summary>
public sealed class LevelResult
{
    /// <summary>The time in which the level was finished for the first time.</summary>
    public float? Time;

    /// <summary>The remaining time when the previous level was finished for the first time.</summary>
    public float? Bonus;
    public float? PersonalBest;

    /// <summary>Id of the level's workshop item, or -1. Distinguishes the level from those of other items with the same name.</summary>
    [DefaultValue(-1L), JsonProperty(DefaultValueHandling = DefaultValueHandling.Ignore)] public long WorkshopId = -1;

    [JsonIgnore] public bool Finished => Time != null;
}
