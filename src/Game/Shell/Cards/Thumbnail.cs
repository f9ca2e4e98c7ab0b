using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>The picture of a level or campaign. It is read beside the game when it is first asked for, so no page waits for it.</summary>
/// <param name="ground">Seen until the picture is there, and in place of a missing one.</param>
public sealed class Thumbnail(Func<byte[]?> read, Color ground)
{
    private const int LongestSide = 1920;

    private static readonly Dictionary<IResourceProvider, Thumbnail> known = [];

    private Task<Texture2D?>? loading;

    public Color Ground => ground;

    public bool IsRead => loading is { IsCompleted: true };

    public Texture2D? Texture => IsRead ? loading!.Result : null;

    public static Thumbnail Of(Level level) => Of(level, level.ThumbnailPath, level.BackgroundColor.WithAlpha(1));

    public static Thumbnail Of(Campaign campaign) => Of(campaign, campaign.ThumbnailPath, Style.Ink3);

    public void Request() => loading ??= Background.Run(Decode);

    /// <summary>Outside of the menu they would only fill the memory, and the editor takes new ones.</summary>
    public static void ForgetAll() => known.Clear();

    private static Thumbnail Of(IResourceProvider owner, string? path, Color ground)
    {
        if (known.TryGetValue(owner, out var thumbnail)) return thumbnail;

        // The catalogue's cache belongs to the main thread.
        var folder = owner.ResourceManager;
        var storage = folder?.Storage is CachedStorage cached ? cached.Storage : folder?.Storage;
        var file = $"{folder?.RelativeToStorage}/{path}";
        return known[owner] = new Thumbnail(() => string.IsNullOrEmpty(path) ? null : storage?.Read(file), ground);
    }

    private Texture2D? Decode()
    {
        try
        {
            return read() is { } bytes ? Texture2D.PreviewFromImage(bytes, LongestSide) : null;
        }
        catch (Exception error)
        {
            EngineLog.Warning($"A thumbnail can't be shown: {error.Message}");
            return null;
        }
    }
}
