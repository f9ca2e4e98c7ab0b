/*
 * Copies the level's folder into the staging folder first and then adds missing global blocks
 * there, so the user's own folder stays unchanged.
 */
using Rollendra.Game.Data;

namespace Rollendra.Game.Workshop;

/// <summary>Packs the last saved version of a level.</summary>
public sealed class LevelUploadStrategy(Level level) : UploadStrategy
{
    protected override Task<ItemInfo?> Pack()
    {
        Copy(level.Path!, stagingDirPath);
        EnsureLevelLocalGeometry(stagingDirPath);
        return Task.FromResult<ItemInfo?>(new(level.Name, level.Description, level.ThumbnailPath, WorkshopItem.ItemType.Level, []));
    }
}
