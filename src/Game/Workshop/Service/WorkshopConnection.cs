using Rollendra.Game.Data;

namespace Rollendra.Game.Workshop;

/// <summary>Sends the HTTP requests of one operation, such as a download. Fails if the server is too slow or sends too much data.</summary>
internal sealed class WorkshopConnection : IDisposable
{
    private const int Connections = 16;
    private const int BufferSize = 81920;

    /// <summary>Number of bytes that must be received before the idle timeout is restarted.</summary>
    private const int BytesPerTimeoutRestart = 4096;

    /// <summary>High enough for long search texts: a single letter can be encoded as nine characters.</summary>
    private const int MaxUrlLength = 8000;
    private const int MaxRedirects = 5;

    private static readonly TimeSpan maxDuration = TimeSpan.FromMinutes(20);

    private readonly HttpClient client;
    private readonly SemaphoreSlim freeConnections = new(Connections);
    private readonly CancellationTokenSource totalTimeout = new(maxDuration);
    private readonly bool isLocal;
    private readonly long maxBytes;
    private long receivedBytes;
    private volatile bool isCancelled;

    private delegate Task BodyCopier(Stream destination, IProgress<float>? progress);

    /// <param name="maxBytes">Maximum size of all responses together.</param>
    public WorkshopConnection(long maxBytes)
    {
        if (Address == "")
            throw new InvalidOperationException("No workshop is set. Enter its address as \"WorkshopAddress\" in Settings/Services.json.");

        this.maxBytes = maxBytes;
        isLocal = Uri.TryCreate(Address, UriKind.Absolute, out var service) && service.IsLoopback;
        var handler = new SocketsHttpHandler
        {
            // Redirects are followed by Request(), which checks each URL.
            AllowAutoRedirect = false,
            MaxConnectionsPerServer = Connections,
            UseCookies = false,
            UseProxy = !isLocal,
        };

        // Fetch() has its own timeouts.
        client = new HttpClient(handler) { Timeout = Timeout.InfiniteTimeSpan };
    }

    /// <summary>The URL of the service. Empty if there is none.</summary>
    public static string Address => Context.Services.WorkshopAddress.Trim().TrimEnd('/');

    /// <summary>How long the server may send no data, or hardly any, before the operation fails.</summary>
    public static TimeSpan IdleTimeout { get; set; } = TimeSpan.FromSeconds(20);

    /// <summary>
    /// Parses a URL. Throws if the workshop may not use it. Remote URLs must use HTTPS. Local URLs may also use HTTP, but are only allowed
    /// if the service itself is local.
    /// </summary>
    public Uri ParseUrl(string? url)
    {
        if (url?.Length <= MaxUrlLength && Uri.TryCreate(url, UriKind.Absolute, out var uri) && IsAllowed(uri)) return uri;
        throw new ArgumentException($"[{url?.Truncate(100)}] isn't an https address that the workshop may use.");
    }

    /// <summary>Returns the status and the body of the response, even if the server reports an error.</summary>
    public Task<(int Status, byte[] Body)> Read(Uri url) => Task.Run(() => Fetch(url, async (response, copyTo) =>
    {
        using var body = new MemoryStream();
        await copyTo(body, null);
        return ((int)response.StatusCode, body.ToArray());
    }));

    /// <summary>Saves the body of the response as a new file. Throws if the server reports an error.</summary>
    public Task Save(Uri url, string file, IProgress<float> progress) => Task.Run(() => Fetch(url, async (response, copyTo) =>
    {
        if (!response.IsSuccessStatusCode)
            throw new HttpRequestException($"Failed to get [{Path.GetFileName(file)}]: {HttpStatus.Describe((int)response.StatusCode)}");

        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        await using (var stream = new FileStream(file, FileMode.CreateNew, FileAccess.Write)) await copyTo(stream, progress);
        progress.Report(1);
        return file;
    }));

    /// <summary>Cancels all running requests.</summary>
    public void CancelAll()
    {
        isCancelled = true;
        totalTimeout.Cancel();
    }

    public void Dispose()
    {
        client.Dispose();
        totalTimeout.Dispose();
    }

    private bool IsAllowed(Uri uri) => uri.IsLoopback ? isLocal && uri.Scheme is ("http" or "https") : uri.Scheme == "https";

    /// <summary>Sends a request, and returns the result of <paramref name="processResponse"/>.</summary>
    /// <param name="processResponse">Gets the response, and a function that copies its body to a stream.</param>
    private async Task<T> Fetch<T>(Uri url, Func<HttpResponseMessage, BodyCopier, Task<T>> processResponse)
    {
        // The idle timeout starts after this, because waiting for a free connection doesn't mean that the server is slow.
        await freeConnections.WaitAsync();
        using var idleTimeout = CancellationTokenSource.CreateLinkedTokenSource(totalTimeout.Token);
        try
        {
            idleTimeout.CancelAfter(IdleTimeout);
            using var response = await Request(url, idleTimeout.Token);

            // CopyBody restarts the idle timeout while data is received.
            BodyCopier copyBody = (destination, progress) => CopyBody(response.Content, destination, progress, idleTimeout);
            return await processResponse(response, copyBody);
        }
        catch (OperationCanceledException) when (!isCancelled)
        {
            throw new TimeoutException($"The workshop takes too long to send [{url.Segments[^1]}].");
        }
        catch (HttpRequestException error) when (error.HttpRequestError == HttpRequestError.SecureConnectionError)
        {
            // Replace the message, which only says "see inner exception". Failed searches don't show the messages of inner exceptions.
            throw new HttpRequestException($"There is no safe connection to [{url.Host}].", error.InnerException);
        }
        finally
        {
            freeConnections.Release();
        }
    }

    /// <summary>Sends a request and follows redirects. Throws if they lead to a URL that isn't allowed.</summary>
    private async Task<HttpResponseMessage> Request(Uri url, CancellationToken cancellationToken)
    {
        for (var redirects = 0; ; redirects++)
        {
            var response = await client.GetAsync(url, HttpCompletionOption.ResponseHeadersRead, cancellationToken);
            var isRedirect = (int)response.StatusCode is 301 or 302 or 303 or 307 or 308;
            if (!isRedirect || response.Headers.Location is not { } location) return response;

            response.Dispose();
            if (redirects == MaxRedirects) throw new HttpRequestException($"[{url.Host}] sends us in circles.");
            url = ParseUrl(new Uri(url, location).AbsoluteUri);
        }
    }

    /// <summary>Copies the body of a response to a stream. Restarts the idle timeout whenever enough data has been received.</summary>
    private async Task CopyBody(HttpContent content, Stream destination, IProgress<float>? progress, CancellationTokenSource idleTimeout)
    {
        var length = content.Headers.ContentLength;
        await using var body = await content.ReadAsStreamAsync(idleTimeout.Token);
        var buffer = new byte[BufferSize];
        var copied = 0L;
        var copiedAtRestart = 0L;
        while (true)
        {
            var read = await body.ReadAsync(buffer, idleTimeout.Token);
            if (read == 0) return;
            if (Interlocked.Add(ref receivedBytes, read) > maxBytes)
                throw new InvalidDataException($"The workshop sends more than {maxBytes >> 20}MB.");

            await destination.WriteAsync(buffer.AsMemory(0, read), idleTimeout.Token);
            copied += read;
            if (length > 0) progress?.Report((float)copied / length.Value);
            if (copied - copiedAtRestart < BytesPerTimeoutRestart) continue;
            copiedAtRestart = copied;
            idleTimeout.CancelAfter(IdleTimeout);
        }
    }
}
