using Rollendra.Game.Data;

namespace Rollendra.Game.Workshop;

/// <summary>Packs a campaign with all its levels.</summary>
public sealed class CampaignUploadStrategy(Campaign campaign) : UploadStrategy
{
    protected override Task<ItemInfo?> Pack()
    {
        Copy(campaign.Path!, stagingDirPath);
        foreach (var folder in Directory.GetDirectories(stagingDirPath))
            if (File.Exists(Path.Combine(folder, "level.json"))) EnsureLevelLocalGeometry(folder);

        var info = new ItemInfo(campaign.Name, campaign.Description, campaign.ThumbnailPath, WorkshopItem.ItemType.Campaign, []);
        return Task.FromResult<ItemInfo?>(info);
    }
}
