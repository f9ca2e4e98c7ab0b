namespace Rollendra.Game.Data;

/// <summary>The properties of everything that can be shared through the workshop.</summary>
public interface IWorkshopItem
{
    string? Name { get; set; }
    string? Author { get; set; }
    string? Description { get; set; }
    List<string> Tags { get; set; }
    long WorkshopId { get; set; }
    long Timestamp { get; set; }
}
