/*
 * Plays scripts in a race and checks what they do to blocks, marbles, sounds and the log. xUnit
 * makes a new instance for each test case, so each has its own race with two players, started by
 * the constructor. A test then puts a marble somewhere and steps the host to let game time pass,
 * or overwrites the script "Count" and loads the scene again, because the replacement scripts act
 * when a scene starts. Results are read from the scene, the recorded log lines and the game's own
 * list of errors.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Scripting;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Xunit;

namespace Rollendra.Game.Tests.Scripting;

/// <summary>A race in the level "Showcase/Scripts". New scripts are written as in <see cref="ScriptNotation"/>.</summary>
public sealed class ScriptedLevelTests : IDisposable
{
    private const int Players = 2;

    /// <summary>
    /// Field initializers run before the constructor's body, so the folder and the recorder exist
    /// before the race starts and its first scripts print.
    /// </summary>
    private readonly TemporaryFolder temp = new TemporaryFolder().WithShowcase();
    private readonly LogRecorder heard = new();
    private readonly LevelRun run;

    public ScriptedLevelTests() => run = new LevelRun(temp.Path, "Showcase/Scripts", "--players", $"{Players}");

    public void Dispose()
    {
        // The reverse order of creation: the race ends while its folder and the recorder are still
        // there.
        run.Dispose();
        heard.Dispose();
        temp.Dispose();
    }

    [Fact]
    public void Blocks_turn_at_their_own_speeds_and_stop_in_the_pause()
    {
        // Read before the clock stops. The second that follows must add nothing, or the blocks
        // would be 45 and 120 degrees too far.
        var time = GameManager.Instance!.Time;
        Clock.Scale = 0;
        run.Host.Step(1);

        // The script's speed is 45 degrees a second. "Fast" sets it to 120.
        Assert.Equal(time * 45 % 360, run.Find("Slow").LocalEulerAngles.y, 0.1f);
        // Angles start again at 360: after 4 seconds, "Fast" has turned by 480 degrees and is at
        // 120.
        Assert.Equal(time * 120 % 360, run.Find("Fast").LocalEulerAngles.y, 0.1f);
        Assert.Empty(heard.Problems);
    }

    [Fact]
    public void Entering_and_leaving_a_trigger_changes_a_block_the_sky_and_a_sound()
    {
        var source = run.Find("Gate").GetComponent<AudioSource>()!;

        // Enters "Gate": scripts paint the block below red, print the marble's name, and play a sound at half volume and pitch.
        PlaceMarble(0, 7);
        Assert.Equal(Color.Rgb(0xE8553F), ColorOf("Painted"));
        // ColorOf reads the shared material, so paint that reached a material in use by both
        // blocks would show up on the lane too.
        Assert.NotEqual(ColorOf("Painted"), ColorOf("Lane"));
        Assert.StartsWith(run.Ball.Name, heard.Lines[^1]);
        Assert.True(source is { IsPlaying: true, Loop: true, Mute: false, Volume: 0.5f, Pitch: 0.5f });
        Assert.Same(SoundManager.Instance.EffectsGroup, source.Group);

        // Leaves it, which makes the sky purple.
        PlaceMarble(0, 3);
        // The sound is expected to be muted on leaving, which is a state apart from IsPlaying.
        Assert.True(source.Mute);
        Assert.Equal(Color.Rgb(0x7A62B0), Atmosphere.FogColor);
        var backgrounds = CameraManager.Instance!.Cameras.Select(camera => camera.BackgroundColor);
        Assert.Equal(Enumerable.Repeat(Atmosphere.FogColor, Players), backgrounds); // each player has a camera
        Assert.Empty(heard.Problems);
    }

    [Fact]
    public void A_copied_block_is_solid_and_a_script_finds_the_nearest_marble()
    {
        // Here, the lane is a copy made by a script.
        PlaceMarble(1, 11);
        // The chaser starts near the second player's marble, so a script that just took the first
        // player's would end up in the wrong place.
        run.Find("Chaser").Position = new Vector3(0, 5, 14);
        run.Host.Step(3);

        var ball = run.Race.Players[1].Transform.Position;
        // If the copied lane weren't solid, the marble would have fallen below 0 in these three
        // seconds.
        Assert.InRange(ball.y, 0, 1);

        // The chaser's script has this offset.
        var target = ball + new Vector3(-1.6f, 2, 1.5f);
        Assert.InRange(Vector3.Distance(target, run.Find("Chaser").Position), 0, 0.1f);
    }

    [Fact]
    public void Scripts_find_marbles_that_appear_late()
    {
        // No restart here: the scene is reloaded further down, once the slow race is in place.
        ReplaceScript("s:start m:player p:print s>p m.player>p.object");

        // The new race makes its marbles only after an answer.
        var answer = new TaskCompletionSource();
        var waitingRace = $"Tests/{Guid.NewGuid()}";
        var usualRace = GameManager.Instance!.raceManager;
        // Wraps the usual race: it is created as before, but its setup waits for the task. The
        // unique name leaves the usual template untouched.
        TemplateRegistry.Register(waitingRace, () =>
        {
            var race = TemplateRegistry.Create(usualRace);
            race.GetComponent<RaceManager>()!.RunBeforeSetup(answer.Task);
            return race;
        });
        // The name is swapped after Build, so that it lands on the manager of the new scene, and
        // before the race is created from it.
        SceneManager.Register(LevelScene.Name, () =>
        {
            LevelScene.Build();
            GameManager.Instance!.raceManager = waitingRace;
        });
        LevelLoader.Instance.ReloadScene();
        run.Host.Step(3);
        Assert.Empty(run.Race.Players);

        // Until now the start trigger had no marble to find. The script has to catch up once the
        // setup goes on.
        answer.SetResult();
        run.Host.Step();
        run.AwaitStart();
        Assert.StartsWith(run.Ball.Name, heard.Lines[^1]);

        // "Gate" prints the name too.
        heard.Lines.Clear();
        // The list was emptied, so the last line must come from this step. If nothing were
        // printed, [^1] would throw.
        PlaceMarble(0, 7);
        Assert.StartsWith(run.Ball.Name, heard.Lines[^1]);
    }

    [Fact]
    public void Script_errors_are_listed_with_those_of_the_level()
    {
        // Announced before the restart, since the script fails as soon as the scene starts.
        LoggedErrors.Expect("Script [Count]");
        ReplaceScript("s:start bad:setposition s>bad");
        run.Restart();

        // Assert.Single also makes sure that the failure is listed once and not again in later
        // frames.
        Assert.Contains("failed at [bad]", Assert.Single(GameManager.Instance!.Logs).Message);
    }

    [Fact]
    public void An_invalid_position_is_reported_and_the_path_goes_on()
    {
        LoggedErrors.Expect("Script [Count]");

        // Without inputs, d divides 0 by 0.
        ReplaceScript("""
            s:start o:currentgameobject d:divide v:newvector3 put:setposition p:print k:string=on
            s>put>p d.result>v.x v.result>put.position o.gameObject>put.transform k.value>p.object
            """);
        // The result of 0 / 0 is not a number. It passes through the vector's x into the position
        // of "put".
        run.Restart();

        Assert.Contains("[put]: [position] is infinite or not a number", Assert.Single(GameManager.Instance!.Logs).Message);
        // "p" comes after "put" on the run path, so its output proves that the rejected position
        // didn't end the path.
        Assert.Contains("on", heard.Lines);
    }

    [Fact]
    public void The_editor_warns_of_attributes_that_no_block_can_store()
    {
        const string sketch = "s:start p:print Song:@audioclip= Any:@object= Word:@string=on s>p Word.value>p.object";
        ReplaceScript(sketch);
        run.Restart();

        Assert.Contains("on", heard.Lines); // The script still runs.
        // Assert.Collection wants exactly these two faults in this order, so a warning about
        // "Word", whose type is string, would fail the test.
        Assert.Collection(GraphEditorUi.Validate(new ScriptGraphEditor { Graph = ScriptNotation.Parse(sketch) }),
            fault => Assert.Contains("[Song]", fault),
            fault => Assert.Contains("[Any]", fault));
    }

    [Fact]
    public void The_copy_of_a_marble_falls_onto_the_lane_but_is_not_in_the_race()
    {
        // Drops a copy of the marble on the lane.
        ReplaceScript("""
            s:start m:player c:clone put:setposition k:vector3=0,3,5
            s>c>put m.player>c.toClone c.instance>put.transform k.value>put.position
            """);
        run.Restart();
        run.Host.Step(3);

        // The copy keeps the marble's name but not the tag Actor, which tells the two apart.
        var copy = Assert.Single(SceneManager.FindAll<Rigidbody>(), body => body.Name == run.Ball.Name && body.Tag != Tags.Actor);
        Assert.InRange(copy.Transform.Position.y, 0, 1);

        // The copy looks as large as the original.
        var originalSkin = run.Ball.Skin!.GetComponentInChildren<MarbleRenderer>()!.Transform;
        var copiedSkin = copy.GetComponentInChildren<MarbleRenderer>()!.Transform;
        Assert.Equal(originalSkin.LossyScale.x, copiedSkin.LossyScale.x, 0.01f);
        // The copy must not count as a further entity, so there are still as many as players.
        Assert.Equal(Players, SceneManager.FindAll<GameEntity>().Count());
    }

    [Fact]
    public void A_copied_block_keeps_moving_and_a_copied_level_starts_no_race()
    {
        // An empty script, needed just as the owner of the copies.
        var script = new ScriptRuntime([], null);
        ScriptedObjects.Copy(GameManager.Instance!.LevelRoot!, script);
        var block = run.Find("Painted");
        block.SceneObject.AddComponent<Move>().Distance = Vector3.Up;
        // Copied after Move was added, so the copy has to take over the component along with its
        // distance. It is expected to rise by 0.5 in half a second.
        var copy = ScriptedObjects.Copy(block.SceneObject, script).Transform;
        var height = copy.Position.y;
        run.Host.Step(0.5f);

        Assert.Equal(height + 0.5f, copy.Position.y, 0.1f);
        // The level root was copied as well. Had that started a second race, there would be two
        // managers.
        Assert.Single(SceneManager.FindAll<GameplayManager>());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_copy_of_a_block_that_is_hidden_from_the_start_is_visible(bool shownSince)
    {
        // The component hides the block when it starts, hence the short step. With shownSince, the
        // block is then shown again before it is copied.
        var block = run.Find("Painted").SceneObject;
        block.AddComponent<EnableOnTrigger>().EnabledOnStart = false;
        run.Host.Step(0.1f);
        if (shownSince) block.Active = true;

        var copy = ScriptedObjects.Copy(block, new ScriptRuntime([], null));
        // Gives the copy's components time to start, as a copied EnableOnTrigger could hide the
        // copy only then. The block itself must stay as it was.
        run.Host.Step(0.1f);

        Assert.Equal((shownSince, true), (block.Active, copy.Active));
    }

    [Fact]
    public void The_copy_of_a_block_in_a_container_has_the_same_place()
    {
        var block = run.Find("Painted");
        var container = new SceneObject("Container", block.Parent).Transform;
        container.LocalPosition = new Vector3(1, 2, 3);
        container.LocalEulerAngles = new Vector3(0, 90, 0);
        container.LocalScale = new Vector3(2, 2, -2);
        // With keepWorld false, the block keeps its local values and takes on the container's
        // turn, size and mirroring.
        block.SetParent(container, keepWorld: false);
        block.LocalEulerAngles = new Vector3(0, 30, 0);

        var copy = ScriptedObjects.Copy(block.SceneObject, new ScriptRuntime([], null)).Transform;

        Assert.Null(copy.Parent);
        // Points are compared instead of angles and scales, because a mirrored block can be
        // described in several ways: a negative z scale equals a negative x scale with a half turn
        // around y. Zero checks the place, the other corners turn and size.
        foreach (var corner in new[] { Vector3.Zero, Vector3.Right, Vector3.One })
            Assert.Equal(0, Vector3.Distance(block.TransformPoint(corner), copy.TransformPoint(corner)), 0.001f);
    }

    [Fact]
    public void A_start_trigger_can_replace_the_music_of_the_level()
    {
        var level = LevelSession.Settings.Level!;
        File.Copy(Path.Combine(Application.AssetsFolder, "Campaigns", "Colors", "theme-red.ogg"), Path.Combine(level.Path!, "red.ogg"));
        level.ThemePath = "red.ogg";
        ReplaceScript("s:start c:changetheme l:loadaudioclip k:string=sounds/tick.ogg s>c k.value>l.path l.clip>c.theme");
        run.Restart();
        // Leaves time for the new music to fade in; its volume is checked at the end.
        run.Host.Step(2);

        // "Gate" plays the same file.
        var tick = run.Find("Gate").GetComponent<AudioSource>()!.Clip;
        var music = SoundManager.Instance.SceneObject.GetComponentsInChildren<AudioSource>().Single(source => source.Loop);
        // Assert.Same compares instances: the script and "Gate" have to share one loaded clip.
        Assert.Same(tick, music.Clip);
        Assert.True(music.IsPlaying);
        Assert.Equal(1, SoundManager.Instance.ChangeSongVolume); // faded in
    }

    [Theory]
    [InlineData(25)]
    [InlineData(60)]
    [InlineData(144)]
    public void A_marble_rides_a_scripted_platform_at_any_frame_rate(float framesPerSecond)
    {
        // The platform lies from 12 to 16 every 8 seconds, and from 16 to 20 in between.
        run.Host.StepUntil(() => GameManager.Instance!.Time >= 7.8f, 10);
        PlaceMarble(0, 15.2f);
        // Set after the marble is in place, so that the tested rate applies to the ride alone.
        run.Host.FrameLength = 1 / framesPerSecond;

        // Lasts from about 7.9 to 11.9 seconds, in which the platform moves on by 4. A marble
        // carried along from 15.2 ends near 19.2; one left behind would have nothing under it.
        run.Host.Step(4);

        Assert.Equal(0, run.Ball.Deahts);
        Assert.InRange(run.Ball.Transform.Position.z, 16, 20);
        Assert.InRange(run.Ball.Transform.Position.y, 0, 1);
    }

    /// <summary>
    /// Overwrites the script in the temporary level and has the provider load again. Callers then
    /// restart or reload the scene, which runs the new start trigger.
    /// </summary>
    private static void ReplaceScript(string sketch)
    {
        var level = LevelSession.Settings.Level!;
        File.WriteAllText(Path.Combine(level.Path!, "scripts", "Count.json"), ScriptNotation.ToFileContent(sketch));
        level.ResourceManager!.ScriptProvider.Load();
    }

    private Color ColorOf(string block) => run.Find(block).GetComponent<Renderer>()!.SharedMaterial!.Color;

    /// <summary>
    /// Sets the marble just above the lane, in the middle, and steps briefly so that physics
    /// notices triggers entered or left.
    /// </summary>
    private void PlaceMarble(int player, float z)
    {
        run.Race.Players[player].Transform.Position = new Vector3(0, 0.55f, z);
        run.Host.Step(0.1f);
    }
}
