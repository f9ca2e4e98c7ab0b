namespace Rollendra.Game.Workshop;

public enum WorkshopQuerySort { Vote, Date }

/// <summary>Sends requests to the workshop service. Calls and callbacks run on the main thread. Failed requests aren't repeated.</summary>
public interface IWorkshop
{
    /// <param name="time">Maximum age of the items.</param>
    /// <param name="page">Number of the page, starting at 1.</param>
    Task<IEnumerable<WorkshopItem>> Query(
        string? search, WorkshopQuerySort sort, IEnumerable<WorkshopItem.ItemType> types, TimeSpan time,
        int limit, int page, bool featuredOnly);

    Task<WorkshopItem> GetById(ulong id);

    /// <summary>Downloads all files of the item to a folder. Reports the progress of each file, from 0 to 1.</summary>
    Task Download(WorkshopItem item, string path, Action<FileItem, float> progress, CancellationToken cancellationToken = default);
}
