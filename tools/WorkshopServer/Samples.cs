/*
 * Fills an item folder with data that exercises searching, downloading and failing. Write hands
 * each record to Put and then stores files in the folder that Put returns, so that folder exists
 * before anything is copied. The files come from six built-in levels and the JSON texts kept here,
 * which means that the game's assets must be in place.
 */
using Rollendra.Engine.App;
using Rollendra.Game.Core;

namespace Rollendra.Tools.WorkshopServer;

/// <summary>Items to try the workshop with, made of the built-in levels. The bad ones are not featured.</summary>
public static class Samples
{
    private const int Fillers = 60;
    private const int Hour = 3600;

    private const string Pillar = """
        { "Version": "1.5.0", "IsGroup": true, "Category": "Workshop", "Block": { "Children": [
          { "Item": { "Name": "Top", "ID": "Block", "Attributes": { "transform_0_scale": "2, 1, 2" } } },
          { "Item": { "Name": "Shaft", "ID": "Block", "Attributes": { "transform_0_scale": "1, 4, 1" } } } ] } }
        """;

    /// <summary>
    /// The level names match the folders that Write fills beside campaign.json. The space and the #
    /// in the second need escaping in a URL.
    /// </summary>
    private const string Tour = """
        { "Version": "1.5.0", "ThumbnailPath": "thumbnail.jpg",
          "Chapters": [{ "Name": "Tour", "Levels": [{ "Name": "Out" }, { "Name": "Pit #2" }] }] }
        """;

    private static readonly string[] levels = ["Blue A", "Blue B", "Blue C", "Blue D", "Blue E", "Blue F"];
    private static readonly string[] authors = ["Ada", "Mira", "Jun", "Olek"];
    private static readonly string[] kinds = ["Windy", "Steep", "Narrow", "Lazy", "Twisted", "Long", "Frozen", "Quiet", "Wild", "Tiny"];
    private static readonly string[] places = ["Ridge", "Spiral", "Bridge", "Garden", "Canyon", "Stairs"];

    public static void Write(ItemFolder items)
    {
        var now = DateTimeOffset.UtcNow.ToUnixTimeSeconds();
        // A higher ID is older: 1001 is dated 4601 seconds back, 1012 is dated 4612.
        StoredItem Good(long id, string name) => new(id, name) { TimeStamp = now - Hour - id, Description = $"{name}, a sample." };
        StoredItem Bad(long id, string name) => Good(id, name) with { Featured = false };
        // The key is a path relative to the item's files, as the server looks it up, so the other
        // files don't get this trouble.
        StoredItem Troubled(long id, string name, Trouble trouble) => Bad(id, name) with { Troubles = new() { ["block.json"] = trouble } };

        // The fillers' votes run through 0 to 59 without a tie, because 37 and 60 have no common
        // divisor above 1: 0, 37, 14, 51 and so on. Their ages grow in steps of 20 hours, up to 50
        // days.
        StoredItem[] plain =
        [
            Good(1001, "Tower") with { Version = "1.5.0", Tags = ["hard"], Votes = 100 },
            Good(1002, "Slow Lane") with { Troubles = new() { ["block.json"] = Trouble.Slow } },
            Bad(1003, "From The Future") with { Version = "99.0" },
            Bad(1004, ".."),
            Bad(1005, "Breakout") with { FalseFiles = ["../../outside.json"] },
            Troubled(1006, "Lost File", Trouble.Missing),
            Troubled(1007, "Stalled", Trouble.Stall),
            Troubled(1008, "Endless", Trouble.Endless),
            Troubled(1009, "Unmeasured", Trouble.NoLength),
            Troubled(1010, "Corrupted", Trouble.Broken),
            .. Enumerable.Range(0, Fillers).Select(i => Good(2000 + i, FillerName(i)) with
            {
                AuthorName = authors[i % authors.Length],
                TimeStamp = now - (i + 1) * 20 * Hour,
                Votes = i * 37 % Fillers,
            }),
        ];
        // The remainder spreads the items over the levels: 1001 % 6 is 5, which gives Blue F.
        foreach (var item in plain) CopyLevel(levels[item.Id % levels.Length], items.Put(item));

        WriteOldLevel(items.Put(Good(1014, "Old Timer") with { Version = "1.4.3" }));
        // Put creates the files folder and nothing is added, so this item has a record but no
        // files.
        items.Put(Bad(1011, "Empty"));
        WithPicture(items.Put(Good(1012, "Pillar") with { Type = StoredItem.Block }), "block.json", Pillar);

        var tour = items.Put(Good(1013, "Grand Tour") with { Type = StoredItem.Campaign });
        WithPicture(tour, "campaign.json", Tour);
        CopyLevel(levels[1], Path.Combine(tour, "Out"));
        CopyLevel(levels[2], Path.Combine(tour, "Pit #2"));
    }

    /// <summary>
    /// The place shifts by one with each round of ten kinds, so all 60 names differ: 3 gives Lazy
    /// Garden, 13 gives Lazy Canyon. A seventh round would repeat the first.
    /// </summary>
    private static string FillerName(int i) => $"{kinds[i % kinds.Length]} {places[(i % kinds.Length + i / kinds.Length) % places.Length]}";

    private static string BuiltIn(string name) => Path.Combine(Application.AssetsFolder, "Campaigns", "Colors", name);

    private static void CopyLevel(string name, string to) => Utils.CopyDirectory(BuiltIn(name), to, entry => entry.Name != "_meta.txt");

    /// <summary>Before 1.4.8 one file held all trees of a level.</summary>
    private static void WriteOldLevel(string folder)
    {
        CopyLevel(levels[0], folder);
        var tree = Path.Combine(folder, "block.json");
        // Wraps the copied tree in "root", which has to happen before block.json is deleted.
        File.WriteAllText(Path.Combine(folder, "blocks.json"), $$"""{ "root": {{File.ReadAllText(tree)}} }""");
        File.Delete(tree);
        File.WriteAllText(Path.Combine(folder, "level.json"), """{ "Version": "1.4.3", "ThumbnailPath": "thumbnail.jpg" }""");
    }

    private static void WithPicture(string folder, string file, string record)
    {
        File.WriteAllText(Path.Combine(folder, file), record);
        File.Copy(BuiltIn("thumbnail.jpg"), Path.Combine(folder, "thumbnail.jpg"), overwrite: true);
    }
}
