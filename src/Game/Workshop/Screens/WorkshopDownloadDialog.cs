using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Workshop.WorkshopItem;

namespace Rollendra.Game.Workshop;

/// <summary>Installs a workshop item while a dialog shows the progress. Then offers to play it, or shows the error.</summary>
public sealed class WorkshopDownloadDialog : Component
{
    private const int MaxMessageLength = 400;

    private FileProgressDialog fileProgressDialog = null!;

    /// <summary>Never throws. Returns whether the item was installed.</summary>
    /// <param name="installed">The copy that an update replaces.</param>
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

    /// <param name="name">The name of the level's folder. The catalogue uses another if one of the game's own levels has that name.</param>
    /// <param name="campaign">The campaign that the level is in; null if it belongs to none.</param>
    public static void GoToLevel(string name, Campaign? campaign = null)
    {
        campaign ??= Context.Instance.LevelManager.MiscCampaign;
        Play(campaign, campaign.AllLevels.Find(entry => IsInstalledAs(entry.Level!, name)), name);
    }

    /// <param name="name">The name of the campaign's folder.</param>
    public static void GoToCampaign(string name)
    {
        var campaign = CampaignIn(name);
        Play(campaign, campaign?.AllLevels.FirstOrDefault(), name);
    }

    public static void GoToBlock() => LevelLoader.Instance.LoadEditor();

    protected override void Awake() => fileProgressDialog = Widgets.View<FileProgressDialog>().Hidden();

    /// <summary>Shows the dialog. Returns what is to be called with a file and the fraction of it that has arrived.</summary>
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

    /// <summary>The size of a file, limited so that the sizes in a stranger's item can't overflow their sum.</summary>
    private static long SizeOf(FileItem? file) => Math.Clamp(file?.Size ?? 0, 0, int.MaxValue);

    /// <summary>Says that the download is saved, with a button that opens it.</summary>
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
        return DialogUiManager.Instance.ShowAsync(
            GoogleIcons.file_download, "DOWNLOAD", $"{type} saved successfully".ToUpperInvariant(), body: null, cancel: static () => { },
            new DialogUiManager.ActionButton(GoogleIcons.play_arrow, "PLAY ", Color.White, Style.Confirm, play),
            new DialogUiManager.ActionButton(GoogleIcons.close, null, Color.White, Color.Rgb(0xBBBBBB)));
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
