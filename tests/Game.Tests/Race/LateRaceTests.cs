/*
 * Runs whole levels and checks that cloth, starts, finishes, machines, lamps and the storm get
 * along with marbles that appear late, join or leave. A test first writes its level into the
 * temporary folder and then creates the run, which loads those files. The tests that compare
 * delays do both through Begin, which brings the delay about and returns at the start of the race.
 * xUnit makes a new instance for each case, so no two cases share a folder.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Xunit;
using LightType = Rollendra.Engine.Graphics.LightType;

namespace Rollendra.Game.Tests.Race;

/// <summary>
/// Whatever needs the marbles must wait for them. They are only made after the blocks, when the music is loaded and the players have
/// answered which controls they use.
/// </summary>
public sealed class LateRaceTests : IDisposable
{
    private const string Stormy = "jackolantern";
    /// <summary>
    /// A piece of a thing's attributes in JSON, which makes it inactive until something activates
    /// it.
    /// </summary>
    private const string Hidden = "\"enableontrigger_0_enabledonstart\":\"False\"";

    /// <summary>
    /// Each value is a path through Begin. None is the plain start with which the others are
    /// compared.
    /// </summary>
    public enum Delay { None, Music, Question, InstantStart }

    private readonly TemporaryFolder temp = new();

    public void Dispose() => temp.Dispose();

    [Theory]
    [InlineData("Race")]
    [InlineData("Arena")]
    public void Marbles_push_cloth_in_a_level_with_music_of_its_own(string type)
    {
        // Things are found by their kind and their place in this list, counted from 1. The cloth
        // comes third and is "Cloth 3"; without a finish it would be "Cloth 2".
        temp.WithYard(Yard.Start, Yard.Finish, new Yard.Thing("Cloth", "0,2,6", "1,1,1", "\"cloth_0_collisions\":\"True\""));
        AddMusic(type);
        using var run = new LevelRun(temp.Path, Yard.Level);
        Assert.Contains(run.Ball.GetComponent<SphereCollider>()!, run.Find("Cloth 3").GetComponentInChildren<ClothSheet>()!.Spheres);
    }

    /// <summary>
    /// Call this after the yard is written and before the level is loaded. It can run once per
    /// folder, because File.Copy throws if the song is already there.
    /// </summary>
    private void AddMusic(string type)
    {
        temp.WithFiles($$"""Campaigns/Mine/Yard/level.json={"Version":"1.5.0","LevelType":"{{type}}","ThemePath":"song.ogg"}""");
        File.Copy(Path.Combine(Application.AssetsFolder, "Campaigns", "Colors", "theme-blue.ogg"), temp["Campaigns/Mine/Yard/song.ogg"]);
    }

    /// <summary>
    /// Music and instant start are files and must exist before the level loads. The question needs
    /// settings that exist only in a running game, so the level is loaded normally first, and then
    /// once more with the question switched on. The caller owns the run and must dispose of it.
    /// </summary>
    private LevelRun Begin(Delay delay)
    {
        if (delay == Delay.Music) AddMusic("Race");
        if (delay == Delay.InstantStart) temp.WithFiles("Settings/App.json={'InstantStart':true}");
        var run = LevelRun.LoadUntilCountdown(temp.Path, Yard.Level);
        if (delay == Delay.Question)
        {
            Context.Settings.ShowInputHelp = true;
            StartOptions.Current = new(); // The game doesn't ask if it was started for a certain level.
            LevelLoader.Instance.ReloadScene();
            run.Host.Step(5);
            new User(run.Host).Click("DONE ");
        }

        run.AwaitStart();
        return run;
    }

    [Theory]
    [InlineData(Delay.None)]
    [InlineData(Delay.Music)]
    [InlineData(Delay.Question)]
    [InlineData(Delay.InstantStart)]
    public void A_start_and_a_finish_work_even_if_they_are_hidden_at_first(Delay delay)
    {
        temp.WithYard(Yard.Start with { Position = "0,0,2", Attribute = Hidden }, Yard.Finish with { Attribute = Hidden });
        using var run = Begin(delay);
        // The start lies at z = 2, so a marble there shows that the inactive start was used.
        Assert.Equal(2, run.Ball.Transform.Position.z, 0.01f);

        // An ordinary search would miss the finish as long as it is inactive.
        SceneManager.FindAllByTag(Tags.EndCheckpoint, includeInactive: true).Single().Active = true;
        Assert.NotNull(run.RaceToFinish(10, [new Vector2(0, 12)]));
    }

    [Theory]
    [InlineData(Delay.None)]
    [InlineData(Delay.Music)]
    [InlineData(Delay.Question)]
    [InlineData(Delay.InstantStart)]
    public void Machines_have_run_for_the_same_time_whatever_delayed_the_marbles(Delay delay)
    {
        temp.WithYard(Yard.Start, Yard.Finish, Yard.Ferry);
        using var run = Begin(delay);
        // The ferry's x is the time in seconds that it has run. If it ran while the game waits for
        // the music or an answer, x would exceed the lead time.
        Assert.Equal(RaceManager.LeadTime, run.Find("Block 3").Position.x, 0.001f);
    }

    [Fact]
    public void A_finish_that_is_made_during_the_race_works()
    {
        using var run = new LevelRun(temp.WithYard(Yard.Start, Yard.Finish).Path, Yard.Level);
        Copies.Make(run.Find("Finish 2").SceneObject).Transform.Position = new Vector3(0, 0, 6);
        Assert.InRange(run.RaceToFinish(10, [new Vector2(0, 12)])!.Value, 0, 1.5f);
    }

    [Fact]
    public void The_level_gets_its_gloss_back_when_the_storm_is_over()
    {
        using var run = new LevelRun(temp.Path, "Colors/Blue A", "--skin", Stormy);
        // This material is kept and looked at again after the restart, so the storm has to give
        // back the gloss to the same object.
        var floor = GameManager.Instance!.LevelRoot!.GetComponent<BlockContext>()!.ResourceManager!.MaterialProvider.GetMaterial("Floor")!;
        Assert.Equal(0, floor.GetFloat("_Glossiness"));

        Context.Instance.SkinManager.SetAndSaveSkin(run.Ball, "default");
        run.Restart();
        Assert.Null(SceneManager.Find<StormNight>());
        Assert.NotEqual(0, floor.GetFloat("_Glossiness"));
    }

    [Fact]
    public void The_storm_is_black_in_views_that_come_later()
    {
        using var run = new LevelRun(temp.WithYard(Yard.Start, Yard.Finish).Path, Yard.Level, "--skin", Stormy);
        Assert.Equal(Color.Black, run.Race.AddPlayer(Player.Defaults[1]).Camera!.BackgroundColor);
    }

    [Theory]
    [InlineData("Race")]
    [InlineData("Arena")]
    public void In_the_storm_each_marble_has_its_lamp(string type)
    {
        using var run = new LevelRun(temp.WithYardOf(type, Yard.Start).Path, Yard.Level, "--skin", Stormy, "--players", "2");
        Assert.Equal(2, Lamps.Count());
    }

    /// <summary>
    /// Searches the scene again whenever it is enumerated, so the same expression shows who joined
    /// or left. Directional lights don't belong to a marble and are left out.
    /// </summary>
    private static IEnumerable<Light> Lamps => SceneManager.FindAll<Light>().Where(light => light.Type != LightType.Directional);

    /// <summary>As in the level behind the menu, where players can join and leave at any time.</summary>
    [Theory]
    [InlineData("")]
    [InlineData(Stormy)]
    public void A_player_who_joins_has_a_lamp_and_pushes_cloth_until_he_leaves(string skin)
    {
        // Each marble has a lamp if the first player wears the stormy skin, or if the level asks for lamps.
        temp.WithYardOf("Sandbox", Yard.Start, new Yard.Thing("Cloth", "0,2,6", "1,1,1", "\"cloth_0_collisions\":\"True\""));
        const string lampLevel = """{"Version":"1.5.0","LevelType":"Sandbox","Effects":{"playerlight_0_range":"13"}}""";
        if (skin == "") temp.WithFiles($"Campaigns/Mine/Yard/level.json={lampLevel}");
        using var run = new LevelRun(temp.Path, Yard.Level, skin == "" ? [] : ["--skin", skin]);
        var first = run.Ball;
        run.Race.AddMenuPlayer(Player.Defaults[2]);
        Assert.Equal(2, Lamps.Count());

        run.Race.RemovePlayer(first); // From now on, "run.Ball" is the other one.
        // Moving the remaining marble aside shows that the remaining lamp is its own: the lamp's x
        // must follow to about 3.
        run.Ball.GetComponent<Rigidbody>()!.Position = new Vector3(3, 1, 3);
        run.Host.Step(0.1f);
        Assert.Equal(run.Ball.Transform.Position.x, Assert.Single(Lamps).Transform.Position.x, 0.1f);
        // Compares the whole list, so a collider left over from the removed marble would fail
        // here.
        Assert.Equal([run.Ball.GetComponent<SphereCollider>()!], run.Find("Cloth 2").GetComponentInChildren<ClothSheet>()!.Spheres);
    }
}
