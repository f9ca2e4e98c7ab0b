namespace Rollendra.Game.Workshop;

public enum WorkshopQuerySort { Vote, Date }

/// <summary>What the workshop service can be asked. Calls begin on the main thread and go on there; none is tried again.</summary>
public interface IWorkshop
{
    /// <param name="time">How far back from now the items may reach.</param>
    /// <param name="page">Counted from 1.</param>
    Task<IEnumerable<WorkshopItem>> Query(
        string? search, WorkshopQuerySort sort, IEnumerable<WorkshopItem.ItemType> types, TimeSpan time,
        int limit, int page, bool featuredOnly);

    Task<WorkshopItem> GetById(ulong id);

    /// <summary>Writes all files of the item below the folder, and tells of each how far it is, from 0 to 1.</summary>
    Task Download(WorkshopItem item, string path, Action<FileItem, float> progress, CancellationToken unwanted = default);
}
