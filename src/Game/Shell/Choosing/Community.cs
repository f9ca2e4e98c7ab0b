using System.Text;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Core.FilePacker;

namespace Rollendra.Game.Shell;

/// <summary>Offers community campaigns for installation. Their packages come with the game.</summary>
public sealed class Community : Component
{
    public Func<FeaturedLevelCard> featuredLevelCardPrefab = Widgets.View<FeaturedLevelCard>;

    private List<Package>? packages;

    /// <summary>The storage with the packages: each file at its root is a campaign. They are read when they are first shown.</summary>
    public Storage Source { get; set; } = Context.GetInternalStorage("Community");

    private sealed record Package(string File, string Folder, string? Author, Thumbnail Thumbnail);

    /// <summary>Adds a card for each campaign that isn't installed yet.</summary>
    /// <param name="refresh">Called after an installation, successful or not.</param>
    public void Show(Transform target, Action refresh)
    {
        packages ??= [.. Source.Files("").Select(ReadPackage).OfType<Package>()];
        foreach (var package in packages)
        {
            var isInstalled = Context.Instance.LevelManager.GetCampaign(package.Folder) != null;
            if (isInstalled) continue;

            var card = target.Add(featuredLevelCardPrefab());
            card.Setup(package.Thumbnail, package.Folder, package.Author);
            card.OnDownload += () => AskToInstall(package, refresh).Forget();
        }
    }

    /// <summary>Returns null if the package is damaged, so that the other campaigns can still be offered.</summary>
    private Package? ReadPackage(string file)
    {
        try
        {
            var content = new PackerFileSystem(Source.Read(file));

            // Unpacking a second folder could overwrite another campaign of the user.
            if (content.Dirs is not [var folder]) throw new InvalidDataException("It must hold exactly one folder.");

            // SafePath throws if a file would be unpacked outside the campaign's folder. For this check, the folder can be anywhere.
            var root = Path.GetFullPath(Utils.CheckFileName(folder));
            foreach (var entry in content.Entries)
            {
                var pathInFolder = entry.Path[(folder.Length + 1)..];
                SafePath.RequireInside(root, pathInFolder);
            }

            const char byteOrderMark = '\uFEFF';
            var bytes = content.Get(folder + "/campaign.json") ?? throw new InvalidDataException("It holds no campaign.");
            var json = Encoding.UTF8.GetString(bytes).TrimStart(byteOrderMark);
            var campaign = Utils.FromJson<Campaign>(json, LevelManager.JsonSettings)!;
            var picture = content.Get($"{folder}/{campaign.ThumbnailPath}");
            return new Package(file, folder, campaign.Author, new Thumbnail(() => picture, Style.Ink3));
        }
        catch (Exception error)
        {
            EngineLog.Error($"The community campaign [{file}] can't be offered: {error.Message}");
            return null;
        }
    }

    private async Task AskToInstall(Package package, Action refresh)
    {
        const string question = "Do you want to install following community campaign?";
        if (!await DialogUiManager.Instance.YesNoAsync(GoogleIcons.folder, "Install", question)) return;

        // CheckError runs the installation, and shows a dialog if it fails.
        DialogUiManager.CheckError("Install", () =>
        {
            new PackerFileSystem(Source.Read(package.File)).UnpackTo(Context.GetUserStorage("Campaigns").Root);
            Context.Instance.LevelManager.Reload();
        });
        refresh();
    }
}
