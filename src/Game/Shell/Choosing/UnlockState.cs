using Rollendra.Game.Data;

namespace Rollendra.Game.Shell;

/// <summary>What was unlocked and won at one moment. Cards animate what has changed between two such moments.</summary>
public sealed class UnlockState
{
    private readonly Dictionary<(string Campaign, string Chapter), ChapterData> chapters = [];
    private readonly Dictionary<(string Campaign, string Level), LevelData> levels = [];

    /// <summary>Copies the present progress.</summary>
    public UnlockState(GameProgressManager gameProgress)
    {
        foreach (var (campaign, progress) in gameProgress.Managers)
        {
            foreach (var name in progress.Campaign.Chapters.Select(chapter => chapter.Name!))
            {
                var chapter = GetChapter(campaign, name);
                chapter.Unlocked = progress.IsChapterUnlocked(name);
                chapter.Medal = progress.CalculateMedalForChapter(name);
            }

            foreach (var name in progress.Campaign.AllLevels.Select(entry => entry.Name!))
            {
                var level = GetLevel(campaign, name);
                var result = progress.GetLevelResult(name);
                level.Unlocked = progress.IsLevelUnlocked(name);
                level.Time = result?.Time;
                level.PersonalBest = result?.PersonalBest;
            }
        }
    }

    /// <summary>If the chapter has no entry yet, adds one that says that it is locked.</summary>
    public ChapterData GetChapter(string campaign, string chapter) => GetOrAdd(chapters, (campaign, chapter));

    /// <summary>If the level has no entry yet, adds one that says that it is locked.</summary>
    public LevelData GetLevel(string campaign, string level) => GetOrAdd(levels, (campaign, level));

    private static T GetOrAdd<T>(Dictionary<(string, string), T> entries, (string, string) key) where T : new()
    {
        if (!entries.TryGetValue(key, out var entry)) entries[key] = entry = new T();
        return entry;
    }

    public sealed class ChapterData
    {
        public bool Unlocked;
        public MedalType Medal;
    }

    public sealed class LevelData
    {
        public bool Unlocked;
        public float? Time;
        public float? PersonalBest;
    }
}
