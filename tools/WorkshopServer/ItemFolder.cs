using System.Collections.Specialized;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Rollendra.Tools.WorkshopServer;

/// <summary>
/// The items that a server offers: "ID/item.json", and the item's own files in "ID/files". They are read anew for every request, so
/// that they can be edited meanwhile.
/// </summary>
public sealed class ItemFolder(string root)
{
    private static readonly JsonSerializerOptions json = new() { WriteIndented = true, Converters = { new JsonStringEnumConverter() } };

    public IEnumerable<StoredItem> All =>
        Directory.GetDirectories(root).Select(folder => Find(Path.GetFileName(folder))).OfType<StoredItem>();

    /// <summary>Adds an item or changes its record, and returns the folder for its files.</summary>
    public string Put(StoredItem item)
    {
        var files = Directory.CreateDirectory(FilesOf(item)).FullName;
        File.WriteAllText(Path.Combine(root, $"{item.Id}", "item.json"), JsonSerializer.Serialize(item, json));
        return files;
    }

    public StoredItem? Find(string? id) =>
        long.TryParse(id, out var number) && Path.Combine(root, $"{number}", "item.json") is var file && File.Exists(file)
            ? JsonSerializer.Deserialize<StoredItem>(File.ReadAllText(file), json)
            : null;

    /// <summary>The item's files by their relative paths.</summary>
    public Dictionary<string, FileInfo> Files(StoredItem item) =>
        Directory.CreateDirectory(FilesOf(item)).EnumerateFiles("*", SearchOption.AllDirectories)
            .ToDictionary(file => Path.GetRelativePath(FilesOf(item), file.FullName).Replace('\\', '/'));

    public IEnumerable<StoredItem> Search(NameValueCollection query)
    {
        string Text(string key) => query[key] ?? throw new ArgumentException($"The key [{key}] is missing.");

        var types = Text("types").Split(',', StringSplitOptions.RemoveEmptyEntries).Select(int.Parse).ToList();
        return All
            .Where(item => item.Name.Contains(Text("text"), StringComparison.OrdinalIgnoreCase))
            .Where(item => types.Count == 0 || types.Contains(item.Type))
            .Where(item => item.TimeStamp >= long.Parse(Text("timeFrom")) && item.TimeStamp <= long.Parse(Text("timeTo")))
            .Where(item => item.Featured || Text("featuredOnly") != "True")
            .OrderByDescending(item => Text("sort") == "Vote" ? item.Votes : item.TimeStamp).ThenBy(item => item.Id)
            .Skip((int)Math.Min(long.Parse(Text("offset")), int.MaxValue)).Take(int.Parse(Text("limit")));
    }

    private string FilesOf(StoredItem item) => Path.Combine(root, $"{item.Id}", "files");
}
