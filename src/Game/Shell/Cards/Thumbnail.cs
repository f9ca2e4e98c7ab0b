using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>The picture of a level or campaign. It is read in the background when it is first requested, so no page waits for it.</summary>
/// <param name="ground">Shown until the picture has been read, and in place of a missing one.</param>
public sealed class Thumbnail(Func<byte[]?> read, Color ground)
{
    private const int LongestSide = 1920;
    private const int SmallSide = 480;

    /// <summary>
    /// A campaign can bring a thousand huge pictures. Once this many pixels are in memory, further pictures are made small; from twice as
    /// many on, no more are shown.
    /// </summary>
    private const long MostSharpPixels = 50_000_000;

    /// <summary>Pictures with at least this many pixels are decoded one at a time.</summary>
    private const long Huge = 4_000_000;

    private static readonly Lock unfolding = new();
    private static long pixels;
    private static readonly Dictionary<IResourceProvider, Thumbnail> known = [];

    private Task<Texture2D?>? loading;

    public Color Ground => ground;

    public bool IsRead => loading is { IsCompleted: true };

    public Texture2D? Texture => IsRead ? loading!.Result : null;

    public static Thumbnail Of(Level level) => Of(level, level.ThumbnailPath, level.BackgroundColor.WithAlpha(1));

    public static Thumbnail Of(Campaign campaign) => Of(campaign, campaign.ThumbnailPath, Style.Ink3);

    public void Request() => loading ??= Background.Run(Decode);

    /// <summary>Outside the menu the pictures would only use up memory, and the editor may replace them.</summary>
    public static void ForgetAll()
    {
        known.Clear();
        Interlocked.Exchange(ref pixels, 0);
    }

    private static Thumbnail Of(IResourceProvider owner, string? path, Color ground)
    {
        if (known.TryGetValue(owner, out var thumbnail)) return thumbnail;

        // Reads past the catalogue's cache, which only the main thread may use.
        var folder = owner.ResourceManager;
        var storage = folder?.Storage?.Direct;
        return known[owner] = new Thumbnail(
            () => string.IsNullOrEmpty(path) ? null : storage?.Read(folder!.ToAbsolutePath(folder.Confine(path))), ground);
    }

    private static Texture2D? Unfold(byte[] bytes)
    {
        var taken = Interlocked.Read(ref pixels);
        if (taken > 2 * MostSharpPixels) return null;
        var picture = Texture2D.FromImage(bytes, taken < MostSharpPixels ? LongestSide : SmallSide);
        if (picture != null) Interlocked.Add(ref pixels, picture.Width * picture.Height);
        return picture;
    }

    private Texture2D? Decode()
    {
        try
        {
            if (read() is not { Length: > 0 } bytes) return null;
            if (Texture2D.PixelsInImage(bytes) < Huge) return Unfold(bytes);
            lock (unfolding) return Unfold(bytes);
        }
        catch (Exception error)
        {
            EngineLog.Warning($"A thumbnail can't be shown: {error.Message}");
            return null;
        }
    }
}
