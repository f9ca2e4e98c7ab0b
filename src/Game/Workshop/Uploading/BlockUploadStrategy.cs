using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Workshop;

/// <summary>Packs a block that the user chooses, together with a picture of it.</summary>
public sealed class BlockUploadStrategy(PrefabProvider prefabProvider) : UploadStrategy
{
    private const int PictureSide = 512;
    private const string Thumbnail = "thumbnail.jpg";

    /// <summary>Adds a prefix for the source of the block: [L] for the level, [G] for the user's global blocks, [I] for the game.</summary>
    public static string UniqueName(BlockGroup block) => block switch
    {
        { BlockSourceType: not BlockSourceType.Global } => "[L] " + block.Name,
        _ when block.Id.StartsWith("user_", StringComparison.Ordinal) => "[G] " + block.Name,
        _ => "[I] " + block.Name,
    };

    /// <summary>Asks the user for a block, and packs its definition and a picture of it.</summary>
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

        // The same picture as on the block's card in the palette, but without the bounding box and the editor's own graphics.
        var cardId = prefabProvider.BlockProvider.CardIdOf(block);
        var picture = await SceneManager.Find<ScreenshotPrefab>()!.SnapScreenshot(
            cardId, PictureSide, PictureSide, renderBounds: false, hideEditorGraphics: true);
        FillBackground(picture);
        SafeFile.Write(Path.Combine(stagingDirPath, Thumbnail), picture.ToJpg(quality: 85));
        EngineObject.DestroyNow(picture);
        return new ItemInfo(block.Name, block.Description, Thumbnail, WorkshopItem.ItemType.Block, []);
    }

    private List<BlockGroup> ListCandidates()
    {
        // BuildIn blocks come from templates in the code, so they have no folder to pack. RootId stands for the whole level.
        var packable = prefabProvider.BlockProvider.Definitions
            .Where(group => group.BlockSourceType != BlockSourceType.BuildIn && group.Id != LevelBlockSource.RootId);
        return packable.OrderBy(UniqueName, StringComparer.OrdinalIgnoreCase).ToList();
    }

    /// <summary>Copies the folder of the block. In the copy, references to other groups are replaced by their blocks.</summary>
    private void PackDefinition(BlockGroup block)
    {
        Copy(block.Path!, stagingDirPath);
        var staging = new JsonFileStorage(stagingDirPath);
        var packed = staging.Read<BlockGroup>("block.json")!;
        packed.Block = prefabProvider.PrefabManipulation.ImportLocalDependencies(packed.Block!);
        staging.Write("block.json", packed);
    }

    /// <summary>
    /// Fills the transparent background with the colour of the cards in the palette. JPEG files have no transparency, and dark blocks would
    /// hardly be visible on black.
    /// </summary>
    private static void FillBackground(Texture2D picture)
    {
        for (var y = 0; y < picture.Height; y++)
        {
            for (var x = 0; x < picture.Width; x++)
            {
                var pixel = picture.GetPixel(x, y);
                picture.SetPixel(x, y, Color.Lerp(Style.Editor3, pixel, pixel.a).WithAlpha(1));
            }
        }
    }
}
