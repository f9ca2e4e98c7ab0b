/*
 * Runs the game's start sequence in a GameRun on a temporary data folder and checks what it shows,
 * loads, saves and deletes. A second GameRun on the same folder plays the next start, so what it
 * knows must come from the files. The first run is disposed before the second is created, because
 * both work through the same static state, such as Context.Instance, LevelSession and Application.
 * For failing starts, FailAtSkins plants an error at a known step and returns a User, who then
 * answers the error dialog.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Shell;

public sealed class StartUpTests : IDisposable
{
    /// <summary>
    /// The data folder that the runs of one test share. xUnit creates a new instance of the class
    /// for each test case, so no files pass from one case to another.
    /// </summary>
    private readonly TemporaryFolder temp = new();

    public void Dispose() => temp.Dispose();

    /// <summary>
    /// Reads the session anew on each access, so it only means something once a run has reached the
    /// level.
    /// </summary>
    private static string Playing => $"{LevelSession.Settings.Campaign}/{LevelSession.Settings.Level}";

    [Fact]
    public void Every_step_is_shown_and_the_first_run_opens_the_first_level()
    {
        using var run = new GameRun(temp.Path);
        // RunTo returns whether the scene was reached. A start that stops with an error gives
        // false, which other tests here rely on.
        Assert.True(run.RunTo("Level"));

        // The list is compared in order. A folder without data leads straight into a level, hence
        // the level's own text at the end. Later starts in the same folder go to "Menu" instead.
        Assert.Equal(
            ["LOADING SETUP...", "PREPARING GAME...", "MIGRATING DATA...", "LOADING BLOCKS...", "LOADING LEVELS...",
                "LOADING GAME PROGRESS...",
                "LOADING GAME SETTINGS...", "LOADING SKINS...", "LOADING INPUT DEVICES...", "LOADING BLUE A..."],
            run.LoadingTexts);
        Assert.Equal("Colors/Blue A", Playing);
        Assert.Equal(["P1"], LevelLoader.Instance.GetGameplaySettings().Players.Select(player => player.Name!));
        Assert.Empty(Context.Instance.Logs!);
        Assert.Equal(["Colors", "Misc"], Context.Instance.LevelManager.Campaings.Select(campaign => campaign.Name!));

        // The loading animation stays up after the scene is there. It goes only after
        // EndLoadingTransition and one more step.
        Assert.True(LevelLoader.Instance.Animation.IsShown);
        LevelLoader.Instance.EndLoadingTransition(true);
        run.Host.Step(1);
        Assert.False(LevelLoader.Instance.Animation.Background.SceneObject.ActiveInHierarchy);
    }

    [Fact]
    public void Quitting_waits_until_all_files_are_written()
    {
        using var run = new GameRun(temp.Path);
        run.RunTo("Level");
        // The write takes 200 ms, so it's still under way when the game is asked to quit. If
        // RequestQuit returned without waiting, the task wouldn't be completed below.
        var writing = Background.Write(() => Thread.Sleep(200));

        Application.RequestQuit();

        Assert.True(writing.IsCompleted);
    }

    [Fact]
    public void Progress_skins_and_options_are_there_at_the_next_start()
    {
        using (var yesterday = new GameRun(temp.Path))
        {
            yesterday.RunTo("Level");
            var progress = Context.Instance.GameProgressManager;
            // This one result has two effects that the next start must know: "Blue B" becomes the
            // level to continue with, and "Blue A" has a gold medal.
            progress.Current!.SetLevelTime(progress.Current.GetLevel("Blue A")!, 12, 20); // fast enough for gold
            progress.Save();
            Context.Instance.SkinManager.UnlockSkin("Mace");
            Context.Settings.ArenaTime = 90;
            Context.Instance.SettingsDataManager.Save();
        }

        using var today = new GameRun(temp.Path);
        Assert.True(today.RunTo("Menu"));
        Assert.Equal("Blue B", Context.Instance.GameProgressManager.For("Colors").ContinueLevel!.Name);
        Assert.Equal(MedalType.Gold, Context.Instance.GameProgressManager.For("Colors").GetBestMedal("Blue A"));
        Assert.True(Context.Instance.SkinManager.HasSkin("MACE")); // Upper and lower case don't matter.
        Assert.Equal(90, Context.Settings.ArenaTime);
    }

    [Fact]
    public void The_game_knows_no_servers_until_the_services_file_names_them()
    {
        using (var run = new GameRun(temp.Path))
        {
            run.RunTo("Level");
            // The task isn't awaited, so without a server it must already have failed when it's
            // returned, rather than throw or keep the caller waiting.
            Assert.True(Rollendra.Game.Core.Utils.GetNetworkTime().IsFaulted);
            Assert.Contains("\"WorkshopAddress\": \"\"", File.ReadAllText(temp["Settings/Services.json"]));
        }

        // The text before "=" is the path and the rest is the content. This replaces the file that
        // the first run wrote, and covers three cases: a given value is used, null is read as an
        // empty string, and a missing entry keeps its default.
        temp.WithFiles("Settings/Services.json={ \"StorePage\": \"https://store.example\", \"TimeServerHost\": null }");
        using var next = new GameRun(temp.Path);
        next.RunTo("Menu");
        var services = Context.Services;
        Assert.Equal(("https://store.example", ""), (services.StorePage, services.TimeServerHost));
        Assert.Equal("ZUMB4XEK", services.DiscordCode); // the default, which the file doesn't change
    }

    [Fact]
    public void Options_take_effect_at_once_and_are_saved()
    {
        // A volume v is 20 * log10(v) decibels, so 0.1 gives -20 and 1 gives 0. For zero the
        // logarithm has no finite value, so sound that is switched off gets the fixed level -144.
        const float silence = -144, tenth = -20; // decibels
        using (var run = new GameRun(temp.Path))
        {
            run.RunTo("Level");
            var sound = SettingsManager.Instance.AudioSettingsManager;
            var master = SoundManager.Instance.MasterGroup;
            sound.MasterVolume.Value = 0.1f;
            sound.Enabled.Value = false;
            Assert.Equal(silence, master.Volume);
            // Switching the sound off leaves the chosen volume alone, so it's back at -20 without
            // being set again.
            sound.Enabled.Value = true;
            Assert.Equal(tenth, master.Volume, 0.001f);
            SettingsManager.Instance.GameplaySettingsManager.UiScale.Value = 1;
            Assert.Equal(1, LevelLoader.Instance.GetComponent<OverlayCanvasScaler>()!.CanvasScale);
        }

        // The first run never called Save, so the changed volume must have been written without
        // it, at the latest when that run was disposed.
        using var next = new GameRun(temp.Path);
        next.RunTo("Menu");
        Assert.Equal(tenth, SoundManager.Instance.MasterGroup.Volume, 0.001f);
        // Clearing puts the default volume back, and the mixer follows at once: full volume is 0
        // decibels.
        Context.Instance.SettingsDataManager.Settings.Clear();
        Assert.Equal(0, SoundManager.Instance.MasterGroup.Volume);
    }

    [Fact]
    public void Clearing_all_data_keeps_the_progress()
    {
        // Stands for a campaign that the player built. It must exist before the run starts, and
        // Clear must remove its folder.
        temp.WithFiles("Campaigns/Mine/campaign.json={}", "Campaigns/Mine/a/level.json={}");
        using var run = new GameRun(temp.Path);
        run.RunTo("Level");
        Context.Settings.ArenaTime = 90;
        // The unlock is on disk before Clear is called. Clear resets settings and removes the
        // player's campaigns, but has to leave this progress and the level being played as they
        // are.
        Context.Instance.GameProgressManager.Current!.UnlockLevel("Ink");
        Context.Instance.GameProgressManager.Save();
        Context.Instance.Clear();

        // 60 is the default, so the 90 from above is gone.
        Assert.Equal(60, Context.Settings.ArenaTime);
        Assert.Equal(["Colors", "Misc"], Context.Instance.LevelManager.Campaings.Select(campaign => campaign.Name!));
        Assert.Equal("Colors/Blue A", Playing);
        Assert.True(Context.Instance.GameProgressManager.Current!.GetUnlocked("Ink"));
        Assert.False(Directory.Exists(temp["Campaigns/Mine"]));
    }

    [Fact]
    public void Switches_affect_only_one_run_and_no_saved_settings()
    {
        // A first start creates the settings files. Without this run the next one would create
        // them itself, and there would be nothing to compare with.
        using (var usual = new GameRun(temp.Path)) usual.RunTo("Level");
        var stored = temp.Files("Settings");
        // The level is given in lower case and still found as "Colors/Ink", so names are matched
        // without regard to case.
        using (var tried = new GameRun(temp.Path, "--level", "colors/ink", "--players", "3", "--camera", "shared", "--skin", "Mace"))
        {
            tried.RunTo("Level");
            Assert.Equal("Colors/Ink", Playing);
            Assert.Equal(["P1", "P2", "P3"], LevelLoader.Instance.GetGameplaySettings().Players.Select(player => player.Name!));
            Assert.Equal(CameraManager.Mode.Shared, Context.Settings.CameraMode);
            // No skin was unlocked in this folder, but the one that player 1 now wears must count
            // as owned.
            Assert.True(Context.Instance.SkinManager.HasSkin(Context.Settings.Skins[PlayerSlot.P1]));
            // Even an explicit save while the switches are in force must not write their values.
            // The comparison after the run would show it.
            Context.Instance.SettingsDataManager.Save();
        }

        Assert.Equal(stored, temp.Files("Settings"));
    }

    /// <summary>
    /// The second argument of IOException becomes its HResult. Code 28 is recognised and gets a
    /// text of its own, while code 30 falls back to the message of the exception in capitals.
    /// </summary>
    [Theory]
    [InlineData(28, "THE DISK IS FULL. MAKE SOME ROOM ON IT AND TRY AGAIN.")] // error codes of Linux
    [InlineData(30, "BROKEN ON PURPOSE")] // a read-only disk
    public void A_start_that_fails_because_of_the_disk_can_be_tried_again_without_deleting_data(int code, string reason)
    {
        using var run = new GameRun(temp.Path);
        // Two failures are used up by the first start and by the retry with Enter, so the click on
        // "TRY AGAIN" is the one that succeeds.
        var user = FailAtSkins(run, new IOException("Broken on purpose", code), times: 2);
        user.Find($"GAME SETUP FAILED WHILE: LOADING SKINS\n\n{reason}");
        // Deleting data wouldn't help against a disk error, so the dialog doesn't offer it here.
        // For other errors it does, as a later test shows.
        Assert.False(user.Sees("CLEAR ALL DATA"));
        // A failed start sets the exit code to 1 right away. A successful retry must set it back
        // to 0.
        Assert.Equal(1, Application.ExitCode);

        user.Press(KeyCode.Enter); // also tries again, and fails for the second time
        user.Click("TRY AGAIN");
        Assert.True(run.Host.StepUntil(() => SceneManager.Active.Name == "Level", 5));
        Assert.Equal(0, Application.ExitCode);
        Assert.Equal("Colors/Blue A", Playing);
    }

    /// <summary>
    /// Each file is paired with the step that reads it, so the message has to name the right step.
    /// </summary>
    [Theory]
    [InlineData("prefs.json", "MIGRATING DATA")]
    [InlineData("Saves/save.json.enc", "LOADING GAME PROGRESS")]
    [InlineData("Settings/App.json", "LOADING GAME SETTINGS")]
    [InlineData("Settings/skins.json.enc", "LOADING SKINS")]
    public void A_file_that_another_program_holds_stops_the_start_and_stays_as_it_is(string file, string step)
    {
        LoggedErrors.Expect(Path.GetFileName(file));
        LoggedErrors.Expect("Game setup failed");
        // The files must exist before one can be held, so a complete run creates them, and their
        // state is noted before the failing start.
        using (var usual = new GameRun(temp.Path)) usual.RunTo("Level");
        var stored = temp.Files();
        using var run = new GameRun(temp.Path);
        // FileShare.None makes other attempts to open the file fail until the stream is disposed.
        // After this block the retry can read it again.
        using (new FileStream(temp[file], FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            Assert.False(run.RunTo("Menu"));
            Assert.Contains(new User(run.Host).Texts, text => text.StartsWith($"GAME SETUP FAILED WHILE: {step}\n"));
        }

        new User(run.Host).Click("TRY AGAIN");
        Assert.True(run.Host.StepUntil(() => SceneManager.Active.Name == "Menu", 5));
        // Neither the failed start nor the retry may replace the file that couldn't be read, for
        // example with defaults.
        Assert.Equal(stored, temp.Files());
    }

    [Fact]
    public void The_player_learns_which_file_the_game_may_not_open()
    {
        LoggedErrors.Expect("skins.json.enc");
        LoggedErrors.Expect("Game setup failed");
        // A folder with the name of the file can't be opened as a file, which forces the error
        // without any special rights.
        Directory.CreateDirectory(temp["Settings/skins.json.enc"]);
        using var run = new GameRun(temp.Path);
        Assert.False(run.RunTo("Level"));
        Assert.Contains(new User(run.Host).Texts, text => text.Contains("SKINS.JSON.ENC"));
    }

    [Fact]
    public void Clearing_all_data_after_a_failed_start_deletes_only_files_of_the_game()
    {
        using var run = new GameRun(temp.Path);
        // This isn't an error of the disk, so the dialog adds the advice about deleting data and
        // the button for it.
        var user = FailAtSkins(run, new InvalidOperationException("Broken on purpose"), times: 1);
        user.Find("GAME SETUP FAILED WHILE: LOADING SKINS\n\nBROKEN ON PURPOSE\n\n"
            + "IF IT FAILS AGAIN AND AGAIN, YOU MIGHT NEED TO DELETE ALL LOCAL APP DATA. THIS DELETES THE LEVELS YOU BUILT, TOO.");
        // Two of these names come close to those of the game: "prefs.json.txt" must stay, while
        // "prefs.json.unreadable2" below must go. The names are in ordinal order, capitals first,
        // because the files that are left are sorted that way before the comparison.
        string[] foreign = ["Photos/holiday.png", "prefs.json.txt", "thesis.txt"];
        foreach (var file in foreign.Concat(["Replays/a/latest.rpl", "prefs.json.unreadable2"]))
            SafeFile.Write(Path.Combine(temp.Path, file), "");

        user.Click("CLEAR ALL DATA");
        user.Find("ARE YOU SURE YOU WANT TO CLEAR ALL USER DATA.\nYOUR OWN AND DOWNLOADED LEVELS ARE DELETED TOO.");
        user.Press(KeyCode.Enter); // "No" has the focus.
        Assert.False(Application.IsQuitting);
        Assert.True(Directory.Exists(Context.SettingsFolder));

        user.Click("CLEAR ALL DATA");
        // The check mark is the button that confirms. After deleting, the game quits, and the exit
        // code is still the 1 of the failed start.
        user.Click(GoogleIcons.check);
        var left = Directory.GetFiles(temp.Path, "*", SearchOption.AllDirectories);
        Assert.Equal(foreign, left.Select(file => Path.GetRelativePath(temp.Path, file).Replace('\\', '/')).Order(StringComparer.Ordinal));
        Assert.True(Application.IsQuitting);
        Assert.Equal(1, Application.ExitCode);
    }

    [Fact]
    public void A_scene_can_be_opened_without_the_start_scene()
    {
        // When the scene finds that the game isn't set up, it does that first, and is then built again.
        using var run = new GameRun(temp.Path);
        var built = 0;
        // The first build finds no finished setup and leads to the start scene. "Alone" is then
        // loaded a second time, which raises the count to 2.
        SceneManager.Register("Alone", () =>
        {
            built++;
            new SceneObject("Own Context").AddComponent<Context>();
            new SceneObject("Load").AddComponent<LoadDependencies>();
        });
        SceneManager.Load("Alone");
        Assert.True(run.Host.StepUntil(() => built == 2, 20));
        // One more step shows that the scene isn't built a third time.
        run.Host.Step(1);
        Assert.Equal((2, "Alone"), (built, SceneManager.Active.Name));
        Assert.NotNull(Context.Instance.LevelManager.GetCampaign("Colors"));
    }

    /// <summary>
    /// Makes the start fail the given number of times at "Loading Skins" and returns a user for the
    /// error dialog. It calls RunTo itself, so the run must not have been started before. Both log
    /// entries are announced first, since the failing start writes them.
    /// </summary>
    private static User FailAtSkins(GameRun run, Exception error, int times)
    {
        LoggedErrors.Expect("Broken on purpose");
        LoggedErrors.Expect("Game setup failed while: Loading Skins");
        // Registers a scene under the name of the real start scene. It builds the real one and
        // then listens to its progress, so the steps before the error run as usual.
        SceneManager.Register(DependenciesScene.Name, () =>
        {
            DependenciesScene.Build();
            SceneManager.Find<Context>()!.OnProgress += text =>
            {
                // The counter is captured, so it goes on over retries, and it only falls when the
                // text matches. With times = 2, the values 2 and 1 throw and 0 lets the step pass.
                if (text == "Loading Skins" && times-- > 0) throw error;
            };
        });
        Assert.False(run.RunTo("Level"));
        return new User(run.Host);
    }
}
