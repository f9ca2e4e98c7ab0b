using System.Text;
using Rollendra.Game.Core;
using Rollendra.Game.Tests.Limits;
using Rollendra.Game.Tests.Shell;
using Rollendra.Game.Workshop;

namespace Rollendra.Bench;

/// <summary>Hostile data that does its harm before any level opens: while it's unpacked, installed, migrated or listed.</summary>
internal static class Deliveries
{
    public static IEnumerable<HostileCase> All() =>
    [
        Beside("package of 20,000 files", data => Unpack(data, Package(20_000, i => $"Packed/{i}"))),
        Beside("package of deep folders", data => Unpack(data, Package(5000, i => $"Packed/{i}/{Repeat("a", 1000, "/")}"))),
        Beside("campaign of missing levels", data => Write(data, "campaign.json", $"{{'Other':[{Repeat("{'Name':'a'}", 450_000)}]}}")),
        Beside("campaign of wrong entries", data => Write(data, "campaign.json", $"{{'Other':[{Repeat("1", 1_900_000)}]}}")),
        Beside("campaign of empty entries", data => Write(data, "campaign.json", $"{{'Other':[{Repeat("{}", 900_000)}]}}")),
        Beside("campaign of one level", data =>
        {
            Write(data, "campaign.json", $"{{'Version':'1.5.0','Other':[{Repeat("{'Name':'a'}", 1000)}]}}");
            Write(data, "a/level.json", "{'Version':'1.5.0'}");
            for (var i = 0; i < 10; i++) Write(data, $"a/scripts/{i}.json", $"{{'Version':'1.5.0','Nodes':[{Repeat("{}", 10_000)}]}}");
        }),
        Beside("level of unused scripts", data =>
        {
            Write(data, "campaign.json", "{'Version':'1.5.0'}");
            Write(data, "a/level.json", "{'Version':'1.5.0'}");
            for (var i = 0; i < 20; i++) Write(data, $"a/scripts/{i}.json", $"{{'Version':'1.5.0','Nodes':[{Repeat("{}", 990_000)}]}}");
        }),
        Beside("campaign of old levels", data =>
        {
            Write(data, "campaign.json", "{}");
            for (var i = 0; i < 1000; i++) Write(data, $"{i}.json", $"{{'MediumColor':'0x102030','Materials':[{Checkers(i)}]}}");
        }),
        Beside("download of millions of nodes", data => Install(data, HostileLevels.List("{\"Children\":[", "{}", 20_000_000, "]}"))),
    ];

    public static byte[] Package(IEnumerable<(string Path, byte[] Content)> files) =>
    [
        .. files.SelectMany(file => new[] { Encoding.UTF8.GetBytes(file.Path), file.Content })
            .SelectMany(field => BitConverter.GetBytes((long)field.Length).Concat(field)),
    ];

    /// <summary>Ignores refusals, since most of these packages ought to be refused.</summary>
    public static void Unpack(string data, byte[] package)
    {
        try
        {
            new FilePacker.PackerFileSystem(package).UnpackTo(Path.Combine(data, "Campaigns"));
        }
        catch (Exception error) when (error is InvalidDataException or IOException or ArgumentException or UnauthorizedAccessException)
        {
        }
    }

    /// <summary>Delivers the data and then plays an ordinary level, to see whether the program still starts.</summary>
    public static HostileCase Beside(string name, Action<string> deliver) => new(name, data =>
    {
        new HostileLevel().WriteTo(data);
        deliver(data);
        return ["--level", HostileLevel.Name];
    }, IsDelivered: true);

    private static byte[] Package(int files, Func<int, string> path) =>
        Package(Enumerable.Range(0, files).Select(i => (path(i), Array.Empty<byte>())));

    private static void Install(string data, byte[] blocks)
    {
        Write(data, "level.json", "{'Version':'1.5.0'}");
        var folder = Path.Combine(data, "Campaigns", "Other");
        File.WriteAllBytes(Path.Combine(folder, "block.json"), blocks);
        using var run = new GameRun(data, "--level", HostileLevel.Name);
        run.RunTo("Level");
        try
        {
            WorkshopUtils.MigrateItem(folder, new WorkshopItem());
        }
        catch (ArgumentException error) when (error.InnerException is not OutOfMemoryException)
        {
        }

        Directory.Delete(folder, recursive: true);
    }

    public static void Write(string data, string file, string json)
    {
        var path = Path.Combine(data, "Campaigns", "Other", file);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, json.Replace('\'', '"'));
    }

    private static string Checkers(int level) =>
        string.Join(',', Enumerable.Range(0, 50).Select(i => $"{{'Name':'M{i}','Texture':1,'Color':'0x{level * 50 + i:X6}'}}"));

    private static string Repeat(string text, int count, string between = ",") => string.Join(between, Enumerable.Repeat(text, count));
}
