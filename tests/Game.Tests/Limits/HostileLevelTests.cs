/*
 * Runs levels with excessive content through a headless game and checks that the excess is
 * reported or refused while the rest keeps working. Most tests write a level into a temporary
 * folder, load it with LevelRun, GameRun or EditorRun, step some frames and then read the logs or
 * the budget. GameManager.Instance and LevelBudget.Current are static, so they are read only after
 * a run has loaded its level. The tests of time skips need no level and drive a HeadlessHost and
 * the Clock directly.
 */
using System.Runtime.CompilerServices;
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Scripting;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Editor;
using Rollendra.Game.Tests.Play;
using Rollendra.Game.Tests.Shell;
using Xunit;

namespace Rollendra.Game.Tests.Limits;

/// <summary>Plays the hostile levels that don't take long. The command "bench hostile" plays all, and checks time and memory too.</summary>
public sealed class HostileLevelTests : IDisposable
{
    private readonly TemporaryFolder folder = new();

    public void Dispose() => folder.Dispose();

    /// <summary>
    /// The second value is the name in brackets that a "too large" report must contain, and null
    /// means that no such report may appear. HostileLevel ends a block's name with its number, and
    /// its floor, start and finish take 0 to 2. The "endless grid" adds a Block and then a Grid,
    /// which become "Block 3" and "Grid 4". Adding a block earlier in such a level changes the name
    /// expected here.
    /// </summary>
    [Theory]
    [InlineData("endless grid", "Grid 4")]
    [InlineData("grids of grids", "Grid 6")]
    [InlineData("grids of each other", null)]
    [InlineData("cut slide", null)]
    [InlineData("fine slides", "SlideBlock 20")]
    [InlineData("many pictures", "Theirs/Level/2.png")]
    [InlineData("tubes", "Tube 20")]
    [InlineData("huge texts", "Text 20")]
    [InlineData("swarm of fragments in a grid", "rotate of Block 3")]
    [InlineData("grid of movers", "Grid 4")]
    [InlineData("heap of hints", "HintZone 150")]
    [InlineData("cloths", "Cloth 20")]
    [InlineData("waves on a fine slide", "SlideBlock 3")]
    [InlineData("endless memory of touches", null)]
    [InlineData("numbers that overflow", null)]
    public void Too_large_parts_are_reported_and_the_rest_can_be_played(string name, string? leftOut)
    {
        LoggedErrors.Allow();
        HostileLevels.All[name]().WriteTo(folder.Path);
        using var errors = new RepeatedErrors();
        using var run = LevelRun.LoadUntilCountdown(folder.Path, HostileLevel.Name);
        for (var i = 0; i < 20; i++)
        {
            // This separates the frames, so that an error that returns frame after frame can be
            // told from one that is reported once.
            errors.NextFrame();
            run.Host.Step();
        }

        Assert.Empty(errors.Repeated);
        // Positions of 1e38 are near the end of the float range, so calculations with them can
        // give infinity or NaN, which must not reach the ball.
        Assert.True(run.Ball.Transform.Position.IsFinite);
        var reports = GameManager.Instance!.Logs.Select(log => log.Message!).Where(text => text.Contains("too large"));
        if (leftOut is null) Assert.Empty(reports); // Nothing is left out.
        else Assert.Contains(reports, text => text.Contains($"[{leftOut}]"));
    }

    [Theory]
    [InlineData("blocks without end", "60000 blocks")]
    [InlineData("groups in each other", "nested more than 250 deep")]
    [InlineData("copies of many bindings", "values")]
    [InlineData("copies of a long text", "letters")]
    public void A_level_with_too_much_content_can_be_neither_played_nor_edited(string name, string reason)
    {
        LoggedErrors.Expect(reason);
        HostileLevels.All[name]().WriteTo(folder.Path);
        // The inner block disposes the race before the editor starts, so that the two games never
        // run at the same time.
        using (var race = new GameRun(folder.Path, "--level", HostileLevel.Name))
        {
            Subsystems.Register();
            Assert.True(race.RunTo(LevelScene.Name));
            race.Host.Step(1);
            Assert.True(new User(race.Host).Sees("LEVEL CAN'T START"));
        }

        using var editor = new EditorRun(HostileLevel.FolderIn(folder.Path));
        editor.Builder.Reload();
        Assert.False(editor.Builder.IsLoaded);
        Assert.Contains(reason, Assert.Single(editor.Messages));
    }

    [Fact]
    public void A_levels_pictures_stay_in_memory_until_another_level_is_loaded()
    {
        LoggedErrors.Allow();
        HostileLevels.All["many pictures"]().WriteTo(folder.Path);
        using var run = LevelRun.LoadUntilCountdown(folder.Path, HostileLevel.Name);
        // Only a weak reference is kept, so that the test itself doesn't prevent the collection it
        // wants to observe.
        var picture = FirstPicture();
        var pixelsLeft = LevelBudget.Current.Left(BudgetKind.Pixels);
        run.Restart();
        GC.Collect();
        Assert.True(picture.IsAlive);
        // An equal rest means that the restart neither paid for the pictures again nor gave back
        // their share.
        Assert.Equal(pixelsLeft, LevelBudget.Current.Left(BudgetKind.Pixels));

        // The menu has a level of its own.
        LevelLoader.Instance.LoadMenu();
        run.Host.Step(3);
        run.AwaitLevel();
        GC.Collect();
        Assert.False(picture.IsAlive);

        // Otherwise a local variable of the test could keep the picture alive.
        [MethodImpl(MethodImplOptions.NoInlining)]
        static WeakReference FirstPicture() =>
            new(GameManager.Instance!.LevelData.ResourceManager!.MaterialProvider.GetMaterial("M0")!.MainTexture);
    }

    [Fact]
    public void All_particles_together_stay_within_the_budget()
    {
        LoggedErrors.Allow();
        new HostileLevel().WriteTo(folder.Path);
        using var run = LevelRun.LoadUntilCountdown(folder.Path, HostileLevel.Name);
        var systems = Enumerable.Range(0, 200).Select(_ => new SceneObject().AddComponent<ParticleSystem>()).ToList();
        // Together the systems ask for 200 times 1000 particles, twice the budget. The lower bound
        // below makes sure that the excess is cut off instead of everything being refused.
        foreach (var system in systems) system.Emit(1000);

        // The budget is 100,000 particles.
        Assert.InRange(systems.Sum(system => system.Particles.Length), 90_000, LevelBudget.Limit(BudgetKind.Particles));
    }

    [Theory]
    [InlineData("""{"Name":"a"}""")]
    [InlineData("1")]
    public void A_campaign_that_lists_too_much_is_refused_with_one_error(string entry)
    {
        LoggedErrors.Allow();
        // The list has 2000 entries. One case repeats a record with a name, the other a bare
        // number, which could cause an error for each entry if the list were read to its end.
        folder.WithFiles($$"""A/campaign.json={"Other":[{{string.Join(',', Enumerable.Repeat(entry, 2000))}}]}""");
        var logger = new Rollendra.Game.Core.ScopeLogger();
        Assert.Null(new LevelManager(logger, new JsonFileStorage(folder.Path)).GetCampaign("A"));
        Assert.Single(logger.Logs);
    }

    [Theory]
    [InlineData("copies of the marble", "SimulatedPoints")]
    [InlineData("large family shaken", "steps in one frame")]
    public void A_script_that_causes_too_much_work_is_reported(string name, string reason)
    {
        LoggedErrors.Allow();
        HostileLevels.All[name]().WriteTo(folder.Path);
        using var run = LevelRun.LoadUntilCountdown(folder.Path, HostileLevel.Name);
        run.Host.Step(0.1f);
        Assert.Contains(GameManager.Instance!.Logs, log => log.Message!.Contains(reason));
    }

    [Theory]
    [InlineData("SlideBlock", BudgetKind.Triangles)]
    [InlineData("Light", BudgetKind.Lights)]
    [InlineData("Catapult", BudgetKind.SimulatedPoints)]
    public void A_scripted_copy_uses_the_budget_like_its_original(string id, BudgetKind kind)
    {
        new HostileLevel().Add(id).WriteTo(folder.Path);
        using var run = LevelRun.LoadUntilCountdown(folder.Path, HostileLevel.Name);
        var original = run.Find(id + " 3").SceneObject; // It comes after the blocks 0 to 2.
        // The original has already been paid for at this point. If it costs n and L is left, the
        // copy lowers the rest to L - n, and destroying the original must bring it back to exactly
        // L. That fails if the copy is charged a different amount or the original doesn't return
        // its share.
        var before = LevelBudget.Current.Left(kind);
        ScriptedObjects.Copy(original, new ScriptRuntime([], null));
        run.Host.Step(0.1f);
        Assert.True(LevelBudget.Current.Left(kind) < before);
        EngineObject.DestroyNow(original);
        Assert.Equal(before, LevelBudget.Current.Left(kind));
    }

    [Fact]
    public void A_long_time_skip_is_spread_over_frames_in_which_no_other_time_passes()
    {
        // With this limit, each frame skips only one step.
        using var host = new HeadlessHost { SkipBudgetPerFrame = TimeSpan.MinValue };
        var skip = TimeSkip.Of(1);
        host.Step();
        Assert.False(skip.IsCompleted);
        Assert.True(host.StepUntil(() => skip.IsCompleted, 2));
        // If the frames that carry the skip also let their own time pass, the clock would be
        // further ahead than this.
        Assert.Equal(1 + Clock.StepLength, Clock.Time, 1e-4); // plus the first frame itself
    }

    [Fact]
    public void Loading_a_scene_ends_a_time_skip()
    {
        // Each frame skips only one step, so that the skip takes many frames.
        using var host = new HeadlessHost { SkipBudgetPerFrame = TimeSpan.MinValue };
        // The new scene holds the clock as soon as it is set up. Time that passes afterwards can
        // then come only from a skip that outlived the old scene.
        SceneManager.Register("Next", static () => Clock.IsHeld = true);
        _ = TimeSkip.Of(1);
        host.Step();
        SceneManager.Load("Next");
        host.Step();

        // Only the skip could let time pass now.
        var start = Clock.Time;
        host.Step(0.5f);
        Assert.Equal(start, Clock.Time);

        Clock.IsHeld = false;
        host.Step(0.5f);
        // Exactly the half second of the last step is added, so the old skip doesn't resume after
        // the clock is released either.
        Assert.Equal(start + 0.5, Clock.Time, 1e-4);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_normal_level_with_ten_thousand_blocks_exceeds_no_limit(bool areMoving)
    {
        HostileLevels.LargeHarmlessLevel(areMoving).WriteTo(folder.Path);
        using var run = LevelRun.LoadUntilCountdown(folder.Path, HostileLevel.Name);
        run.Host.Step();
        // This guards the limits from the other side: one that is set too low for an honest level
        // leaves a log entry and fails here.
        Assert.Empty(GameManager.Instance!.Logs);
    }
}
