using Rollendra.Game.Data;

namespace Rollendra.Game.Shell;

/// <summary>A snapshot of the player's progress. Cards compare two snapshots, and animate what has changed.</summary>
public sealed class UnlockState
{
    private readonly Dictionary<(string Campaign, string Chapter), ChapterData> chapters = [];
    private readonly Dictionary<(string Campaign, string Level), LevelData> levels = [];

    /// <summary>Takes a snapshot of the current progress.</summary>
    public UnlockState(GameProgressManager gameProgress)
    {
        foreach (var (campaign, progress) in gameProgress.Managers)
        {
            // GetChapter and GetLevel add the entries, since there are none yet.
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

    /// <summary>Returns the chapter's entry. If there is none, adds a locked one.</summary>
    public ChapterData GetChapter(string campaign, string chapter) => GetOrAdd(chapters, (campaign, chapter));

    /// <summary>Returns the level's entry. If there is none, adds a locked one.</summary>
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
