using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Workshop;

/// <summary>Fetches the pictures of the workshop's cards.</summary>
internal static class WorkshopPreview
{
    private const int MaxFileBytes = 4 << 20;

    /// <summary>In pixels. A page can show a hundred pictures, so they are scaled down to this.</summary>
    private const int MaxSide = 640;

    /// <summary>A small file can hold a very large picture, so only one is decoded at a time.</summary>
    private static readonly SemaphoreSlim decoding = new(1);

    /// <summary>Returns null if the picture can't be loaded, or if it is no longer wanted.</summary>
    public static async Task<Texture2D?> Load(string? url, CancellationToken cancellationToken)
    {
        if (string.IsNullOrEmpty(url)) return null;
        try
        {
            using var connection = new WorkshopConnection(MaxFileBytes);
            await using var registration = cancellationToken.Register(connection.CancelAll);
            var (status, body) = await connection.Read(connection.Check(url));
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
