namespace Rollendra.Game.Data;

/// <summary>Which level comes next, and which are open.</summary>
public sealed partial class CampaignProgressManager
{
    public string? GetChapterByLevelName(string level) => ChapterOf(level)?.Name;

    public CampaignLevel? GetLevel(string id) => Campaign.AllLevels.Find(level => level.Name == id);

    public CampaignLevel? CampaignLevelByName(string level) => GetLevel(level);

    public CampaignLevel? GetNextLevelInChapter(string name) =>
        ChapterOf(name)?.Levels.SkipWhile(level => level.Name != name).Skip(1).FirstOrDefault();

    public CampaignLevel? GetPreviousLevelInChapter(string id) =>
        ChapterOf(id)?.Levels.TakeWhile(level => level.Name != id).LastOrDefault();

    public CampaignLevel? GetNextLevel(string id) => LevelBeside(id, +1);

    public CampaignLevel? GetPreviousLevelInChapters(string id) => LevelBeside(id, -1);

    /// <summary>Whether all earlier chapters are finished, or a level of this one is: it stays open even if they get new levels.</summary>
    public bool IsChapterUnlocked(string name) =>
        Campaign.Chapters.TakeWhile(chapter => chapter.Name != name).All(chapter => GetChapterResult(chapter.Name!).Finished)
        || GetChapterResult(name).Played;

    public bool IsLevelUnlocked(string name)
    {
        if (GetChapterByLevelName(name) is not { } chapter) return GetUnlocked(name);
        if (!IsChapterUnlocked(chapter)) return false;
        if (GetPreviousLevelInChapters(name) is not { } previous) return true;
        return GetLevelResult(previous.Name!)!.Finished || GetLevelResult(name)!.Finished;
    }

    /// <summary>After a level, the next one if it is open; after an arena, the next open arena. Otherwise null.</summary>
    public CampaignLevel? GetNextUnlockedLevel(string id) => IsArena(id) ? GetNextUnlockedArena(id) : GetNextUnlockedChapterLevel(id);

    public CampaignLevel? GetPreviousUnlockedLevel(string id) =>
        IsArena(id) ? GetPreviousUnlockedArena(id) : GetPreviousLevelInChapters(id);

    public CampaignLevel? GetNextUnlockedChapterLevel(string id) =>
        GetNextLevel(id) is { } next && IsLevelUnlocked(next.Name!) ? next : null;

    public CampaignLevel? GetNextUnlockedArena(string levelName) =>
        Campaign.Arenas.SkipWhile(arena => arena.Name != levelName).Skip(1).FirstOrDefault(IsArenaOpen);

    /// <summary>The earliest open arena before this one, not the nearest.</summary>
    public CampaignLevel? GetPreviousUnlockedArena(string levelName)
    {
        var arenas = Campaign.Arenas;
        var index = arenas.FindIndex(arena => arena.Name == levelName);
        return arenas.Take(index).FirstOrDefault(IsArenaOpen);
    }

    public bool GetUnlocked(string level) => Progress.UnlockedLevels.Contains(level);

    public void SetUnlocked(string level, bool unlocked)
    {
        if (unlocked) Progress.UnlockedLevels.Add(level);
        else Progress.UnlockedLevels.Remove(level);
    }

    public void UnlockLevel(string level) => SetUnlocked(level, true);

    private bool IsArena(string id) =>
        (GetLevel(id) ?? throw new ArgumentException($"Level [{id}] does not exist.")).Level?.LevelType == LevelType.Arena;

    private bool IsArenaOpen(CampaignLevel arena) => GetUnlocked(arena.Name!) || !arena.Level!.Locked;

    private Chapter? ChapterOf(string level) => Campaign.Chapters.Find(chapter => chapter.Levels.Exists(entry => entry.Name == level));

    /// <summary>The next level (step 1) or the previous one (step -1) in the order of all chapters; null if there is none.</summary>
    private CampaignLevel? LevelBeside(string id, int step)
    {
        var levels = Campaign.Chapters.SelectMany(chapter => chapter.Levels).ToList();
        var index = levels.FindIndex(level => level.Name == id);
        return index < 0 ? null : levels.ElementAtOrDefault(index + step);
    }
}
