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

/// <summary>The showcase's level of scripts, in a real race.</summary>
public sealed class ScriptedLevelTests : IDisposable
{
    private readonly TemporaryFolder temp = new TemporaryFolder().WithShowcase();
    private readonly HeardLog heard = new();
    private readonly LevelRun run;

    public ScriptedLevelTests()
    {
        run = new LevelRun(temp.Path, "Showcase/Scripts", "--players", "2");
    }

    public void Dispose()
    {
        run.Dispose();
        heard.Dispose();
        temp.Dispose();
    }

    [Fact]
    public void Blocks_turn_at_their_own_speeds_and_rest_in_the_pause()
    {
        var time = GameManager.Instance!.Time;
        Clock.Scale = 0;
        run.Host.Step(1);

        Assert.Equal(time * 45 % 360, run.Find("Slow").LocalEulerAngles.y, 0.1f);
        Assert.Equal(time * 120 % 360, run.Find("Fast").LocalEulerAngles.y, 0.1f);
        Assert.Empty(heard.Problems);
    }

    [Fact]
    public void A_volume_changes_one_block_the_sky_and_a_sound()
    {
        var source = run.Find("Gate").GetComponent<AudioSource>()!;
        Put(0, 7);
        Assert.Equal(Color.Rgb(0xE8553F), ColorOf("Painted"));
        Assert.NotEqual(ColorOf("Painted"), ColorOf("Lane"));
        Assert.StartsWith(run.Ball.Name, heard.Lines[^1]);
        Assert.True(source is { IsPlaying: true, Loop: true, Mute: false, Volume: 0.5f, Pitch: 0.5f });
        Assert.Same(SoundManager.Instance.EffectsGroup, source.Group);

        Put(0, 3);
        Assert.True(source.Mute);
        Assert.Equal(Color.Rgb(0x7A62B0), Atmosphere.FogColor);
        Assert.Equal([Atmosphere.FogColor, Atmosphere.FogColor], CameraManager.Instance!.Cameras.Select(camera => camera.BackgroundColor));
        Assert.Empty(heard.Problems);
    }

    [Fact]
    public void A_copy_is_solid_and_the_chaser_comes_to_the_nearest_marble()
    {
        Put(1, 11);
        run.Find("Chaser").Position = new Vector3(0, 5, 14);
        run.Host.Step(3);

        var ball = run.Race.Players[1].Transform.Position;
        Assert.InRange(ball.y, 0, 1);
        Assert.InRange(Vector3.Distance(ball + new Vector3(-1.6f, 2, 1.5f), run.Find("Chaser").Position), 0, 0.1f);
    }

    [Fact]
    public void Marbles_that_had_to_wait_for_a_question_are_found_too()
    {
        Rewrite("Count", "s:start m:player p:print s>p m.player>p.object");
        var answer = new TaskCompletionSource();
        var asking = $"Tests/{Guid.NewGuid()}";
        var race = GameManager.Instance!.raceManager;
        TemplateRegistry.Register(asking, () =>
        {
            var copy = TemplateRegistry.Create(race);
            copy.GetComponent<RaceManager>()!.RunBeforeSetup(answer.Task);
            return copy;
        });
        SceneManager.Register(LevelScene.Name, () =>
        {
            LevelScene.Build();
            GameManager.Instance!.raceManager = asking;
        });
        LevelLoader.Instance.ReloadScene();
        run.Host.Step(3);
        Assert.Empty(run.Race.Players);

        answer.SetResult();
        run.Host.Step();
        run.Begin();
        Assert.StartsWith(run.Ball.Name, heard.Lines[^1]);
        heard.Lines.Clear();
        Put(0, 7);

        Assert.StartsWith(run.Ball.Name, heard.Lines[^1]);
    }

    [Fact]
    public void A_failing_node_is_among_the_errors_of_the_level()
    {
        LoggedErrors.Expect("Script [Count]");
        Rewrite("Count", "s:start bad:setposition s>bad");
        run.Again();

        Assert.Contains("failed at [bad]", Assert.Single(GameManager.Instance!.Logs).Message);
    }

    [Fact]
    public void A_place_that_is_no_number_is_reported_with_its_node_and_the_path_goes_on()
    {
        LoggedErrors.Expect("Script [Count]");
        Rewrite("Count", """
            s:start o:currentgameobject d:divide v:newvector3 put:setposition p:print k:string=on
            s>put>p d.result>v.x v.result>put.position o.gameObject>put.transform k.value>p.object
            """);
        run.Again();

        Assert.Contains("[put]: [position] is infinite or not a number", Assert.Single(GameManager.Instance!.Logs).Message);
        Assert.Contains("on", heard.Lines);
    }

    [Fact]
    public void An_attribute_that_no_block_can_hold_leaves_its_script_running_and_the_editor_says_so()
    {
        const string sketch = "s:start p:print Song:@audioclip= Any:@object= Word:@string=on s>p Word.value>p.object";
        Rewrite("Count", sketch);
        run.Again();

        Assert.Contains("on", heard.Lines);
        Assert.Collection(GraphEditorUi.Validate(new ScriptGraphEditor { Graph = Sketch.Graph(sketch) }),
            fault => Assert.Contains("[Song]", fault),
            fault => Assert.Contains("[Any]", fault));
    }

    [Fact]
    public void The_copy_of_a_marble_falls_and_rolls_but_is_nobody_in_the_race()
    {
        Rewrite("Count", """
            s:start m:player c:clone put:setposition k:vector3=0,3,5
            s>c>put m.player>c.toClone c.instance>put.transform k.value>put.position
            """);
        run.Again();
        run.Host.Step(3);

        var copy = Assert.Single(SceneManager.FindAll<Rigidbody>(), body => body.Name == run.Ball.Name && body.Tag != Tags.Actor);
        Assert.InRange(copy.Transform.Position.y, 0, 1);
        var worn = run.Ball.Skin!.GetComponentInChildren<MarbleRenderer>()!.Transform;
        Assert.Equal(worn.LossyScale.x, copy.GetComponentInChildren<MarbleRenderer>()!.Transform.LossyScale.x, 0.01f);
        Assert.Equal(2, SceneManager.FindAll<GameEntity>().Count());
    }

    [Fact]
    public void The_copy_of_a_sliding_block_slides_too_and_that_of_the_level_brings_no_second_race()
    {
        var script = new ScriptRuntime([], null);
        ScriptedObjects.Copy(GameManager.Instance!.LevelRoot!, script);
        var block = run.Find("Painted");
        block.SceneObject.AddComponent<Move>().Distance = Vector3.Up;
        var copy = ScriptedObjects.Copy(block.SceneObject, script).Transform;
        var height = copy.Position.y;
        run.Host.Step(0.5f);

        Assert.Equal(height + 0.5f, copy.Position.y, 0.1f);
        Assert.Single(SceneManager.FindAll<GameplayManager>());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_copy_of_a_block_that_is_hidden_from_the_start_is_there(bool shownSince)
    {
        var block = run.Find("Painted").SceneObject;
        block.AddComponent<EnableOnTrigger>().EnabledOnStart = false;
        run.Host.Step(0.1f);
        if (shownSince) block.Active = true;

        var copy = ScriptedObjects.Copy(block, new ScriptRuntime([], null));
        run.Host.Step(0.1f);

        Assert.Equal((shownSince, true), (block.Active, copy.Active));
    }

    [Fact]
    public void The_copy_of_a_block_in_a_container_stands_where_the_block_stands()
    {
        var block = run.Find("Painted");
        var container = new SceneObject("Container", block.Parent).Transform;
        container.LocalPosition = new Vector3(1, 2, 3);
        container.LocalEulerAngles = new Vector3(0, 90, 0);
        container.LocalScale = new Vector3(2, 2, -2);
        block.SetParent(container, keepWorld: false);
        block.LocalEulerAngles = new Vector3(0, 30, 0);

        var copy = ScriptedObjects.Copy(block.SceneObject, new ScriptRuntime([], null)).Transform;

        Assert.Null(copy.Parent);
        foreach (var corner in new[] { Vector3.Zero, Vector3.Right, Vector3.One })
            Assert.Equal(0, Vector3.Distance(block.TransformPoint(corner), copy.TransformPoint(corner)), 0.001f);
    }

    [Fact]
    public void A_start_trigger_fades_the_music_of_the_level_over_to_its_own()
    {
        var level = LevelSession.Settings.Level!;
        File.Copy(Path.Combine(Application.AssetsFolder, "Campaigns", "Colors", "theme-red.ogg"), Path.Combine(level.Path!, "red.ogg"));
        level.ThemePath = "red.ogg";
        Rewrite("Count", "s:start c:changetheme l:loadaudioclip k:string=sounds/tick.ogg s>c k.value>l.path l.clip>c.theme");
        run.Again();
        run.Host.Step(2);

        var music = SoundManager.Instance.SceneObject.GetComponentsInChildren<AudioSource>().Single(source => source.Loop);
        Assert.Same(run.Find("Gate").GetComponent<AudioSource>()!.Clip, music.Clip);
        Assert.True(music.IsPlaying);
        Assert.Equal(1, SoundManager.Instance.ChangeSongVolume);
    }

    [Theory]
    [InlineData(25)]
    [InlineData(60)]
    [InlineData(144)]
    public void A_marble_rides_a_scripted_platform_at_any_frame_rate(float frames)
    {
        run.Host.StepUntil(() => GameManager.Instance!.Time >= 7.8f, 10);
        Put(0, 15.2f);
        run.Host.FrameLength = 1 / frames;

        run.Host.Step(4);

        Assert.Equal(0, run.Ball.Deahts);
        Assert.InRange(run.Ball.Transform.Position.z, 16, 20);
        Assert.InRange(run.Ball.Transform.Position.y, 0, 1);
    }

    private static void Rewrite(string script, string sketch)
    {
        var level = LevelSession.Settings.Level!;
        File.WriteAllText(Path.Combine(level.Path!, "scripts", script + ".json"), Sketch.File(sketch));
        level.ResourceManager!.ScriptProvider.Load();
    }

    private Color ColorOf(string block) => run.Find(block).GetComponent<Renderer>()!.SharedMaterial!.Color;

    private void Put(int player, float z)
    {
        run.Race.Players[player].Transform.Position = new Vector3(0, 0.55f, z);
        run.Host.Step(0.1f);
    }
}
