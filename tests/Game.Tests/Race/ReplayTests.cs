/*
 * Records races in a small level and plays them back, either as a ghost beside the player or in
 * the viewer, where speed, direction and cameras can be changed. Tests of a ghost roll a ball home
 * first and then load the level again through Request. Tests of the viewer mostly store a computed
 * replay with Store and open it with LevelRun.Watch. Playback and Viewer reach into the running
 * level, so they need one that is loaded. After each test, Dispose also demands that no error was
 * recorded.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Objects;
using Rollendra.Game.Tests.Play;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Race;

public sealed class ReplayTests : IDisposable
{
    private readonly TemporaryFolder temp = new TemporaryFolder().WithYard(Yard.Start, Yard.Finish);
    private readonly LogRecorder heard = new();

    private static ReplaySystem Playback => GameManager.Instance!.GameplayManager!.GetComponent<RecordReplaySystem>()!.Replay;

    /// <summary>
    /// The cast succeeds only in a run that watches a replay; in a normal race another manager is
    /// in charge.
    /// </summary>
    private static RaceReplayManager Viewer => (RaceReplayManager)GameManager.Instance!.GameplayManager!;

    /// <summary>
    /// Null if there is no ghost, while two at once would throw.
    /// </summary>
    private static GameEntity? Ghost => SceneManager.FindAll<GameEntity>().SingleOrDefault(ball => ball.Name.StartsWith("Replay Ball "));

    /// <summary>
    /// The errors are checked last, so that a failure here doesn't keep the recorder and the folder
    /// from being disposed of.
    /// </summary>
    public void Dispose()
    {
        heard.Dispose();
        temp.Dispose();
        Assert.Empty(heard.Errors);
    }

    /// <summary>
    /// Replays lie in a folder named after campaign and level. An empty name gives the folder
    /// itself.
    /// </summary>
    private string Stored(string name) => temp["Replays/Mine_Yard/" + name];

    private string Store(string name, ReplayFile replay)
    {
        SafeFile.Write(Stored(name), ReplaySeriliazer.Write(replay));
        return Stored(name);
    }

    /// <summary>
    /// Loads the level again with these replay settings. The step lets the change of scene get
    /// under way, since otherwise the old level might be taken for the new one. The race has not
    /// begun yet on return, so callers go on with AwaitStart.
    /// </summary>
    private static void Request(LevelRun run, ReplaySettingsType type, string file)
    {
        LevelLoader.Load(replaySettings: new ReplaySettings(type, file));
        run.Host.Step(1);
        run.AwaitLevel();
    }

    private static void RollHome(LevelRun run, float late = 0)
    {
        // Waiting before rolling makes the race slower and its recording longer.
        if (late > 0) run.Host.Step(late);
        Assert.NotNull(run.RaceToFinish(10, [new Vector2(0, 12)]));
    }

    [Fact]
    public void Every_race_is_saved_as_the_latest_and_a_faster_one_also_as_the_best()
    {
        using var run = new LevelRun(temp.Path, Yard.Level);
        // The delays are 1, 2 and 0 seconds, so that the second race is slower than the best one
        // and the third is faster.
        RollHome(run, late: 1);
        var first = File.ReadAllBytes(Stored("personal_best.rpl"));
        var latest = ReplayFiles.Load(Stored("latest.rpl"));
        Assert.Equal(("Mine", "Yard", "p1"), (latest.Campaign, latest.Level, latest.EntityIds.Single()));
        Assert.Equal(run.Race.FinishedBalls[run.Ball], latest.Snapshots[^1].Time, 0.03f);

        // The longer the race, the longer the file.
        run.Restart();
        RollHome(run, late: 2);
        // The slower race must leave the best replay untouched, byte for byte.
        Assert.Equal(first, File.ReadAllBytes(Stored("personal_best.rpl")));
        Assert.True(new FileInfo(Stored("latest.rpl")).Length > first.Length);

        run.Restart();
        RollHome(run);
        Assert.True(new FileInfo(Stored("personal_best.rpl")).Length < first.Length);
    }

    [Fact]
    public void A_ghost_repeats_the_race_waits_during_a_pause_and_stays_at_the_finish()
    {
        using var run = LevelRun.LoadUntilCountdown(temp.Path, Yard.Level);
        // Set before the start, so that the race and its replay run with the same frames and can
        // be compared one by one.
        run.Host.FrameLength = 1 / 60f;
        run.AwaitStart();
        // Otherwise the controller would overwrite the direction that is set next.
        run.Ball.GetComponent<HumanController>()!.Enabled = false;
        run.Ball.GetComponent<Ball>()!.Direction = Vector3.Forward;
        var seen = new List<(Vector3 Place, Quaternion Turn)>();
        while (run.Race.FinishedBalls.Count == 0)
        {
            run.Host.Step();
            seen.Add((run.Ball.Transform.Position, run.Ball.Transform.Rotation));
        }

        Request(run, ReplaySettingsType.Ghost, "latest.rpl");
        Assert.Null(Ghost); // It only appears when the race begins.
        run.AwaitStart();
        Assert.Equal("ghost", Ghost!.Skin!.Name);
        // Without a collider, the ghost can't push the player's ball.
        Assert.Null(Ghost.GetComponent<Collider>());

        // The last two frames may lie after the last recorded sample.
        foreach (var (position, rotation) in seen.SkipLast(2))
        {
            // One step for each recorded frame keeps the ghost level with the list.
            run.Host.Step();
            Assert.InRange(Vector3.Distance(position, Ghost.Skin.Transform.Position), 0, 0.01f);
            Assert.InRange(Quaternion.Angle(rotation, Ghost.Transform.Rotation), 0, 2);

            // Each frame is followed by one at a time scale of 0. If the ghost moved on in it, it
            // would be ahead by another frame in every round, and the distance would soon exceed
            // 0.01.
            Clock.Scale = 0;
            run.Host.Step();
            Clock.Scale = 1;
        }

        run.Host.Step(3);
        Assert.Equal(ReplayFiles.Load(Stored("latest.rpl")).Snapshots[^1].States[0].position, Ghost.Transform.Position, (a, b) => a == b);

        // The next level has no ghost.
        Keyboard.Press(KeyCode.PageDown);
        run.Host.Step(1);
        run.AwaitLevel();
        Assert.Equal(("Garden", new ReplaySettings()), (run.Race.Settings.Level.Name, run.Race.Settings.ReplaySettings));
    }

    [Theory]
    [InlineData("none.rpl")]
    [InlineData("junk.rpl")]
    public void A_race_goes_on_without_a_ghost_that_cannot_be_read(string file)
    {
        // Written in both cases, but "none.rpl" stays missing. As Dispose looks for errors, an
        // unreadable ghost must not be logged as one.
        temp.WithFiles("Replays/Mine_Yard/junk.rpl=junk");
        using var run = LevelRun.LoadUntilCountdown(temp.Path, Yard.Level);
        Request(run, ReplaySettingsType.Ghost, file);
        run.AwaitStart();
        Assert.Null(Ghost);
        RollHome(run);
    }

    [Fact]
    public void The_viewer_plays_at_every_speed_in_both_directions_and_stops_at_the_ends()
    {
        // There are only four players, so the first ball is left out, and the other one rolls in the second lane, for 10 seconds.
        using var run = LevelRun.Watch(temp.Path, Store("a.rpl", ReplayFileTests.Rolling(21, "p5", "p1")));
        var ball = Viewer.Players.Single();
        // The game's clock begins with the lead time, and the replay's clock when the race does.
        Assert.Equal(RaceManager.LeadTime, GameManager.Instance!.Time - Playback.Time, 0.05f);
        (float Speed, float Seconds, float Time)[] steps =
            [(-1, 1, 0), (2, 1, 2), (0, 1, 2), (-0.0625f, 2, 1.875f), (16, 1, 10), (0, 1, 10), (-16, 1, 0), (0.25f, 1, 0.25f)];
        // The times follow from speed times seconds, limited to the 10 seconds of the replay.
        // Backwards from 0 stays at 0, then 2 × 1 gives 2, and -0.0625 × 2 leads to 1.875. Another
        // second at 16 would reach 17.875 but stops at 10.
        foreach (var (speed, seconds, time) in steps)
        {
            Viewer.SetSpeed(speed);
            run.Host.Step(seconds);
            Assert.Equal(time, Playback.Time, 0.001f);
            var expectedPosition = new Vector3(time * 2, 1, 1); // at two units a second
            Assert.InRange(Vector3.Distance(expectedPosition, ball.Transform.Position), 0, 0.002f);
        }

        // The ball is rotated halfway between 350 and 10 degrees, which is 0.
        Assert.InRange(Quaternion.Angle(Quaternion.Identity, ball.Transform.Rotation), 0, 0.2f);

        // Watching a race neither wins the level nor records another replay.
        Assert.False(Context.Instance.GameProgressManager.Current!.GetLevelResult("Yard")!.Finished);
        // The one file is the replay that is being watched.
        Assert.Single(Directory.GetFiles(Stored("")));
    }

    [Fact]
    public void Replays_of_a_renamed_level_open_in_it_and_merge_with_later_ones()
    {
        // All lie in the Yard's folder, but the first two contain other names, as if it had been called so before.
        var names = new[] { "Garden", "Park", "Yard" };
        var paths = Array.ConvertAll(names, name =>
        {
            var replay = ReplayFileTests.Rolling(21, "p1");
            replay.Level = name;
            return Store(name + ".rpl", replay);
        });
        using var run = LevelRun.Watch(temp.Path, paths[0]);
        // The file names "Garden", which is a level of its own in this campaign, but the folder it
        // lies in decides.
        Assert.Equal("Yard", LevelSession.Settings.Level!.Name);
        ReplayFiles.Merge(paths[..2]); // would throw if they counted as replays of two levels
        ReplayFiles.Merge(paths);
        // There are three balls and not five, because the second merge replaces the result of the
        // first.
        Assert.Equal(3, ReplayFiles.Load(Stored(ReplayFiles.Merged)).EntityIds.Length);
    }

    [Fact]
    public void Machines_run_at_the_speed_of_the_replay_but_normally_in_the_next_level()
    {
        temp.WithYard(Yard.Start, Yard.Finish, Yard.Ferry);
        // 61 samples last 30 seconds. The loop plays about 16.25 of them, so the end doesn't
        // interfere.
        using var run = LevelRun.Watch(temp.Path, Store("a.rpl", ReplayFileTests.Rolling(61, "p1")));
        var user = new User(run.Host);
        var ferry = SceneManager.Find<Move>()!.Transform; // x is the time that it has run
        Assert.Equal(RaceManager.LeadTime + Playback.Time, ferry.Position.x, 0.001f);
        foreach (var speed in new[] { 16, 0.25f, 0 })
        {
            Viewer.SetSpeed(speed);
            run.Host.Step(1);

            // A pause doesn't change the speed.
            user.Press(KeyCode.Escape);
            user.Click("RESUME");
            // The clicks take some time themselves, hence the wider tolerance.
            Assert.Equal(RaceManager.LeadTime + Playback.Time, ferry.Position.x, 0.1f);
        }

        // The loop ended at a speed of 0, which must not survive the change of level.
        Request(run, ReplaySettingsType.None, "");
        run.AwaitStart();
        RollHome(run); // would fail at a speed of 0
    }

    [Fact]
    public void The_viewers_buttons_change_the_speed_and_direction_and_pause()
    {
        using var run = LevelRun.Watch(temp.Path, Store("a.rpl", ReplayFileTests.Rolling(3, "p1")));
        var user = new User(run.Host);
        (string Button, int Times, string Shown, float Speed)[] steps =
        [
            (GoogleIcons.fast_forward, 7, "16x", 16),
            (GoogleIcons.fast_rewind, 3, "2x", 2),
            (GoogleIcons.swap_horiz, 1, "-2x", -2),
            (GoogleIcons.pause, 1, "-2x", 0),
            (GoogleIcons.fast_rewind, 9, "-0.0625x", 0),
            (GoogleIcons.play_arrow, 1, "-0.0625x", -0.0625f),
        ];
        user.Find("1.00"); // seconds, at the end of the replay
        // The speed doubles or halves between 0.0625 and 16. Surplus clicks have no effect: after
        // seven clicks forward, three back give 8, 4 and 2. During a pause the chosen speed is
        // still shown and can be changed, while the real one is 0.
        foreach (var (button, times, text, speed) in steps)
        {
            for (var i = 0; i < times; i++) user.Click(button);
            user.Find(text);
            Assert.Equal(speed, Playback.TimeScale);
        }

        Assert.False(user.Sees("SHARED VIEW")); // There is only one player.
    }

    [Fact]
    public void Players_are_followed_alone_side_by_side_or_in_one_view()
    {
        using var run = LevelRun.Watch(temp.Path, Store("a.rpl", ReplayFileTests.Rolling(3, "p1", "p2[Bob]")));
        var user = new User(run.Host);
        var (first, bob) = (Viewer.Players[0], Viewer.Players[1]);
        var rows = SceneManager.Find<ListView>()!.Rows;
        Assert.Equal([bob.Owner, first.Owner], rows.Select(row => row.Value)); // the last player comes first
        Assert.Equal([first.Camera!], Views());
        var fog = Atmosphere.FogStart; // Only the shared view may change it.

        user.Click(rows[0]);
        Assert.Equal([bob.Camera!], Views());
        // From here on, a click on a row adds that player instead of replacing the one in view.
        user.Click("SEVERAL");
        user.Click(rows[1]);

        // Switches the shared view on and off twice.
        for (var i = 0; i < 2; i++)
        {
            // In the second round this also shows that leaving the shared view has brought back
            // both cameras and the fog.
            Assert.Equal([first.Camera!, bob.Camera!], Views());
            Assert.Equal(fog, Atmosphere.FogStart);
            user.Click("SHARED VIEW");
            Assert.Equal(new Rect(0, 0, 1, 1), Assert.Single(Views()).Viewport);
            Assert.Equal(2, user.Texts.Count(text => text == "BOB")); // in the list and over the ball
            user.Click("SHARED VIEW");
        }

        user.Click("SEVERAL");
        Assert.Equal([first.Camera!], Views());

        // A camera whose culling mask is 0 draws nothing, so it doesn't count as a view even while
        // it runs.
        static Camera[] Views() => [.. SceneManager.FindAll<Camera>().Where(camera => camera.Running && camera.CullingMask != 0)];
    }

    [Fact]
    public void Replays_are_saved_under_a_free_name_and_bad_names_and_files_are_refused()
    {
        using var run = new LevelRun(temp.Path, Yard.Level);
        RollHome(run);
        var user = new User(run.Host);
        // Null accepts the suggested name. The second time "replay" is taken, so the file becomes
        // "replay (1)".
        foreach (var name in new[] { null, null, "../x" })
        {
            user.Click(GoogleIcons.menu);
            user.Click("SAVE REPLAY");
            var box = user.FindBeside<InputBox>("SAVE REPLAY");
            if (name != null) user.Fill(box, name);
            user.Click(GoogleIcons.check);
        }

        user.Find("[../X] CAN'T BE THE NAME OF A FILE OR FOLDER.");
        // Searches the whole Replays folder, because "../x" would have landed one level above the
        // others.
        var files = Directory.GetFiles(temp["Replays"], "*", SearchOption.AllDirectories).Select(Path.GetFileName);
        // In ordinal order a space comes before a dot, so "replay (1).rpl" precedes "replay.rpl".
        Assert.Equal(["latest.rpl", "personal_best.rpl", "replay (1).rpl", "replay.rpl"], files.Order(StringComparer.Ordinal));

        user.Click(GoogleIcons.check);
        temp.WithFiles("junk.rpl=junk");
        // Nobody awaits the merge, so the player must learn of the failure from a message on the
        // screen.
        ReplayOptions.Merge([Stored("replay.rpl"), temp["junk.rpl"]]).Forget();
        user.Find("YOUR FILE NEEDS TO BE MIGRATED TO NEWER VERSION OR IS CORRUPTED.");
    }

    [Fact]
    public void A_ball_that_came_back_jumps_there_instead_of_flying()
    {
        var replay = ReplayFileTests.Rolling(3, "p1");
        var states = replay.Snapshots[2].States;
        // Between 0.5 and 1 second the ball gets from a height of 1 to 40, too far for rolling.
        states[0] = new State(new Vector3(1, 40, 0), default);
        using var run = LevelRun.Watch(temp.Path, Store("a.rpl", replay));
        while (Playback.Time < 1)
        {
            run.Host.Step();
            // Blending the two samples would give heights in between, such as 20.5 halfway.
            Assert.Contains(Viewer.Players[0].Transform.Position.y, new float[] { 1, 40 });
        }
    }

    [Fact]
    public void The_camera_of_a_lost_ball_stays_as_high_as_in_the_race_and_a_shared_one_finds_the_ball()
    {
        // Declared outside the block, since the race must be closed before the viewer opens.
        float lowest;
        using (var race = new LevelRun(temp.Path, Yard.Level, "--players", "2"))
        {
            race.Ball.GetComponent<Rigidbody>()!.Velocity = new Vector3(0, 10, -20); // off the floor
            lowest = LowestView(race);
            race.Race.GetComponent<RecordReplaySystem>()!.SaveReplay("a.rpl", overwrite: true).Forget();
            // Saving goes on in the background. Without waiting for it, the file might be missing
            // or incomplete when it is opened.
            Background.Finish();
        }

        using var run = LevelRun.Watch(temp.Path, Stored("a.rpl"));
        Assert.Equal(lowest, LowestView(run), 2f);

        Viewer.SetSpeed(-1);
        // Plays backwards to a moment at which the ball is lost and stops there, so that the
        // shared view is switched on without a living ball.
        Assert.True(run.Host.StepUntil(() => !run.Ball.Alive, 5));
        Viewer.SetSpeed(0);
        new User(run.Host).Click("SHARED VIEW");
        // Between 0 and 1 the ball is within the height of the picture.
        Assert.InRange(run.Ball.Camera!.WorldToViewportPoint(run.Ball.Transform.Position).y, 0, 1);

        // Gives the lowest height of the camera within four seconds. The race and the replay are
        // measured in the same way, so that the two numbers can be compared.
        static float LowestView(LevelRun run)
        {
            var lowest = float.MaxValue;
            run.Host.StepUntil(Watch, maxSeconds: 4);
            return lowest;

            bool Watch()
            {
                lowest = MathF.Min(lowest, run.Ball.Camera!.Transform.Position.y);
                return false; // Goes on until the time is up.
            }
        }
    }

    [Theory]
    [MemberData(nameof(SkinTests.All), MemberType = typeof(SkinTests))]
    public void Every_skin_works_in_replays_and_as_a_silent_preview(string path)
    {
        // A single sample keeps the ball at (0, 1, 0), however long the replay runs.
        using var run = LevelRun.Watch(temp.Path, Store("a.rpl", ReplayFileTests.Rolling(1, "p1")));
        var ball = Viewer.Players.Single();
        Context.Instance.SkinManager.SetSkinUnchecked(ball, path.Split('/')[^1]);
        ball.Revive();
        // Made after the skin is set, so that it shows the skin under test.
        var preview = Context.Instance.SkinManager.MakeLikeness(ball); // doesn't follow the ball
        run.Host.Step(0.5f);

        // The ball's own skin follows it to a height of 1, while the preview stays at the origin.
        Assert.Equal(new Vector3(0, 1, 0), ball.Skin!.Transform.Position, (a, b) => a == b);
        Assert.Equal(Vector3.Zero, preview.Transform.Position);
        Assert.DoesNotContain(preview.GetComponentsInChildren<AudioSource>(), source => source.IsPlaying);
    }
}
