using Rollendra.Game.Data;

namespace Rollendra.Game.Workshop;

/// <summary>
/// The requests of one call to the workshop. The other side is a stranger: what stalls, trickles or never ends is given up with an error.
/// </summary>
internal sealed class WorkshopConnection : IDisposable
{
    private const int Connections = 16;
    private const int Chunk = 81920;

    /// <summary>So much must arrive before the patience is renewed.</summary>
    private const int SignOfLife = 4096;

    /// <summary>Encoded, a letter can take nine.</summary>
    private const int LongestAddress = 8000;
    private const int MostRedirections = 5;

    private static readonly TimeSpan longestCall = TimeSpan.FromMinutes(20);

    private readonly HttpClient client;
    private readonly SemaphoreSlim turns = new(Connections);
    private readonly CancellationTokenSource call = new(longestCall);
    private readonly bool isLocal;
    private readonly long mostBytes;
    private long received;
    private volatile bool givenUp;

    /// <param name="mostBytes">Of all its answers together.</param>
    public WorkshopConnection(long mostBytes)
    {
        if (Address == "")
            throw new InvalidOperationException("No workshop is set. Enter its address as \"WorkshopAddress\" in Settings/Services.json.");

        this.mostBytes = mostBytes;
        isLocal = Uri.TryCreate(Address, UriKind.Absolute, out var service) && service.IsLoopback;
        var handler = new SocketsHttpHandler
        {
            AllowAutoRedirect = false,
            MaxConnectionsPerServer = Connections,
            UseCookies = false,
            UseProxy = !isLocal,
        };
        client = new HttpClient(handler) { Timeout = Timeout.InfiniteTimeSpan };
    }

    /// <summary>Of the service; empty when there is none.</summary>
    public static string Address => Context.Services.WorkshopAddress.Trim().TrimEnd('/');

    /// <summary>How long the other side may be silent.</summary>
    public static TimeSpan Patience { get; set; } = TimeSpan.FromSeconds(20);

    /// <summary>The address, if it may be fetched. Only a service on this machine may send us there, or speak plain http.</summary>
    public Uri Check(string? url)
    {
        if (url?.Length <= LongestAddress && Uri.TryCreate(url, UriKind.Absolute, out var uri)
            && (uri.IsLoopback ? isLocal && uri.Scheme is "http" or "https" : uri.Scheme == "https")) return uri;
        throw new ArgumentException($"[{url?.Truncate(100)}] is no https address that the workshop may use.");
    }

    /// <summary>The whole answer, whatever its status.</summary>
    public Task<(int Status, byte[] Body)> Read(Uri url) => Task.Run(() => Fetch(url, async (response, copyTo) =>
    {
        using var body = new MemoryStream();
        await copyTo(body, null);
        return ((int)response.StatusCode, body.ToArray());
    }));

    /// <summary>Writes a new file; an error page is none.</summary>
    public Task Save(Uri url, string file, IProgress<float> progress) => Task.Run(() => Fetch(url, async (response, copyTo) =>
    {
        if (!response.IsSuccessStatusCode)
            throw new HttpRequestException($"Failed to get [{Path.GetFileName(file)}]: {HttpStatus.Describe((int)response.StatusCode)}");

        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        await using (var stream = new FileStream(file, FileMode.CreateNew, FileAccess.Write)) await copyTo(stream, progress);
        progress.Report(1);
        return file;
    }));

    /// <summary>What is under way ends as cancelled.</summary>
    public void GiveUp()
    {
        givenUp = true;
        call.Cancel();
    }

    public void Dispose()
    {
        client.Dispose();
        call.Dispose();
    }

    private async Task<T> Fetch<T>(Uri url, Func<HttpResponseMessage, Func<Stream, IProgress<float>?, Task>, Task<T>> take)
    {
        // Waiting for a free connection is not the other side's silence.
        await turns.WaitAsync();
        using var patience = CancellationTokenSource.CreateLinkedTokenSource(call.Token);
        try
        {
            patience.CancelAfter(Patience);
            using var response = await Ask(url, patience.Token);
            return await take(response, (destination, progress) => Copy(response.Content, destination, progress, patience));
        }
        catch (OperationCanceledException) when (!givenUp)
        {
            throw new TimeoutException($"The workshop takes too long to send [{url.Segments[^1]}].");
        }
        catch (HttpRequestException error) when (error.HttpRequestError == HttpRequestError.SecureConnectionError)
        {
            // Its own message only points to the one within it, and a search shows just the outermost.
            throw new HttpRequestException($"There is no safe connection to [{url.Host}].", error.InnerException);
        }
        finally
        {
            turns.Release();
        }
    }

    /// <summary>Goes where the answer sends us, as long as that is an address which may be fetched.</summary>
    private async Task<HttpResponseMessage> Ask(Uri url, CancellationToken patience)
    {
        for (var redirections = 0; ; redirections++)
        {
            var response = await client.GetAsync(url, HttpCompletionOption.ResponseHeadersRead, patience);
            if ((int)response.StatusCode is not (301 or 302 or 303 or 307 or 308) || response.Headers.Location is not { } place)
                return response;

            response.Dispose();
            if (redirections == MostRedirections) throw new HttpRequestException($"[{url.Host}] sends us in circles.");
            url = Check(new Uri(url, place).AbsoluteUri);
        }
    }

    private async Task Copy(HttpContent content, Stream destination, IProgress<float>? progress, CancellationTokenSource patience)
    {
        var length = content.Headers.ContentLength;
        await using var body = await content.ReadAsStreamAsync(patience.Token);
        var buffer = new byte[Chunk];
        var done = 0L;
        var renewedAt = 0L;
        while (await body.ReadAsync(buffer, patience.Token) is var read and > 0)
        {
            if (Interlocked.Add(ref received, read) > mostBytes)
                throw new InvalidDataException($"The workshop sends more than {mostBytes >> 20}MB.");

            await destination.WriteAsync(buffer.AsMemory(0, read), patience.Token);
            done += read;
            if (length > 0) progress?.Report((float)done / length.Value);
            if (done - renewedAt < SignOfLife) continue;
            renewedAt = done;
            patience.CancelAfter(Patience);
        }
    }
}
