/*
 * Runs the game's menu on a temporary data folder and times the frame in which a page or dialog
 * opens, including its drawing. Measure goes through the pages twice in one run, which separates
 * the cost of a first opening from that of later ones. The steps build on each other: each begins
 * on the page where the one before it ended. OpenManyCampaigns comes last because it fills the
 * data folder with campaigns.
 */
using System.Diagnostics;
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Shell;

namespace Rollendra.Bench;

/// <summary>How long a player waits until a page of the menu is drawn, not counting thumbnails, which appear a moment later.</summary>
internal sealed class MenuFigures : IDisposable
{
    private const int ManyCampaigns = 100;
    private const int LevelsInEach = 10;

    private readonly string data = Directory.CreateTempSubdirectory("rollendra").FullName;
    private readonly GameRun run;
    private readonly UnseenWindow window = new();

    private MenuFigures()
    {
        // The game does this at every start too, and it affects how long a page takes when it's opened for the first time.
        HeadStart.Begin();
        run = new GameRun(data, "--scene", MenuScene.Name);
        run.RunTo(MenuScene.Name);
        Quality.Level = QualityLevel.Medium;
        // Lets the menu settle before anything is timed.
        for (var i = 0; i < 100; i++) Frame();
    }

    private static LevelChooser Chooser => SceneManager.Find<LevelChooser>()!;

    public static List<(string Name, double Value, double Limit)> Measure()
    {
        using var figures = new MenuFigures();
        var first = figures.OpenEachPage();
        NavigationManager.Instance.GoWayBack();
        figures.Frame();
        var later = figures.OpenEachPage();
        // The entries are evaluated in this order. StillFrame therefore measures the level's page,
        // on which the second pass ended after closing its dialog.
        return
        [
            ("the slowest menu page or dialog until it is drawn, for the first time in a run, ms", first.Max(), 50),
            ("the same later, ms", later.Max(), 50),
            ("a frame of a level's page on which nothing moves, ms", figures.StillFrame(), 4),
            ("the campaigns page with 100 campaigns until it is drawn, ms", figures.OpenManyCampaigns(), 300),
        ];
    }

    /// <summary>
    /// The game goes first, since its data folder is deleted at the end.
    /// </summary>
    public void Dispose()
    {
        run.Dispose();
        window.Dispose();
        Directory.Delete(data, recursive: true);
    }

    /// <summary>
    /// The order matters: steps that go back rely on the page opened before them, and the last step
    /// closes the dialog that the one before it has stored.
    /// </summary>
    private List<double> OpenEachPage()
    {
        var colors = Context.Instance.LevelManager.GetCampaign("Colors")!;
        var chooser = Chooser;
        Dialog? dialog = null;
        Action[] steps =
        [
            () => NavigationManager.Instance.Go(SceneManager.FindAll<OptionsPage>(includeInactive: true)[0]),
            () => NavigationManager.Instance.Go(SceneManager.FindAll<ControlsPage>(includeInactive: true)[0]),
            () => NavigationManager.Instance.GoWayBack(),
            () => chooser.GoToCampaigns(silent: false),
            () => chooser.GoToWorkshop(silent: false),
            () => NavigationManager.Instance.GoWayBack(),
            () => chooser.GoToCampaignMenu(colors, silent: false),
            () => chooser.GoToArenas(silent: false),
            () => chooser.GoToArenaLevelDetail(colors.Arenas[0].Level!, silent: false),
            () => chooser.GoToPractice(silent: false),
            () => chooser.GoToChapters(silent: false),
            () => chooser.GoToLevels(colors.Chapters[0], silent: false),
            () => chooser.GoToLevelDetail(colors.ChapterLevels[0].Level!, silent: false),
            () => dialog = DialogUiManager.Instance.Ok(title: "TITLE", message: "MESSAGE"),
            () => dialog!.Close(),
        ];
        return [.. steps.Select(Open)];
    }

    /// <summary>
    /// Only the frame that opens the page counts. The 40 frames after it give the page time to
    /// settle, so that less of its remaining work falls into the next step's time.
    /// </summary>
    private double Open(Action open)
    {
        var time = Frame(open);
        for (var i = 0; i < 40; i++) Frame();
        return time;
    }

    /// <summary>
    /// Of 101 sorted times, the one at index 50 is the exact median, with 50 on either side.
    /// </summary>
    private double StillFrame() => Enumerable.Range(0, 101).Select(_ => Frame()).Order().ElementAt(50);

    private double OpenManyCampaigns()
    {
        var picture = Path.Combine(Application.AssetsFolder, "Campaigns", "Colors", "thumbnail.jpg");
        // Creates 1,000 levels, ten to a campaign: number 237 becomes "Level 237" in "Campaign
        // 23". Each level writes its campaign's file again with the same content.
        for (var i = 0; i < ManyCampaigns * LevelsInEach; i++)
        {
            var level = Directory.CreateDirectory(Path.Combine(data, "Campaigns", $"Campaign {i / LevelsInEach}", $"Level {i}"));
            File.WriteAllText(Path.Combine(level.Parent!.FullName, "campaign.json"), "{}");
            File.WriteAllText(Path.Combine(level.FullName, "level.json"), """{"ThumbnailPath":"thumbnail.jpg"}""");
            File.Copy(picture, Path.Combine(level.FullName, "thumbnail.jpg"));
        }

        NavigationManager.Instance.GoWayBack();
        // The reload and a frame after it come before the timed opening, so they aren't part of
        // the figure.
        Context.Instance.LevelManager.Reload();
        Frame();
        return Open(() => Chooser.GoToCampaigns(silent: false));
    }

    /// <returns>In milliseconds.</returns>
    private double Frame(Action? first = null)
    {
        var start = Stopwatch.GetTimestamp();
        // Runs after the clock has started, so the work of opening a page counts together with the
        // game step and the drawing that follow.
        first?.Invoke();
        run.Host.Step();

        // The game's window isn't redrawn either while nothing on a page changes.
        if (!(WorldCover.IsUp && window.Interface.UpdateIdleState())) window.Draw();
        window.Finish();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }
}
