using Rollendra.Game.Data;

namespace Rollendra.Game.Workshop;

/// <summary>Packs a campaign with all its levels.</summary>
public sealed class CampaignUploadStrategy(Campaign campaign) : UploadStrategy
{
    protected override Task<ItemInfo?> Pack()
    {
        Copy(campaign.Path!, stagingDirPath);

        // Add the user's global blocks to each level that uses them, because other players don't have them.
        foreach (var folder in Directory.GetDirectories(stagingDirPath))
            if (File.Exists(Path.Combine(folder, "level.json"))) EnsureLevelLocalGeometry(folder);

        var info = new ItemInfo(campaign.Name, campaign.Description, campaign.ThumbnailPath, WorkshopItem.ItemType.Campaign, []);
        return Task.FromResult<ItemInfo?>(info);
    }
}
