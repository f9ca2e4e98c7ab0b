namespace Rollendra.Game.Core;

/// <summary>Downloads with progress reports.</summary>
public static class HttpExtensions
{
    private const int chunkBytes = 80 * 1024;

    /// <summary>Creates or replaces the file only when the download is complete.</summary>
    public static Task DownloadToFile(this HttpClient client, string url, string dest, IProgress<float>? progress = null) =>
        SafeFile.WriteAsync(dest, stream => client.DownloadAsync(url, stream, progress));

    /// <summary>Reports the progress as a number from 0 to 1, but only if the server sends the size of the download.</summary>
    public static async Task DownloadAsync(
        this HttpClient client, string requestUri, Stream destination,
        IProgress<float>? progress = null, CancellationToken cancellationToken = default)
    {
        using var response = await client.GetAsync(requestUri, HttpCompletionOption.ResponseHeadersRead, cancellationToken)
            .ConfigureAwait(false);
        response.EnsureSuccessStatusCode();

        var length = response.Content.Headers.ContentLength;
        await using var body = await response.Content.ReadAsStreamAsync(cancellationToken).ConfigureAwait(false);
        if (progress == null || length == null)
        {
            await body.CopyToAsync(destination, cancellationToken).ConfigureAwait(false);
            return;
        }

        var byteProgress = new FractionReporter(progress, length.Value);
        await body.CopyToAsync(destination, chunkBytes, byteProgress, cancellationToken).ConfigureAwait(false);
        progress.Report(1);
    }

    /// <summary>Reports the total number of copied bytes after each chunk.</summary>
    public static async Task CopyToAsync(
        this Stream source, Stream destination, int bufferSize, IProgress<long>? progress, CancellationToken cancellationToken = default)
    {
        ArgumentNullException.ThrowIfNull(source);
        if (!source.CanRead) throw new ArgumentException("Has to be readable", nameof(source));
        ArgumentNullException.ThrowIfNull(destination);
        if (!destination.CanWrite) throw new ArgumentException("Has to be writable", nameof(destination));
        ArgumentOutOfRangeException.ThrowIfNegative(bufferSize);

        var buffer = new byte[bufferSize];
        var total = 0L;
        while (true)
        {
            var read = await source.ReadAsync(buffer, cancellationToken).ConfigureAwait(false);
            if (read <= 0) return;

            await destination.WriteAsync(buffer.AsMemory(0, read), cancellationToken).ConfigureAwait(false);
            total += read;
            progress?.Report(total);
        }
    }

    /// <summary>Converts a number of bytes to a fraction of the total length.</summary>
    private sealed class FractionReporter(IProgress<float> progress, long length) : IProgress<long>
    {
        public void Report(long value) => progress.Report((float)value / length);
    }
}
