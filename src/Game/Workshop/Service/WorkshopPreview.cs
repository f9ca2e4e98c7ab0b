using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Workshop;

/// <summary>Fetches the pictures of the workshop's cards.</summary>
internal static class WorkshopPreview
{
    private const int LargestFile = 4 << 20;

    /// <summary>In pixels. A page can show a hundred pictures, so they are scaled down to this.</summary>
    private const int LongestSide = 640;

    /// <summary>A small file can hold a very large picture, so only one is decoded at a time.</summary>
    private static readonly SemaphoreSlim unfolding = new(1);

    /// <summary>Returns null if the picture can't be loaded, or if it is no longer wanted.</summary>
    public static async Task<Texture2D?> Load(string? url, CancellationToken unwanted)
    {
        if (string.IsNullOrEmpty(url)) return null;
        try
        {
            using var connection = new WorkshopConnection(LargestFile);
            await using var leaving = unwanted.Register(connection.GiveUp);
            var (status, body) = await connection.Read(connection.Check(url));
            return HttpStatus.IsSuccess(status) ? await Task.Run(() => Unfold(body, unwanted), unwanted) : null;
        }
        catch (Exception error)
        {
            if (!unwanted.IsCancellationRequested) EngineLog.Warning($"A picture of the workshop can't be shown: {error.Message}");
            return null;
        }
    }

    private static async Task<Texture2D?> Unfold(byte[] file, CancellationToken unwanted)
    {
        await unfolding.WaitAsync(unwanted);
        try
        {
            return Texture2D.PreviewFromImage(file, LongestSide);
        }
        finally
        {
            unfolding.Release();
        }
    }
}
