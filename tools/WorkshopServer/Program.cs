/*
 * Prepares the item folder, starts the server on it and then stays in a loop that prints the
 * requested URLs, because the server answers on background tasks that would end with the process.
 */
namespace Rollendra.Tools.WorkshopServer;

/// <summary>Serves a folder of workshop items until it is stopped. Arguments: the folder, then the port.</summary>
internal static class Program
{
    private const int UsualPort = 8080;

    private static void Main(string[] arguments)
    {
        var folder = Directory.CreateDirectory(arguments.ElementAtOrDefault(0) ?? Path.Combine(AppContext.BaseDirectory, "items"));
        var items = new ItemFolder(folder.FullName);
        // Any entry in the folder keeps the samples out, so edited items survive a restart;
        // emptying the folder brings the samples back.
        if (!folder.EnumerateFileSystemInfos().Any()) Samples.Write(items);

        using var server = new Server(items, arguments.Length > 1 ? int.Parse(arguments[1]) : UsualPort);
        Console.WriteLine($"Serving {folder.FullName}; Ctrl+C stops.");
        Console.WriteLine($"Put \"WorkshopAddress\": \"{server.Address}\" into Settings/Services.json of the game's data folder.");
        Console.WriteLine($"Searches that go wrong: {string.Join(", ", Enum.GetNames<Trouble>().Skip(1).Select(name => "!" + name))}");
        while (true)
        {
            while (server.Requests.TryDequeue(out var request)) Console.WriteLine(request);
            Thread.Sleep(100);
        }
    }
}
