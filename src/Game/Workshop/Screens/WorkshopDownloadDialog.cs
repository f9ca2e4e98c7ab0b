using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Workshop.WorkshopItem;

namespace Rollendra.Game.Workshop;

/// <summary>Installs workshop items and shows the progress. Afterwards, offers to play the item, or shows the error.</summary>
public sealed class WorkshopDownloadDialog : Component
{
    private const int MaxMessageLength = 400;

    private FileProgressDialog fileProgressDialog = null!;

    /// <summary>Installs an item. Returns whether this has succeeded, and never throws.</summary>
    /// <param name="installed">The installed copy, if this is an update.</param>
    public async Task<bool> Download(WorkshopItem item, bool forceOverride, IWorkshopItem? installed = null)
    {
        if (fileProgressDialog.IsOpen) return false;

        using var cancellation = new CancellationTokenSource();
        fileProgressDialog.Cancel = cancellation.Cancel;
        try
        {
            var folder = await WorkshopUtils.Download(item, forceOverride, StartProgress(item), installed, cancellation.Token);
            await OfferToPlay(item.Type, folder);
            return true;
        }
        catch (OperationCanceledException)
        {
            return false;
        }
        catch (Exception error)
        {
            EngineLog.Exception(error, this);
            var reasons = string.Join(", ", error.GetAllMessages()).Truncate(MaxMessageLength);
            DialogUiManager.Instance.Ok(GoogleIcons.error, "DOWNLOAD ERROR", reasons.ToUpperInvariant());
            return false;
        }
        finally
        {
            if (fileProgressDialog.IsAlive) fileProgressDialog.SceneObject.Active = false;
        }
    }

    /// <param name="name">Name of the level's folder. The level itself has another name if a built-in level already uses this one.</param>
    /// <param name="campaign">The campaign of the level, or null if it doesn't belong to one.</param>
    public static void GoToLevel(string name, Campaign? campaign = null)
    {
        campaign ??= Context.Instance.LevelManager.MiscCampaign;
        Play(campaign, campaign.AllLevels.Find(entry => IsInstalledAs(entry.Level!, name)), name);
    }

    /// <param name="name">Name of the campaign's folder.</param>
    public static void GoToCampaign(string name)
    {
        var campaign = CampaignIn(name);
        Play(campaign, campaign?.AllLevels.FirstOrDefault(), name);
    }

    public static void GoToBlock() => LevelLoader.Instance.LoadEditor();

    protected override void Awake() => fileProgressDialog = Widgets.View<FileProgressDialog>().Hidden();

    /// <summary>Shows the progress dialog. Returns a callback that takes a file and its progress from 0 to 1.</summary>
    private Action<FileItem, float> StartProgress(WorkshopItem item)
    {
        fileProgressDialog.SceneObject.Active = true;
        fileProgressDialog.Message = "DOWNLOADING...";
        fileProgressDialog.Progress = 0;
        fileProgressDialog.FileName = "";
        fileProgressDialog.TotalBytes = 0;

        var lastFractions = new Dictionary<FileItem, float>();
        var totalBytes = item.Files.Sum(SizeOf);
        var doneBytes = 0.0;
        return (file, fraction) =>
        {
            if (!fileProgressDialog.IsAlive) return;
            doneBytes += ((double)fraction - lastFractions.GetValueOrDefault(file)) * SizeOf(file);
            lastFractions[file] = fraction;
            fileProgressDialog.FileName = Uri.UnescapeDataString(file.Url!.Split('/')[^1]);
            fileProgressDialog.Progress = totalBytes > 0 ? doneBytes / totalBytes : 0;
            fileProgressDialog.TotalBytes = totalBytes;
        };
    }

    /// <summary>Returns the size of a file. It is clamped, so that invalid sizes in an item can't cause an overflow in their sum.</summary>
    private static long SizeOf(FileItem? file) => Math.Clamp(file?.Size ?? 0, 0, int.MaxValue);

    /// <summary>Shows a message that the item has been installed, with a button that opens it.</summary>
    private static Task OfferToPlay(ItemType type, string folder)
    {
        var name = Path.GetFileName(folder);
        var parentName = Path.GetFileName(Path.GetDirectoryName(folder)!);
        Action play = type switch
        {
            ItemType.Level => () => GoToLevel(name, CampaignIn(parentName)),
            ItemType.Campaign => () => GoToCampaign(name),
            _ => GoToBlock,
        };
        var playButton = new DialogUiManager.ActionButton(GoogleIcons.play_arrow, "PLAY ", Color.White, Style.Confirm, play);
        var closeButton = new DialogUiManager.ActionButton(GoogleIcons.close, null, Color.White, Color.Rgb(0xBBBBBB));

        // The empty cancel action lets a click on the background close the dialog. If it were null, the click would have no effect.
        return DialogUiManager.Instance.ShowAsync(
            GoogleIcons.file_download, "DOWNLOAD", $"{type} saved successfully".ToUpperInvariant(), body: null, cancel: static () => { },
            playButton, closeButton);
    }

    private static Campaign? CampaignIn(string folderName) =>
        Context.Instance.LevelManager.Campaings.FirstOrDefault(campaign => IsInstalledAs(campaign, folderName));

    private static bool IsInstalledAs(IStorageProvider record, string name) =>
        record.Storage is { Custom: true } && Path.GetFileName(record.RelativePath) == name;

    private static void Play(Campaign? campaign, CampaignLevel? entry, string name)
    {
        if (campaign is null || entry?.Level is not { } level)
        {
            EngineLog.Error($"There is no level of [{name}] to play.");
            return;
        }

        var players = level.LevelType == LevelType.Arena ? Context.Settings.ArenaPlayers : Context.Settings.RacePlayers;
        LevelLoader.Instance.LoadLevel(new GameplaySettings(campaign, level, players));
    }
}
