using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using System.Text;
using System.Text.Json;
using System.Web;

namespace Rollendra.Tools.WorkshopServer;

/// <summary>
/// A workshop service that only this machine can reach, for tests and for trying out the game by hand. A search for "!" and the name of a
/// <see cref="Trouble"/>, such as "!Late", gets a response with that trouble.
/// </summary>
public sealed class Server : IDisposable
{
    private readonly CancellationTokenSource ending = new();
    private readonly HttpListener listener;

    /// <param name="port">0 for any free port.</param>
    public Server(ItemFolder items, int port = 0)
    {
        Items = items;
        (listener, Address) = Listen(port);
        _ = Task.Run(Serve);
    }

    public ItemFolder Items { get; }
    public string Address { get; }

    /// <summary>The raw URLs of all requests so far.</summary>
    public ConcurrentQueue<string> Requests { get; } = [];

    /// <summary>What goes wrong with every response, except for files that have a trouble of their own.</summary>
    public Trouble Trouble { get; set; }

    /// <summary>Gets each request's URL and the body of its response, and returns the body to send instead.</summary>
    public Func<string, byte[], byte[]> Tamper { get; set; } = (_, body) => body;

    /// <summary>Returns the address to which a request is redirected, or null to answer it here.</summary>
    public Func<string, string?> SendOn { get; set; } = _ => null;

    public void Dispose()
    {
        ending.Cancel();
        listener.Close();
    }

    private static (HttpListener, string) Listen(int port)
    {
        for (var tries = 1; ; tries++)
        {
            var address = $"http://127.0.0.1:{(port == 0 ? FreePort() : port)}";
            var listener = new HttpListener { Prefixes = { address + "/" } };
            try
            {
                listener.Start();
                return (listener, address);
            }
            catch (HttpListenerException) when (port == 0 && tries < 10)
            {
                // Another program has taken the free port meanwhile, so try the next one.
            }
        }
    }

    private static int FreePort()
    {
        using var probe = new TcpListener(IPAddress.Loopback, 0);
        probe.Start();
        return ((IPEndPoint)probe.LocalEndpoint).Port;
    }

    private async Task Serve()
    {
        while (listener.IsListening)
        {
            var context = await listener.GetContextAsync();
            Requests.Enqueue(context.Request.RawUrl!);
            _ = Task.Run(() =>
            {
                var reply = Answer(context.Request.RawUrl!);
                reply = reply with { Body = Tamper(context.Request.RawUrl!, reply.Body), Place = SendOn(context.Request.RawUrl!) };
                return reply.Send(context.Response, ending.Token);
            });
        }
    }

    private Reply Answer(string request)
    {
        var parts = request.Split('?', 2);
        var query = HttpUtility.ParseQueryString(parts.ElementAtOrDefault(1) ?? "");
        try
        {
            return Uri.UnescapeDataString(parts[0]).Split('/', 4) switch
            {
                ["", "api", "QueryItems"] when query["text"] is ['!', .. var word] && Enum.TryParse(word, true, out Trouble wanted) =>
                    Json(Items.All.Take(3).Select(Record), wanted),
                ["", "api", "QueryItems"] => Json(Items.Search(query).Select(Record), Trouble),
                ["", "api", "GetItem"] when Items.Find(query["id"]) is { } item => Json(Record(item), Trouble),
                ["", "files", var id, var path] when Items.Find(id) is { } item && Items.Files(item).TryGetValue(path, out var file) =>
                    new Reply(File.ReadAllBytes(file.FullName), item.Troubles.GetValueOrDefault(path, Trouble)),
                _ => new Reply([], Trouble.Missing),
            };
        }
        catch (Exception error)
        {
            return new Reply(Encoding.UTF8.GetBytes(error.Message), Trouble.None, Status: 400);
        }
    }

    private static Reply Json(object content, Trouble trouble) => new(JsonSerializer.SerializeToUtf8Bytes(content), trouble);

    private static string Encoded(string path) => string.Join('/', path.Split('/').Select(Uri.EscapeDataString));

    private object Record(StoredItem item)
    {
        var folder = $"{Address}/files/{item.Id}/";
        var files = Items.Files(item).Select(file => new { Url = folder + Encoded(file.Key), Size = file.Value.Length })
            .Concat(item.FalseFiles.Select(path => new { Url = folder + path, Size = 1L }));
        return new
        {
            item.Id,
            item.Name,
            item.Type,
            item.TimeStamp,
            item.AuthorId,
            item.AuthorName,
            PreviewUrl = folder + "thumbnail.jpg",
            Files = files,
            item.Description,
            item.Tags,
            item.Version,
        };
    }
}
