using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Workshop;

/// <summary>In the level editor: asks what to share, has it packed and checked, and shows the result.</summary>
public sealed class UploadDialog : Component
{
    public enum ItemType { None, Campaign, Level, Block }

    private readonly Func<EditItemInfoDialog> infoDialogPrefab = Widgets.View<EditItemInfoDialog>;
    private FileProgressDialog fileProgressDialog = null!;

    private static DialogUiManager Dialogs => DialogUiManager.Instance;

    /// <param name="item">The workshop's item that is to be updated, if any.</param>
    public void Upload(WorkshopItem? item = null) => Run(item).Forget();

    protected override void Awake() => fileProgressDialog = Widgets.View<FileProgressDialog>().Hidden();

    /// <summary>Packs an item and checks it as an upload would, but sends nothing.</summary>
    private async Task Run(WorkshopItem? item)
    {
        var type = item is null ? await AskForType() : TypeOf(item);
        if (type == ItemType.None) return;
        try
        {
            var hasPassed = await PackAndCheck(StrategyFor(type), item);
            if (hasPassed) await Dialogs.OkAsync(message: "The item passed the checks. Nothing was sent.");
        }
        catch (Exception error)
        {
            Dialogs.ErrorAsync(error.Message).Forget();
            EngineLog.Exception(error, this);
        }
    }

    /// <summary>Returns false if the user cancels. Throws if a check fails.</summary>
    private async Task<bool> PackAndCheck(UploadStrategy strategy, WorkshopItem? item)
    {
        fileProgressDialog.Message = "UPLOADING...";
        fileProgressDialog.SceneObject.Active = true;
        try
        {
            return await strategy.Run(
                item, (info, folder) => infoDialogPrefab().Show(info, folder), fraction => fileProgressDialog.Progress = fraction);
        }
        finally
        {
            fileProgressDialog.SceneObject.Active = false;
        }
    }

    private static Task<ItemType> AskForType()
    {
        ItemType[] choices = LevelSession.Settings.Campaign is { IsMisc: false }
            ? [ItemType.Campaign, ItemType.Level, ItemType.Block]
            : [ItemType.Level, ItemType.Block];
        return Dialogs.BuilderMultiselectAsync(GoogleIcons.file_upload, "Upload", "What do you want to upload", cancel: true, choices);
    }

    private static ItemType TypeOf(WorkshopItem item) => item.Type switch
    {
        WorkshopItem.ItemType.Level => ItemType.Level,
        WorkshopItem.ItemType.Block => ItemType.Block,
        WorkshopItem.ItemType.Campaign => ItemType.Campaign,
        _ => throw new ArgumentOutOfRangeException(nameof(item)),
    };

    private static UploadStrategy StrategyFor(ItemType type)
    {
        if (!BuilderManager.Instance.IsLoaded) throw new InvalidOperationException("No level is open.");
        return type switch
        {
            ItemType.Campaign => new CampaignUploadStrategy(LevelSession.Settings.Campaign!),
            ItemType.Level => new LevelUploadStrategy(BuilderManager.Instance.Level!),
            _ => new BlockUploadStrategy(BuilderManager.Instance.PrefabProvider),
        };
    }
}
