using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>The picture of a level or campaign. It is loaded in the background when it is first requested.</summary>
/// <param name="placeholderColor">Shown until the picture is loaded, or if there is none.</param>
public sealed class Thumbnail(Func<byte[]?> read, Color placeholderColor)
{
    /// <summary>Maximum width and height of a picture. Larger ones are scaled down.</summary>
    private const int MaxSide = 1920;
    private const int MaxSideWhenMemoryIsLow = 480;

    /// <summary>Smaller pictures aren't scaled down for cards.</summary>
    private const int SmallSide = 1000;

    /// <summary>With this many pixels in memory, further pictures are made smaller. Some campaigns have hundreds of huge ones.</summary>
    private const long MaxFullSizePixels = 50_000_000;

    /// <summary>Above this total, no more pictures are loaded.</summary>
    private const long MaxPixels = 2 * MaxFullSizePixels;

    /// <summary>Pictures with at least this many pixels are decoded one at a time.</summary>
    private const long HugePicture = 4_000_000;

    private static readonly Lock decodingHugePicture = new();
    private static readonly Dictionary<IResourceProvider, Thumbnail> thumbnails = [];
    private static long pixelsInMemory;

    private Task<Texture2D?>? loading;

    /// <summary>If this is a <see cref="FullSize"/> picture, the smaller one that cards show.</summary>
    private Thumbnail? onCard;

    public Color PlaceholderColor => placeholderColor;

    public bool IsRead => loading is { IsCompleted: true };

    public Texture2D? Texture => (IsRead ? loading!.Result : null) ?? onCard?.Texture;

    /// <summary>
    /// The same picture for a page on which it is much larger than on a card. Until it is loaded, its texture is that of the card.
    /// </summary>
    public Thumbnail FullSize => IsSmall || IsMemoryLow ? this : field ??= new Thumbnail(read, placeholderColor) { onCard = this };

    /// <summary>Whether the picture is loaded and so small that it can't have been scaled down for a card.</summary>
    private bool IsSmall => Texture is { } picture && Math.Max(picture.Width, picture.Height) < SmallSide;

    private static bool IsMemoryLow => Interlocked.Read(ref pixelsInMemory) >= MaxFullSizePixels;

    public static Thumbnail Of(Level level) => Of(level, level.ThumbnailPath, level.BackgroundColor.WithAlpha(1));

    public static Thumbnail Of(Campaign campaign) => Of(campaign, campaign.ThumbnailPath, Style.Ink3);

    /// <summary>Starts loading the picture, unless that has already happened.</summary>
    public void Request() => loading ??= Background.Run(ReadAndDecode);

    /// <summary>Clears the cache. Call this when a screen with thumbnails closes, because the editor may replace them.</summary>
    public static void ForgetAll()
    {
        thumbnails.Clear();
        Interlocked.Exchange(ref pixelsInMemory, 0);
    }

    private static Thumbnail Of(IResourceProvider owner, string? path, Color placeholderColor)
    {
        if (thumbnails.TryGetValue(owner, out var cached)) return cached;

        // Direct bypasses the storage's cache, which only the main thread may use.
        var resources = owner.ResourceManager;
        var storage = resources?.Storage?.Direct;
        var thumbnail = new Thumbnail(ReadFile, placeholderColor);
        thumbnails[owner] = thumbnail;
        return thumbnail;

        // Confine throws if the path leads out of the owner's folder.
        byte[]? ReadFile() => string.IsNullOrEmpty(path) ? null : storage?.Read(resources!.ToAbsolutePath(resources.Confine(path)));
    }

    /// <summary>Returns null if the thumbnails take too much memory already.</summary>
    private Texture2D? DecodeWithinLimits(byte[] bytes)
    {
        if (Interlocked.Read(ref pixelsInMemory) > MaxPixels) return null;

        // On a card, a picture is half as high as the screen. More pixels would only make pages with many cards slower.
        var usualSide = onCard is null ? Math.Clamp(Screen.Height, SmallSide, MaxSide) : MaxSide;
        var picture = Texture2D.FromImage(bytes, IsMemoryLow ? MaxSideWhenMemoryIsLow : usualSide);
        if (picture != null) Interlocked.Add(ref pixelsInMemory, picture.Width * picture.Height);
        return picture;
    }

    /// <summary>Runs on another thread. Only one huge picture is decoded at a time, because each takes much memory.</summary>
    private Texture2D? ReadAndDecode()
    {
        try
        {
            if (read() is not { Length: > 0 } bytes) return null;
            if (Texture2D.PixelsInImage(bytes) < HugePicture) return DecodeWithinLimits(bytes);
            lock (decodingHugePicture) return DecodeWithinLimits(bytes);
        }
        catch (Exception error)
        {
            EngineLog.Warning($"A thumbnail can't be shown: {error.Message}");
            return null;
        }
    }
}
