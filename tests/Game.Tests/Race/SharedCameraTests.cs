/*
 * Checks the one camera that two players share, and the fog in its view. The constructor writes a
 * level with fog from 10 to 17 and an orthographic view, and only then loads it, so every test
 * begins with that level already open. The tests then move marbles or restart the level, and look
 * at what camera, badges or fog make of it.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Xunit;

namespace Rollendra.Game.Tests.Race;

public sealed class SharedCameraTests : IDisposable
{
    private readonly TemporaryFolder temp = new();
    private readonly LevelRun run;

    public SharedCameraTests()
    {
        const string effects = """{"fog_0_startdistance":"10","fog_0_enddistance":"17","camera_0_orthographic":"True"}""";
        // With two dollar signs, only double braces insert a value, and the single ones of the
        // JSON stay as they are.
        temp.WithYard(Yard.Start, Yard.Finish).WithFiles($$"""
            Campaigns/Mine/Yard/level.json={"Version":"1.5.0","LevelType":"Race","Effects":{{effects}} }
            """);
        run = new LevelRun(temp.Path, Yard.Level, "--players", "2", "--camera", "shared");
    }

    public void Dispose()
    {
        run.Dispose();
        temp.Dispose();
    }

    [Fact]
    public void The_camera_follows_the_marbles_while_it_shakes()
    {
        var camera = run.Ball.Camera!.Transform;
        var before = camera.Position;
        CameraManager.Instance!.Shake(run.Ball, power: 1, duration: 2);
        // When all marbles move by 8, so does their middle. After half a second the shake of two
        // seconds is still on, and 0.3 leaves room for it.
        foreach (var ball in run.Race.Players) ball.Transform.Position += Vector3.Right * 8;
        run.Host.Step(0.5f);
        Assert.Equal(8, camera.Position.x - before.x, 0.3f);
    }

    [Fact]
    public void An_orthographic_view_widens_only_when_the_marbles_move_apart()
    {
        var camera = run.Ball.Camera!;
        Assert.Equal(8, camera.OrthographicSize);
        run.Ball.Transform.Position += new Vector3(40, 0, 40);
        run.Host.Step(0.1f);
        Assert.All(run.Race.Players, ball => Assert.InRange(camera.WorldToViewportPoint(ball.Transform.Position).x, 0.1f, 0.9f));
    }

    [Fact]
    public void A_badge_turns_transparent_over_a_marble()
    {
        run.AwaitStart();
        run.Host.Step(1);
        var badge = SceneManager.FindAll<PolePosition>()[0];
        var opacity = badge.GetComponentInParent<CanvasGroup>()!;
        Assert.Equal(1, opacity.Alpha);

        // Puts the marble behind the badge, 20 units from the camera.
        SceneManager.Find<SeeAllCamera>()!.Enabled = false;
        var position = Neighbours.PixelAreaOf((RectTransform)badge.Transform).Center / new Vector2(Screen.Width, Screen.Height);
        run.Ball.Transform.Position = run.Ball.Camera!.ViewportPointToRay(new Vector3(position.x, position.y, 0)).GetPoint(20);
        run.Host.Step(0.1f);
        Assert.InRange(opacity.Alpha, 0, 0.8f); // still on its way down
    }

    [Fact]
    public void The_fog_is_as_long_as_the_level_says_at_every_start()
    {
        const float length = 17 - 10; // see the constructor
        // This 2 is an int and means two decimals. As a float it would be a tolerance, and let 5
        // to 9 pass for 7.
        Assert.Equal(length, Atmosphere.FogEnd - Atmosphere.FogStart, 2);
        run.Restart();
        Assert.Equal(length, Atmosphere.FogEnd - Atmosphere.FogStart, 2);
    }

    [Fact]
    public void The_storm_has_no_fog_whatever_the_level_says_and_however_its_skin_is_spelt()
    {
        var skins = Context.Instance.SkinManager;

        // Only the skin that brings the storm has a theme.
        var stormy = skins.Skins.First(skin => !string.IsNullOrEmpty(skin.ThemeId)).Name.ToUpperInvariant();
        skins.UnlockSkin(stormy);
        skins.SetAndSaveSkin(run.Ball, stormy);
        // The skin was set in a running level, so the scene is loaded again with it.
        run.Restart();
        Assert.False(Atmosphere.Fog); // The level has some; see the constructor.
    }
}
