using Rollendra.Engine.Audio;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;

namespace Rollendra.Game.Race;

/// <summary>Loads a level's music. It can be set for the level itself, its entry in the campaign, its chapter, or the campaign.</summary>
public static class ThemeSongs
{
    /// <summary>Returns null if no music is set or the file can't be read. The caller then plays the default theme.</summary>
    public static async Task<AudioClip?> Load(Campaign campaign, Level level, ILogger logger)
    {
        var (resources, path) = FindSong(campaign, level);
        if (resources == null || path == null) return null;
        try
        {
            AudioClip? song = null;
            if (resources.SoundStorage.Read(path) is { } reading) song = await reading;
            return song ?? throw new FileNotFoundException(path);
        }
        catch (Exception error)
        {
            logger.LogError(error, $"Could not load theme song: {error.Message}");
            return null;
        }
    }

    private static (ResourceManager? Resources, string? Path) FindSong(Campaign campaign, Level level)
    {
        if (level.ThemePath != null) return (level.ResourceManager, level.ThemePath);

        var entry = campaign.AllLevels.Find(candidate => candidate.Level == level);
        var chapter = entry == null ? null : campaign.Chapters.Find(candidate => candidate.Levels.Contains(entry));
        return (campaign.ResourceManager, entry?.ThemePath ?? chapter?.ThemePath ?? campaign.ThemePath);
    }
}
