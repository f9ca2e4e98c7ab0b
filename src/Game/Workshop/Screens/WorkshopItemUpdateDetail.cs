using Rollendra.Game.Data;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Workshop;

/// <summary>An update button on the page of an installed level. Only visible if the workshop has a newer version.</summary>
public sealed class WorkshopItemUpdateDetail : Component, IView
{
    private IWorkshopItem? workshopItem;

    /// <summary>Raised after an update, so that the page can show the new version.</summary>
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

    /// <summary>Hides the button, and shows it again if the workshop has a newer version of the item.</summary>
    /// <param name="item">The current value of <see cref="WorkshopItem"/>.</param>
    public async Task SetupItem(IWorkshopItem? item)
    {
        SceneObject.Active = false;
        if (item is not { WorkshopId: >= 0 } || WorkshopConnection.Address == "") return;

        var newest = await WorkshopViewModel.workshop.GetById((ulong)item.WorkshopId);

        // The page may have been closed or changed to another level during the request.
        var isStillShown = IsAlive && item == workshopItem;
        if (isStillShown) SceneObject.Active = newest.TimeStamp > item.Timestamp;
    }

    // Hides the whole component, not just its button, so that there is no gap in the page.
    void IView.Build() => this.Hidden().AsColumn(gap: 0,
        PushButton(GoogleIcons.file_download, "UPDATE", ButtonLook.Confirm).WhenClicked(Install));

    /// <summary>Downloads the newest version over the installed one.</summary>
    private async Task Install()
    {
        var item = workshopItem!;
        var newest = await WorkshopViewModel.workshop.GetById((ulong)item.WorkshopId);

        // The user may have left the page during the request.
        if (!Running || item != workshopItem) return;
        if (!await workshopDownloadDialog.Download(newest, forceOverride: true, item)) return;
        SceneObject.Active = false;
        OnUpdated?.Invoke();
    }
}
