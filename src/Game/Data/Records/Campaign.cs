using Newtonsoft.Json;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>A campaign as stored in "campaign.json": levels in chapters, and other levels outside them.</summary>
[JsonConverter(typeof(ForgivingJsonConverter))]
public sealed class Campaign : IVersion, IStorageProvider, IResourceProvider, IWorkshopItem, IForgivingRecord
{
    /// <summary>The entries of levels that can't be read now, each with its chapter and its index there.</summary>
    private readonly List<(string? Chapter, int Index, CampaignLevel Entry)> unread = [];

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

    /// <summary>The folder's name, made unique among all campaigns.</summary>
    [JsonIgnore] public string? Name { get; set; }

    /// <summary>Whether the campaign came with the game.</summary>
    [JsonIgnore] public bool Original { get; set; }
    [JsonIgnore] public bool Writable { get; set; }
    [JsonIgnore] public bool Deletable { get; set; }

    /// <summary>Whether this is the campaign that holds all levels that belong to no other one.</summary>
    [JsonIgnore] public bool IsMisc { get; set; }
    [JsonIgnore] public ResourceManager? ResourceManager { get; set; }
    [JsonIgnore] List<string> IForgivingRecord.Problems { get; } = [];
    [JsonIgnore] bool IForgivingRecord.IsIncomplete { get; set; }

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

    /// <summary>The id of the workshop item that the level came with; -1 if there is none.</summary>
    internal long ItemOf(Level level) => WorkshopId == -1 ? level.WorkshopId : WorkshopId;

    /// <summary>Takes out entries whose levels can't be read. They are still written to the file, since somebody may mend them.</summary>
    internal void PutUnreadAside()
    {
        foreach (var chapter in Chapters) PutUnreadAside(chapter.Name, chapter.Levels);
        PutUnreadAside(null, Other);
    }

    /// <summary>Puts the entries that <see cref="PutUnreadAside()"/> took out back into their places.</summary>
    internal void BringBackUnread()
    {
        foreach (var (chapter, index, entry) in unread)
        {
            var levels = Chapters.Find(other => other.Name == chapter)?.Levels ?? Other;
            levels.Insert(Math.Min(index, levels.Count), entry);
        }

        unread.Clear();
    }

    private void PutUnreadAside(string? chapter, List<CampaignLevel> levels)
    {
        for (var index = 0; index < levels.Count; index++)
            if (levels[index].Level is null) unread.Add((chapter, index, levels[index]));
        levels.RemoveAll(entry => entry.Level is null);
    }

    public bool ShouldSerializeTags() => Tags.Count > 0;
    public bool ShouldSerializeChapters() => Chapters.Count > 0;
    public bool ShouldSerializeOther() => Other.Count > 0;

    public override string? ToString() => Name;
}
