using Newtonsoft.Json;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>A campaign as stored in "campaign.json": levels in chapters, and other levels outside them.</summary>
[JsonConverter(typeof(ForgivingJsonConverter))]
public sealed class Campaign : IVersion, IStorageProvider, IResourceProvider, IWorkshopItem, IForgivingRecord
{
    /// <summary>The removed entries of unreadable levels, each with the name of its chapter and its index there.</summary>
    private readonly List<(string? Chapter, int Index, CampaignLevel Entry)> unreadable = [];

    public long WorkshopId { get; set; } = -1;
    public long Timestamp { get; set; } = -1;
    public string? Author { get; set; }
    public string? Description { get; set; }
    public List<string> Tags { get; set; } = [];
    public string? ThumbnailPath { get; set; }
    public string? ThemePath { get; set; }
    public List<Chapter> Chapters { get; set; } = [];

    /// <summary>Levels outside the chapters: practice levels and arenas.</summary>
    public List<CampaignLevel> Other { get; set; } = [];
    public Version? Version { get; set; }

    /// <summary>The name of the campaign's folder. If two campaigns have the same name, one of them gets a number.</summary>
    [JsonIgnore] public string? Name { get; set; }

    /// <summary>Whether the campaign came with the game.</summary>
    [JsonIgnore] public bool Original { get; set; }
    [JsonIgnore] public bool Writable { get; set; }
    [JsonIgnore] public bool Deletable { get; set; }

    /// <summary>Whether this is <see cref="LevelManager.MiscCampaign"/>, with the levels that belong to no campaign.</summary>
    [JsonIgnore] public bool IsMisc { get; set; }
    [JsonIgnore] public ResourceManager? ResourceManager { get; set; }
    [JsonIgnore] List<string> IForgivingRecord.Problems { get; } = [];
    [JsonIgnore] bool IForgivingRecord.NeedsBackup { get; set; }

    [JsonIgnore] public string? RelativePath => ResourceManager?.RelativeToStorage;
    [JsonIgnore] public string? Path => ResourceManager?.Path;
    [JsonIgnore] public Storage? Storage => ResourceManager?.Storage;

    [JsonIgnore] public List<CampaignLevel> AllLevels => [.. Chapters.SelectMany(chapter => chapter.Levels), .. Other];

    [JsonIgnore] public List<CampaignLevel> ChapterLevels => Visible(Chapters.SelectMany(chapter => chapter.Levels));

    [JsonIgnore] public List<CampaignLevel> OtherLevels => Visible(Other);

    [JsonIgnore] public List<CampaignLevel> PracticeLevels => OtherLevels.FindAll(entry => entry.Level!.LevelType != LevelType.Arena);

    [JsonIgnore] public List<CampaignLevel> Arenas => OtherLevels.FindAll(entry => entry.Level!.LevelType == LevelType.Arena);

    [JsonIgnore] public List<CampaignLevel> UnlockableLevels => OtherLevels;

    private static List<CampaignLevel> Visible(IEnumerable<CampaignLevel> entries) =>
        [.. entries.Where(entry => entry.Level is { Hidden: false })];

    /// <summary>Whether the level's files are in this campaign's folder.</summary>
    public bool Holds(Level level) => level.Path!.IsSubPathOf(Path!);

    /// <summary>Returns the id of the workshop item that contained the level, or -1.</summary>
    internal long WorkshopIdOf(Level level) => WorkshopId == -1 ? level.WorkshopId : WorkshopId;

    /// <summary>Removes unreadable levels until the next save or load. They are restored then, since they may be repaired.</summary>
    internal void RemoveUnreadableLevels()
    {
        foreach (var chapter in Chapters) RemoveUnreadableLevels(chapter.Name, chapter.Levels);
        RemoveUnreadableLevels(null, Other);
    }

    /// <summary>Inserts the removed entries of unreadable levels again, at their old positions.</summary>
    internal void RestoreUnreadableLevels()
    {
        foreach (var (chapter, index, entry) in unreadable)
        {
            var levels = Chapters.Find(other => other.Name == chapter)?.Levels ?? Other;
            levels.Insert(Math.Min(index, levels.Count), entry);
        }

        unreadable.Clear();
    }

    private void RemoveUnreadableLevels(string? chapter, List<CampaignLevel> levels)
    {
        for (var index = 0; index < levels.Count; index++)
            if (levels[index].Level is null) unreadable.Add((chapter, index, levels[index]));
        levels.RemoveAll(entry => entry.Level is null);
    }

    public bool ShouldSerializeTags() => Tags.Count > 0;
    public bool ShouldSerializeChapters() => Chapters.Count > 0;
    public bool ShouldSerializeOther() => Other.Count > 0;

    public override string? ToString() => Name;
}
