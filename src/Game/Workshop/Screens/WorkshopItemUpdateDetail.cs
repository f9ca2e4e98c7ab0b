using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Workshop;

/// <summary>A button on the page of an installed level. It only appears if the workshop has a newer version.</summary>
public sealed class WorkshopItemUpdateDetail : Component, IView
{
    private IWorkshopItem? workshopItem;

    /// <summary>Raised after an update, so that the page can get the item's new record from the catalogue.</summary>
    public event Action? OnUpdated;

    public IWorkshopItem? WorkshopItem
    {
        get => workshopItem;
        set
        {
            workshopItem = value;
            SetupItem(value).Forget();
        }
    }

    private static WorkshopDownloadDialog workshopDownloadDialog => SceneManager.Find<WorkshopDownloadDialog>()!;

    public async Task SetupItem(IWorkshopItem? item)
    {
        SceneObject.Active = false;
        if (item is not { WorkshopId: >= 0 } || WorkshopConnection.Address == "") return;

        // When the service answers, the page may already show another level.
        var newest = await WorkshopViewModel.workshop.GetById((ulong)item.WorkshopId);
        if (IsAlive && item == workshopItem) SceneObject.Active = newest.TimeStamp > item.Timestamp;
    }

    // The whole component is hidden, not just its button, so that it leaves no gap in the page.
    void IView.Build() => this.Hidden().AsColumn(gap: 0,
        PushButton(GoogleIcons.file_download, "UPDATE", ButtonLook.Confirm).WhenClicked(Install));

    /// <summary>Downloads the newest version over the installed one.</summary>
    private async Task Install()
    {
        var item = workshopItem!;
        var newest = await WorkshopViewModel.workshop.GetById((ulong)item.WorkshopId);
        if (!Running || item != workshopItem) return;
        if (!await workshopDownloadDialog.Download(newest, forceOverride: true, item)) return;
        SceneObject.Active = false;
        OnUpdated?.Invoke();
    }
}
