using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Xunit;

namespace Rollendra.Game.Tests.Race;

/// <summary>The blocks are there before the race is: music is read first, and players may be asked something.</summary>
public sealed class LateRaceTests : IDisposable
{
    private readonly TemporaryFolder temp = new();

    public void Dispose() => temp.Dispose();

    [Fact]
    public void Marbles_push_cloth_in_a_level_with_music_of_its_own()
    {
        temp.WithYard(Yard.Start, Yard.Finish, new Yard.Thing("Cloth", "0,2,6", "1,1,1", "\"cloth_0_collisions\":\"True\""))
            .With("""Campaigns/Mine/Yard/level.json={"Version":"1.5.0","ThemePath":"song.ogg"}""");
        File.Copy(Path.Combine(Application.AssetsFolder, "Campaigns", "Colors", "theme-blue.ogg"), temp["Campaigns/Mine/Yard/song.ogg"]);
        using var run = new LevelRun(temp.Path, Yard.Level);
        Assert.Equal([run.Ball.GetComponent<SphereCollider>()!], run.Find("Cloth 3").GetComponentInChildren<ClothSheet>()!.Spheres);
    }

    [Fact]
    public void The_storm_is_black_in_views_that_come_after_the_choice_of_controls()
    {
        temp.WithYard(Yard.Start, Yard.Finish);
        using var run = new LevelRun(temp.Path, Yard.Level);
        var skins = Context.Instance.SkinManager;
        var stormy = skins.Skins.First(skin => skin.ThemeId != "").Name;
        skins.UnlockSkin(stormy);
        skins.SetAndSaveSkin(run.Ball, stormy);
        run.Again();

        var late = run.Race.AddPlayer(Player.Defaults[1]);
        Assert.Equal(Color.Black, late.Camera!.BackgroundColor);
    }
}
