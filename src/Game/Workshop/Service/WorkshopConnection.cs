using Rollendra.Game.Data;

namespace Rollendra.Game.Workshop;

/// <summary>The requests of one call to the workshop. If the server stalls, trickles or never ends, the call fails with an error.</summary>
internal sealed class WorkshopConnection : IDisposable
{
    private const int Connections = 16;
    private const int BufferSize = 81920;

    /// <summary>How many bytes must arrive before the timeout starts anew.</summary>
    private const int BytesPerRenewal = 4096;

    /// <summary>A single letter can take nine characters when it is encoded.</summary>
    private const int MaxAddressLength = 8000;
    private const int MaxRedirections = 5;

    private static readonly TimeSpan longestCall = TimeSpan.FromMinutes(20);

    private readonly HttpClient client;
    private readonly SemaphoreSlim freeConnections = new(Connections);
    private readonly CancellationTokenSource callTimeout = new(longestCall);
    private readonly bool isLocal;
    private readonly long maxBytes;
    private long received;
    private volatile bool isCancelled;

    /// <param name="maxBytes">The limit for all answers together.</param>
    public WorkshopConnection(long maxBytes)
    {
        if (Address == "")
            throw new InvalidOperationException("No workshop is set. Enter its address as \"WorkshopAddress\" in Settings/Services.json.");

        this.maxBytes = maxBytes;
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

    /// <summary>The address of the service; empty if there is none.</summary>
    public static string Address => Context.Services.WorkshopAddress.Trim().TrimEnd('/');

    /// <summary>How long the server may send nothing before the call fails.</summary>
    public static TimeSpan IdleTimeout { get; set; } = TimeSpan.FromSeconds(20);

    /// <summary>
    /// Returns the address if it may be fetched, and throws otherwise. It has to be https. An address on this machine is only allowed if
    /// the service runs here too, and may also be http.
    /// </summary>
    public Uri Check(string? url)
    {
        if (url?.Length <= MaxAddressLength && Uri.TryCreate(url, UriKind.Absolute, out var uri) && IsAllowed(uri)) return uri;
        throw new ArgumentException($"[{url?.Truncate(100)}] isn't an https address that the workshop may use.");
    }

    /// <summary>The whole answer, whatever its status.</summary>
    public Task<(int Status, byte[] Body)> Read(Uri url) => Task.Run(() => Fetch(url, async (response, copyTo) =>
    {
        using var body = new MemoryStream();
        await copyTo(body, null);
        return ((int)response.StatusCode, body.ToArray());
    }));

    /// <summary>Saves the answer as a new file. Throws if the server reports an error.</summary>
    public Task Save(Uri url, string file, IProgress<float> progress) => Task.Run(() => Fetch(url, async (response, copyTo) =>
    {
        if (!response.IsSuccessStatusCode)
            throw new HttpRequestException($"Failed to get [{Path.GetFileName(file)}]: {HttpStatus.Describe((int)response.StatusCode)}");

        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        await using (var stream = new FileStream(file, FileMode.CreateNew, FileAccess.Write)) await copyTo(stream, progress);
        progress.Report(1);
        return file;
    }));

    /// <summary>Cancels all requests that are under way.</summary>
    public void CancelAll()
    {
        isCancelled = true;
        callTimeout.Cancel();
    }

    public void Dispose()
    {
        client.Dispose();
        callTimeout.Dispose();
    }

    private bool IsAllowed(Uri uri) => uri.IsLoopback ? isLocal && uri.Scheme is ("http" or "https") : uri.Scheme == "https";

    /// <summary>Makes a request, and gives up if the server sends too little for too long.</summary>
    /// <param name="receive">Gets the response, and a function that copies its body to a stream. Returns the result of the request.</param>
    private async Task<T> Fetch<T>(Uri url, Func<HttpResponseMessage, Func<Stream, IProgress<float>?, Task>, Task<T>> receive)
    {
        // The timeout starts after this, since waiting for a free connection isn't the server's fault.
        await freeConnections.WaitAsync();
        using var idleTimeout = CancellationTokenSource.CreateLinkedTokenSource(callTimeout.Token);
        try
        {
            idleTimeout.CancelAfter(IdleTimeout);
            using var response = await Request(url, idleTimeout.Token);
            return await receive(response, (destination, progress) => Copy(response.Content, destination, progress, idleTimeout));
        }
        catch (OperationCanceledException) when (!isCancelled)
        {
            throw new TimeoutException($"The workshop takes too long to send [{url.Segments[^1]}].");
        }
        catch (HttpRequestException error) when (error.HttpRequestError == HttpRequestError.SecureConnectionError)
        {
            // The error's message only refers to its inner exception, but a failed search just shows the outermost message.
            throw new HttpRequestException($"There is no safe connection to [{url.Host}].", error.InnerException);
        }
        finally
        {
            freeConnections.Release();
        }
    }

    /// <summary>Follows redirects, as long as they lead to addresses that may be fetched.</summary>
    private async Task<HttpResponseMessage> Request(Uri url, CancellationToken cancellationToken)
    {
        for (var redirections = 0; ; redirections++)
        {
            var response = await client.GetAsync(url, HttpCompletionOption.ResponseHeadersRead, cancellationToken);
            var isRedirect = (int)response.StatusCode is 301 or 302 or 303 or 307 or 308;
            if (!isRedirect || response.Headers.Location is not { } location) return response;

            response.Dispose();
            if (redirections == MaxRedirections) throw new HttpRequestException($"[{url.Host}] sends us in circles.");
            url = Check(new Uri(url, location).AbsoluteUri);
        }
    }

    /// <summary>Copies the body to a stream. Each time enough bytes have arrived, the timeout starts anew.</summary>
    private async Task Copy(HttpContent content, Stream destination, IProgress<float>? progress, CancellationTokenSource idleTimeout)
    {
        var length = content.Headers.ContentLength;
        await using var body = await content.ReadAsStreamAsync(idleTimeout.Token);
        var buffer = new byte[BufferSize];
        var copied = 0L;
        var copiedAtRenewal = 0L;
        while (true)
        {
            var read = await body.ReadAsync(buffer, idleTimeout.Token);
            if (read == 0) return;
            if (Interlocked.Add(ref received, read) > maxBytes)
                throw new InvalidDataException($"The workshop sends more than {maxBytes >> 20}MB.");

            await destination.WriteAsync(buffer.AsMemory(0, read), idleTimeout.Token);
            copied += read;
            if (length > 0) progress?.Report((float)copied / length.Value);
            if (copied - copiedAtRenewal < BytesPerRenewal) continue;
            copiedAtRenewal = copied;
            idleTimeout.CancelAfter(IdleTimeout);
        }
    }
}
