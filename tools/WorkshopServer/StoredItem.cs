namespace Rollendra.Tools.WorkshopServer;

/// <summary>What "item.json" says about an item: its record, and what only the server knows.</summary>
public sealed record StoredItem(long Id, string Name)
{
    public const int Level = 0;
    public const int Block = 1;
    public const int Campaign = 2;

    public int Type { get; init; } = Level;
    public long TimeStamp { get; init; } = DateTimeOffset.UtcNow.ToUnixTimeSeconds() - 60;
    public long AuthorId { get; init; } = 7;
    public string AuthorName { get; init; } = "Ada";
    public string? Description { get; init; }
    public string[] Tags { get; init; } = [];
    public string? Version { get; init; }

    public int Votes { get; init; }
    public bool Featured { get; init; } = true;

    /// <summary>Paths that the item lists among its files although no such files exist.</summary>
    public string[] FalseFiles { get; init; } = [];

    /// <summary>What goes wrong when one of the item's files is sent, by the file's path.</summary>
    public Dictionary<string, Trouble> Troubles { get; init; } = [];
}
