namespace Rollendra.Game.Workshop;

public enum WorkshopQuerySort { Vote, Date }

/// <summary>The requests to the workshop service. They start and continue on the main thread. A failed one isn't repeated.</summary>
public interface IWorkshop
{
    /// <param name="time">How old the items may be.</param>
    /// <param name="page">Counted from 1.</param>
    Task<IEnumerable<WorkshopItem>> Query(
        string? search, WorkshopQuerySort sort, IEnumerable<WorkshopItem.ItemType> types, TimeSpan time,
        int limit, int page, bool featuredOnly);

    Task<WorkshopItem> GetById(ulong id);

    /// <summary>Downloads all files of the item into a folder, and reports the progress of each, from 0 to 1.</summary>
    Task Download(WorkshopItem item, string path, Action<FileItem, float> progress, CancellationToken cancellationToken = default);
}
