using Rollendra.Engine.Audio;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;

namespace Rollendra.Game.Race;

/// <summary>Finds a level's music: its own, that of its entry or chapter, or that of the whole campaign.</summary>
public static class ThemeSongs
{
    /// <summary>Null if no music is set or the file can't be read. The default theme then plays.</summary>
    public static async Task<AudioClip?> For(Campaign campaign, Level level, ILogger logger)
    {
        var (resources, path) = Find(campaign, level);
        if (resources == null || path == null) return null;
        try
        {
            var reading = resources.SoundStorage.Read(path);
            return (reading is null ? null : await reading) ?? throw new FileNotFoundException(path);
        }
        catch (Exception error)
        {
            logger.LogError(error, $"Could not load theme song: {error.Message}");
            return null;
        }
    }

    private static (ResourceManager?, string?) Find(Campaign campaign, Level level)
    {
        if (level.ThemePath != null) return (level.ResourceManager, level.ThemePath);
        var entry = campaign.AllLevels.Find(entry => entry.Level == level);
        var chapter = campaign.Chapters.Find(chapter => entry != null && chapter.Levels.Contains(entry));
        return (campaign.ResourceManager, entry?.ThemePath ?? chapter?.ThemePath ?? campaign.ThemePath);
    }
}
