namespace Rollendra.Game.Data;

/// <summary>Manages the player's progress in one campaign: results, medals and unlocked levels.</summary>
public sealed partial class CampaignProgressManager
{
    /// <summary>All medals from the lowest to the highest, in the same order as <see cref="LevelTimes.MedalTimes"/>.</summary>
    public static readonly IReadOnlyList<MedalType> MedalTypes =
        [MedalType.Bronze, MedalType.Silver, MedalType.Gold, MedalType.Platinum, MedalType.Special];

    public CampaignProgressManager(CampaignProgress progress, Campaign campaign)
    {
        Progress = progress;
        Campaign = campaign;
        ensureConsistentModel();
    }

    public CampaignProgress Progress { get; }
    public Campaign Campaign { get; }

    /// <summary>The first unfinished level. Null if all levels are finished.</summary>
    public CampaignLevel? ContinueLevel => Campaign.ChapterLevels.Find(level => !GetLevelResult(level.Name!)!.Finished);

    public ChapterResults GetChapterResult(string chapter) => Progress.ChapterResults[chapter];

    public LevelResult? GetLevelResult(string level) => GetChapterByLevelName(level) is { } chapter
        ? GetChapterResult(chapter).Levels[level]
        : Progress.Find(level);

    /// <summary>Updates the results after the player has finished a level.</summary>
    /// <param name="bonus">The remaining time. After the first finish, it's stored as the bonus for the chapter's next level.</param>
    public LevelResult SetLevelTime(CampaignLevel campaignLevel, float time, float bonus)
    {
        var name = campaignLevel.Name!;
        var result = GetLevelResult(name)!;
        result.PersonalBest = MathF.Min(result.PersonalBest ?? float.MaxValue, time);
        if (result.Finished) return result;

        // Also marks the level as finished.
        result.Time = time;
        var hasTimeLimit = campaignLevel.LevelTimes != null;
        var nextLevel = GetNextLevelInChapter(name);
        if (hasTimeLimit && nextLevel != null) GetLevelResult(nextLevel.Name!)!.Bonus = bonus;
        return result;
    }

    public MedalType GetMedal(string level, float? time)
    {
        var entry = GetLevel(level);
        var times = entry?.LevelTimes ?? entry?.Level?.LevelTimes;
        if (time is null || times is null) return MedalType.None;
        if (times.SpecialTime > 0 && time <= times.SpecialTime) return MedalType.Special;

        // Find the last medal whose time the player has reached: the medals are sorted from the lowest to the highest.
        var rank = times.MedalTimes.FindLastIndex(medalTime => medalTime >= time);
        return MedalAt(rank);
    }

    public MedalType GetBestMedal(string level) => GetMedal(level, GetLevelResult(level)?.PersonalBest);

    /// <summary>
    /// Returns the medal above the best one so far, and its time minus that of this race: negative once the result has been recorded.
    /// </summary>
    public (MedalType Medal, float Time) GetNextLevelAndTime(float time, string levelName)
    {
        var nextRank = Rank(GetBestMedal(levelName)) + 1;
        var neededTime = GetLevel(levelName)?.LevelTimes?.MedalTimes.ElementAtOrDefault(nextRank) ?? 0;
        var canBeEarned = nextRank < Rank(MedalType.Special) && neededTime > 0;
        return canBeEarned ? (MedalTypes[nextRank], neededTime - time) : (MedalType.None, 0);
    }

    /// <summary>Returns the average medal of the chapter's levels, rounded down. Levels without a medal rank one below bronze.</summary>
    public MedalType CalculateMedalForChapter(string name)
    {
        var levels = Campaign.Chapters.Find(chapter => chapter.Name == name)!.Levels;
        if (levels.Count == 0) return MedalType.None;

        var averageRank = (float)levels.Average(level => Rank(GetBestMedal(level.Name!)));
        return MedalAt((int)MathF.Floor(averageRank));
    }

    public void Clear()
    {
        Progress.ChapterResults.Clear();
        Progress.LevelResults.Clear();
        Progress.UnlockedLevels.Clear();
        ensureConsistentModel();
    }

    /// <summary>Returns the medal's index in <see cref="MedalTypes"/> and in a level's medal times, or -1 for no medal.</summary>
    private static int Rank(MedalType medal) => (int)medal - 1;

    private static MedalType MedalAt(int rank) => rank < 0 ? MedalType.None : MedalTypes[Math.Min(rank, MedalTypes.Count - 1)];

    /// <summary>
    /// Adapts the saved results to the campaign's current chapters and levels. Creates missing results, and moves those of levels that are
    /// now in another chapter or whose chapter was renamed. No copies stay behind: they could later be taken for the current results.
    /// </summary>
    private void ensureConsistentModel()
    {
        // Chapters with the same name share their results.
        foreach (var sameNamed in Campaign.Chapters.GroupBy(chapter => chapter.Name!))
        {
            if (!Progress.ChapterResults.TryGetValue(sameNamed.Key, out var results))
                Progress.ChapterResults[sameNamed.Key] = results = new();
            results.CurrentLevels = [.. sameNamed.SelectMany(chapter => chapter.Levels).Select(level => level.Name!)];
            foreach (var level in results.CurrentLevels)
            {
                // Remember this chapter's result before RemoveResults deletes the level's results in all chapters.
                results.Levels.Remove(level, out var ownResult);
                var resultElsewhere = Progress.RemoveResults(level);
                results.Levels[level] = ownResult ?? resultElsewhere ?? new();
            }
        }

        // LevelResults is for levels outside the chapters, but the others have an empty entry too.
        foreach (var entry in Campaign.AllLevels)
        {
            Progress.LevelResults.TryAdd(entry.Name!, new());
            if (entry.Level is { } level) Progress.Find(entry.Name!)!.WorkshopId = Campaign.WorkshopIdOf(level);
        }
    }
}
