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
        if (time is not { } reached || (entry?.LevelTimes ?? entry?.Level?.LevelTimes) is not { } times) return MedalType.None;
        if (times.SpecialTime > 0 && reached <= times.SpecialTime) return MedalType.Special;
        return MedalAt(times.MedalTimes.FindLastIndex(threshold => threshold >= reached));
    }

    public MedalType GetBestMedal(string level) => GetMedal(level, GetLevelResult(level)?.PersonalBest);

    /// <summary>The medal above the best one so far, and the time needed for it minus the time of this race, which is negative.</summary>
    public (MedalType Medal, float Time) GetNextLevelAndTime(float time, string levelName)
    {
        var next = Rank(GetBestMedal(levelName)) + 1;
        var needed = GetLevel(levelName)?.LevelTimes?.MedalTimes.ElementAtOrDefault(next) ?? 0;
        return next < Rank(MedalType.Special) && needed > 0 ? (MedalTypes[next], needed - time) : (MedalType.None, 0);
    }

    /// <summary>The average medal of the chapter's levels, rounded down. A level without a medal counts one step below bronze.</summary>
    public MedalType CalculateMedalForChapter(string name)
    {
        var levels = Campaign.Chapters.Find(chapter => chapter.Name == name)!.Levels;
        return levels.Count == 0
            ? MedalType.None
            : MedalAt((int)MathF.Floor((float)levels.Average(level => Rank(GetBestMedal(level.Name!)))));
    }

    public void Clear()
    {
        Progress.ChapterResults.Clear();
        Progress.LevelResults.Clear();
        Progress.UnlockedLevels.Clear();
        ensureConsistentModel();
    }

    private static int Rank(MedalType medal) => (int)medal - 1;

    private static MedalType MedalAt(int rank) => rank < 0 ? MedalType.None : MedalTypes[Math.Min(rank, MedalTypes.Count - 1)];

    /// <summary>
    /// Makes sure that every level has an entry. If a level moved to another chapter, or its chapter was renamed, its result moves too: a
    /// copy left behind could later be taken for the current result.
    /// </summary>
    private void ensureConsistentModel()
    {
        foreach (var chapters in Campaign.Chapters.GroupBy(chapter => chapter.Name!))
        {
            if (!Progress.ChapterResults.TryGetValue(chapters.Key, out var results))
                Progress.ChapterResults[chapters.Key] = results = new();
            results.Present = [.. chapters.SelectMany(chapter => chapter.Levels).Select(level => level.Name!)];
            foreach (var level in results.Present)
            {
                results.Levels.Remove(level, out var own);
                var other = Progress.TakeResult(level);
                results.Levels[level] = own ?? other ?? new();
            }
        }

        foreach (var entry in Campaign.AllLevels)
        {
            Progress.LevelResults.TryAdd(entry.Name!, new());
            if (entry.Level is { } level) Progress.Find(entry.Name!)!.WorkshopId = Campaign.ItemOf(level);
        }
    }
}
