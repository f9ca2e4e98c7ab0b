namespace Rollendra.Game.Data;

/// <summary>The rules by which a player gets through a campaign: results, medals, and what is unlocked.</summary>
public sealed partial class CampaignProgressManager
{
    /// <summary>From the lowest to the highest, in the order of a level's medal times.</summary>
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

    /// <summary>The first level that isn't finished yet; null if all are.</summary>
    public CampaignLevel? ContinueLevel => Campaign.ChapterLevels.Find(level => !GetLevelResult(level.Name!)!.Finished);

    public ChapterResults GetChapterResult(string chapter) => Progress.ChapterResults[chapter];

    public LevelResult? GetLevelResult(string level) => GetChapterByLevelName(level) is { } chapter
        ? GetChapterResult(chapter).Levels[level]
        : Progress.Find(level);

    /// <summary>Records a finish. The first one also gives the time left on the clock to the chapter's next level as a bonus.</summary>
    public LevelResult SetLevelTime(CampaignLevel campaignLevel, float time, float bonus)
    {
        var name = campaignLevel.Name!;
        var result = GetLevelResult(name)!;
        result.PersonalBest = MathF.Min(result.PersonalBest ?? float.MaxValue, time);
        if (result.Finished) return result;

        result.Time = time;
        if (campaignLevel.LevelTimes != null && GetNextLevelInChapter(name) is { } next) GetLevelResult(next.Name!)!.Bonus = bonus;
        return result;
    }

    public MedalType GetMedal(string level, float? time)
    {
        var entry = GetLevel(level);
        var times = entry?.LevelTimes ?? entry?.Level?.LevelTimes;
        if (time is null || times is null) return MedalType.None;
        if (times.SpecialTime > 0 && time <= times.SpecialTime) return MedalType.Special;

        // The medal times go down, so the last one that isn't faster than the player's belongs to the best medal.
        var rank = times.MedalTimes.FindLastIndex(medalTime => medalTime >= time);
        return MedalAt(rank);
    }

    public MedalType GetBestMedal(string level) => GetMedal(level, GetLevelResult(level)?.PersonalBest);

    /// <summary>The medal above the best one so far, and the time needed for it minus the time of this race, which is negative.</summary>
    public (MedalType Medal, float Time) GetNextLevelAndTime(float time, string levelName)
    {
        var nextRank = Rank(GetBestMedal(levelName)) + 1;
        var neededTime = GetLevel(levelName)?.LevelTimes?.MedalTimes.ElementAtOrDefault(nextRank) ?? 0;
        var canBeEarned = nextRank < Rank(MedalType.Special) && neededTime > 0;
        return canBeEarned ? (MedalTypes[nextRank], neededTime - time) : (MedalType.None, 0);
    }

    /// <summary>The average medal of the chapter's levels, rounded down. A level without a medal counts one step below bronze.</summary>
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

    /// <summary>The medal's index in <see cref="MedalTypes"/> and in a level's medal times; -1 for no medal.</summary>
    private static int Rank(MedalType medal) => (int)medal - 1;

    private static MedalType MedalAt(int rank) => rank < 0 ? MedalType.None : MedalTypes[Math.Min(rank, MedalTypes.Count - 1)];

    /// <summary>
    /// Makes sure that every level has an entry. If a level moved to another chapter, or its chapter was renamed, its result moves too: a
    /// copy left behind could later be taken for the current result.
    /// </summary>
    private void ensureConsistentModel()
    {
        // Chapters with the same name share their results.
        foreach (var sameNamed in Campaign.Chapters.GroupBy(chapter => chapter.Name!))
        {
            if (!Progress.ChapterResults.TryGetValue(sameNamed.Key, out var results))
                Progress.ChapterResults[sameNamed.Key] = results = new();
            results.PresentLevels = [.. sameNamed.SelectMany(chapter => chapter.Levels).Select(level => level.Name!)];
            foreach (var level in results.PresentLevels)
            {
                results.Levels.Remove(level, out var ownResult);
                var resultElsewhere = Progress.TakeResult(level);
                results.Levels[level] = ownResult ?? resultElsewhere ?? new();
            }
        }

        foreach (var entry in Campaign.AllLevels)
        {
            Progress.LevelResults.TryAdd(entry.Name!, new());
            if (entry.Level is { } level) Progress.Find(entry.Name!)!.WorkshopId = Campaign.ItemOf(level);
        }
    }
}
