namespace Rollendra.Game.Data;

/// <summary>The content of the file "WorkshopItemInfo.xml" in downloads before 1.2.0. The migration deletes this file unread.</summary>
public sealed class WorkshopItem_1_0_15
{
    public ItemType type;
    public string? author;
    public string? version;
    public LevelPart? level;
    public BlockPart? block;
    public CampaignPart? campaign;

    public enum ItemType { Level, Block, Campaign }

    public sealed class LevelPart
    {
        public LevelType LevelType = LevelType.Arena;
    }

    public sealed class BlockPart;

    public sealed class CampaignPart;
}
