using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Xunit;
using LightType = Rollendra.Engine.Graphics.LightType;

namespace Rollendra.Game.Tests.Race;

/// <summary>What waits for the marbles: they come after the blocks, when the music is read and the players have been asked.</summary>
public sealed class LateRaceTests : IDisposable
{
    private const string Stormy = "jackolantern";

    private readonly TemporaryFolder temp = new();

    public void Dispose() => temp.Dispose();

    [Theory]
    [InlineData("Race")]
    [InlineData("Arena")]
    public void Marbles_push_cloth_in_a_level_with_music_of_its_own(string type)
    {
        temp.WithYard(Yard.Start, Yard.Finish, new Yard.Thing("Cloth", "0,2,6", "1,1,1", "\"cloth_0_collisions\":\"True\""))
            .With($$"""Campaigns/Mine/Yard/level.json={"Version":"1.5.0","LevelType":"{{type}}","ThemePath":"song.ogg"}""");
        File.Copy(Path.Combine(Application.AssetsFolder, "Campaigns", "Colors", "theme-blue.ogg"), temp["Campaigns/Mine/Yard/song.ogg"]);
        using var run = new LevelRun(temp.Path, Yard.Level);
        Assert.Contains(run.Ball.GetComponent<SphereCollider>()!, run.Find("Cloth 3").GetComponentInChildren<ClothSheet>()!.Spheres);
    }

    [Fact]
    public void The_level_gets_its_gloss_back_when_the_storm_is_over()
    {
        using var run = new LevelRun(temp.Path, "Colors/Blue A", "--skin", Stormy);
        var floor = GameManager.Instance!.LevelRoot!.GetComponent<BlockContext>()!.ResourceManager!.MaterialProvider.GetMaterial("Floor")!;
        Assert.Equal(0, floor.GetFloat("_Glossiness"));

        Context.Instance.SkinManager.SetAndSaveSkin(run.Ball, "default");
        run.Again();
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
        Assert.Equal(2, SceneManager.FindAll<Light>().Count(light => light.Type != LightType.Directional));
    }
}
