using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Workshop;

/// <summary>Downloads the preview images of workshop items.</summary>
internal static class WorkshopPreview
{
    private const int MaxFileBytes = 4 << 20;

    /// <summary>Maximum width and height in pixels. Larger images are scaled down, because a page can show a hundred of them.</summary>
    private const int MaxSide = 640;

    /// <summary>Allows only one image to be decoded at a time, because a small file can contain a very large image.</summary>
    private static readonly SemaphoreSlim decoding = new(1);

    /// <summary>Returns null if the image can't be loaded, or if the request has been cancelled.</summary>
    public static async Task<Texture2D?> Load(string? url, CancellationToken cancellationToken)
    {
        if (string.IsNullOrEmpty(url)) return null;
        try
        {
            using var connection = new WorkshopConnection(MaxFileBytes);
            await using var registration = cancellationToken.Register(connection.CancelAll);
            var (status, body) = await connection.Read(connection.ParseUrl(url));
            return HttpStatus.IsSuccess(status) ? await Task.Run(() => Decode(body, cancellationToken), cancellationToken) : null;
        }
        catch (Exception error)
        {
            if (!cancellationToken.IsCancellationRequested) EngineLog.Warning($"A picture of the workshop can't be shown: {error.Message}");
            return null;
        }
    }

    private static async Task<Texture2D?> Decode(byte[] file, CancellationToken cancellationToken)
    {
        await decoding.WaitAsync(cancellationToken);
        try
        {
            return Texture2D.PreviewFromImage(file, MaxSide);
        }
        finally
        {
            decoding.Release();
        }
    }
}
