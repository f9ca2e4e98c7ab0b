namespace Rollendra.Game.Data;

/// <summary>The order of a campaign's levels, and which of them are unlocked.</summary>
public sealed partial class CampaignProgressManager
{
    public string? GetChapterByLevelName(string level) => ChapterOf(level)?.Name;

    public CampaignLevel? GetLevel(string id) => Campaign.AllLevels.Find(level => level.Name == id);

    public CampaignLevel? CampaignLevelByName(string level) => GetLevel(level);

    public CampaignLevel? GetNextLevelInChapter(string name) =>
        ChapterOf(name)?.Levels.SkipWhile(level => level.Name != name).Skip(1).FirstOrDefault();

    public CampaignLevel? GetPreviousLevelInChapter(string id) =>
        ChapterOf(id)?.Levels.TakeWhile(level => level.Name != id).LastOrDefault();

    public CampaignLevel? GetNextLevel(string id) => GetAdjacentLevel(id, +1);

    public CampaignLevel? GetPreviousLevelInChapters(string id) => GetAdjacentLevel(id, -1);

    /// <summary>Whether all earlier chapters are finished. A chapter also stays unlocked once one of its levels is finished.</summary>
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

    /// <summary>Returns the next level, or null if it is locked. For an arena, returns the next unlocked arena.</summary>
    public CampaignLevel? GetNextUnlockedLevel(string id) => IsArena(id) ? GetNextUnlockedArena(id) : GetNextUnlockedChapterLevel(id);

    public CampaignLevel? GetPreviousUnlockedLevel(string id) =>
        IsArena(id) ? GetPreviousUnlockedArena(id) : GetPreviousLevelInChapters(id);

    public CampaignLevel? GetNextUnlockedChapterLevel(string id) =>
        GetNextLevel(id) is { } next && IsLevelUnlocked(next.Name!) ? next : null;

    public CampaignLevel? GetNextUnlockedArena(string levelName) =>
        Campaign.Arenas.SkipWhile(arena => arena.Name != levelName).Skip(1).FirstOrDefault(IsArenaUnlocked);

    /// <summary>Returns the campaign's first unlocked arena if it is before this one. Doesn't look for the nearest one.</summary>
    public CampaignLevel? GetPreviousUnlockedArena(string levelName)
    {
        var arenas = Campaign.Arenas;
        var index = arenas.FindIndex(arena => arena.Name == levelName);
        return arenas.Take(index).FirstOrDefault(IsArenaUnlocked);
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

    private bool IsArenaUnlocked(CampaignLevel arena) => GetUnlocked(arena.Name!) || !arena.Level!.Locked;

    private Chapter? ChapterOf(string level) => Campaign.Chapters.Find(chapter => chapter.Levels.Exists(entry => entry.Name == level));

    /// <summary>Returns the next level (step 1) or the previous one (step -1), across chapters. Null if there is none.</summary>
    private CampaignLevel? GetAdjacentLevel(string id, int step)
    {
        var levels = Campaign.Chapters.SelectMany(chapter => chapter.Levels).ToList();
        var index = levels.FindIndex(level => level.Name == id);
        return index < 0 ? null : levels.ElementAtOrDefault(index + step);
    }
}
