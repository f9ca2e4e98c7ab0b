using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Workshop;

/// <summary>Packs a block that the user picks among those of the open level, with the groups in it and a picture of it.</summary>
public sealed class BlockUploadStrategy(PrefabProvider prefabProvider) : UploadStrategy
{
    private const int PictureSide = 512;
    private const string Thumbnail = "thumbnail.jpg";

    /// <summary>The name after a letter for where the block is: in the level, among the user's global blocks, or in the game.</summary>
    public static string UniqueName(BlockGroup block) => block switch
    {
        { BlockSourceType: not BlockSourceType.Global } => "[L] " + block.Name,
        _ when block.Id.StartsWith("user_", StringComparison.Ordinal) => "[G] " + block.Name,
        _ => "[I] " + block.Name,
    };

    /// <summary>Lets the author choose a block, and packs its definition and a picture of it.</summary>
    protected override async Task<ItemInfo?> Pack()
    {
        var candidates = ListCandidates();
        if (candidates.Count == 0) throw new InvalidOperationException("There is no block of your own yet.");

        var dialogs = DialogUiManager.Instance;
        if (await dialogs.FilterDialog(candidates, UniqueName) is not { } block) return null;
        if (!block.IsCustomResource)
        {
            await dialogs.WarningAsync("Selected block does not have it's own resources. When used it will use resources of the level. "
                + "It is recommended only to upload blocks that have its own resources.");
        }

        PackDefinition(block);
        var photographer = SceneManager.Find<ScreenshotPrefab>()!;
        var cardId = prefabProvider.BlockProvider.CardIdOf(block);
        var picture = await photographer.SnapScreenshot(cardId, PictureSide, PictureSide, renderBounds: false, hideEditorGraphics: true);
        FillBackground(picture);
        SafeFile.Write(Path.Combine(stagingDirPath, Thumbnail), picture.ToJpg(quality: 85));
        EngineObject.DestroyNow(picture);
        return new ItemInfo(block.Name, block.Description, Thumbnail, WorkshopItem.ItemType.Block, []);
    }

    private List<BlockGroup> ListCandidates()
    {
        // Templates have no folder to pack, and the level's own tree is no block.
        var packable = prefabProvider.BlockProvider.Definitions
            .Where(group => group.BlockSourceType != BlockSourceType.BuildIn && group.Id != LevelBlockSource.RootId);
        return packable.OrderBy(UniqueName, StringComparer.OrdinalIgnoreCase).ToList();
    }

    /// <summary>Copies the block's folder, and adds the level's groups that the block contains.</summary>
    private void PackDefinition(BlockGroup block)
    {
        Copy(block.Path!, stagingDirPath);
        var staging = new JsonFileStorage(stagingDirPath);
        var packed = staging.Read<BlockGroup>("block.json")!;
        packed.Block = prefabProvider.PrefabManipulation.ImportLocalDependencies(packed.Block!);
        staging.Write("block.json", packed);
    }

    /// <summary>
    /// Fills the background with the colour of the palette's cards: a JPEG can't be transparent, and a dark block would be lost on black.
    /// </summary>
    private static void FillBackground(Texture2D picture)
    {
        for (var y = 0; y < picture.Height; y++)
        {
            for (var x = 0; x < picture.Width; x++)
            {
                var pixel = picture.GetPixel(x, y);
                picture.SetPixel(x, y, Color.Lerp(Style.Work3, pixel, pixel.a).WithAlpha(1));
            }
        }
    }
}
