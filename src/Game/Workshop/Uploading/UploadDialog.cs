using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Workshop;

/// <summary>The upload command of the level editor. Only packs and checks an item, because no service accepts uploads yet.</summary>
public sealed class UploadDialog : Component
{
    public enum ItemType { None, Campaign, Level, Block }

    private readonly Func<EditItemInfoDialog> infoDialogPrefab = Widgets.View<EditItemInfoDialog>;
    private FileProgressDialog fileProgressDialog = null!;

    private static DialogUiManager Dialogs => DialogUiManager.Instance;

    /// <param name="item">The workshop item to update, or null for a new one.</param>
    public void Upload(WorkshopItem? item = null) => PrepareUpload(item).Forget();

    protected override void Awake() => fileProgressDialog = Widgets.View<FileProgressDialog>().Hidden();

    /// <summary>Asks what to upload, packs and checks the item, and shows the result. Uploading isn't possible yet.</summary>
    private async Task PrepareUpload(WorkshopItem? item)
    {
        var type = item is null ? await AskForType() : TypeOf(item);
        if (type == ItemType.None) return;
        try
        {
            var hasPassed = await RunWithProgress(StrategyFor(type), item);
            if (hasPassed) await Dialogs.OkAsync(message: "The item passed the checks. Nothing was sent.");
        }
        catch (Exception error)
        {
            Dialogs.ErrorAsync(error.Message).Forget();
            EngineLog.Exception(error, this);
        }
    }

    /// <summary>Runs the strategy while the progress dialog is shown. Returns false if the user cancels. Throws if a check fails.</summary>
    private async Task<bool> RunWithProgress(UploadStrategy strategy, WorkshopItem? item)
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
