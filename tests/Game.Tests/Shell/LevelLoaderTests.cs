/*
 * Tests which scene and which settings the level loader ends up with. The scenes are registered
 * empty, since only their names and order matter here, while the campaign "Mine" in the temporary
 * folder provides a level for the menu. The loader is a shared instance, so each test first brings
 * it into the state it needs and then steps the host to let the loading screen and the scene
 * change happen.
 */
using Rollendra.Engine.Scene;
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Shell;

public sealed class LevelLoaderTests : IDisposable
{
    private readonly TemporaryFolder temp = new();
    private readonly GameRun run;
    private readonly string[] scenes = ["Menu", "Visual Scripting Editor"];

    public LevelLoaderTests()
    {
        temp.WithFiles("Campaigns/Mine/campaign.json={}", "Campaigns/Mine/Backdrop/level.json={\"IsMenu\":true}");
        run = new GameRun(temp.Path);
        foreach (var scene in scenes) SceneManager.Register(scene, () => { });
        run.RunTo("Level");
    }

    public void Dispose()
    {
        run.Dispose();
        // The registry is static, so the empty scenes would otherwise remain for other tests.
        foreach (var scene in scenes) SceneManager.Unregister(scene);
        temp.Dispose();
    }

    private static LevelLoader Loader => LevelLoader.Instance;

    /// <summary>The second player in one of the game's levels.</summary>
    private static GameplaySettings Settings(string level)
    {
        var campaign = Context.Instance.LevelManager.GetCampaign("Colors")!;
        var entry = Context.Instance.LevelManager.GetCampaignLevel(campaign, level)!;
        // Uses the second default player, so that a later check can tell kept settings from
        // default ones.
        return new GameplaySettings(campaign, entry.Level!, [Player.Defaults[1]]);
    }

    [Fact]
    public void Of_two_scenes_requested_in_quick_succession_only_the_last_is_loaded()
    {
        // Hides the loading screen. The next request has to show it first, which leaves time for
        // another request to replace it.
        Loader.EndLoadingTransition(true);
        run.Host.Step(1);
        var loaded = new List<string>();
        SceneManager.SceneLoaded += scene => loaded.Add(scene.Name);

        Loader.LoadLevel(Settings("Blue B"));
        // Too short for the first scene to load, so the menu is requested while the level is still
        // pending.
        run.Host.Step(0.1f);
        Loader.LoadMenu();
        Assert.Equal("LOADING MENU...", Loader.Animation.LoadingInfo.Text);
        run.Host.Step(2);
        Assert.Equal(["Menu"], loaded);

        // This level is marked as one for the menu; see the constructor.
        Assert.Equal(("Mine", "Backdrop"), (Loader.GetGameplaySettings().Campaign.Name, LevelSession.Settings.Level!.Name));

        // The loading screen is still shown, so the next scene comes at once.
        Loader.ReloadScene();
        run.Host.Step();
        Assert.Equal(["Menu", "Menu"], loaded);
    }

    [Fact]
    public void The_loading_screen_hides_when_the_script_editor_is_loaded()
    {
        Loader.LoadVisualScripting("folder", "script");
        run.Host.Step(2);
        Assert.Equal("Visual Scripting Editor", SceneManager.Active.Name);
        Assert.False(Loader.Animation.IsShown);
    }

    [Fact]
    public void A_level_starts_with_the_ghost_that_the_player_wants_if_there_is_one()
    {
        Context.Settings.PreselectGhost = true;
        // The folder is named after campaign and level. "Blue C" has none, so no ghost is chosen
        // there despite the setting.
        temp.WithFiles("Replays/Colors_Blue B/ghost.rpl=ghost");
        Loader.LoadLevelAndPreselectGhost(Settings("Blue C"));
        Assert.Equal(ReplaySettingsType.None, Loader.GetGameplaySettings().ReplaySettings.Type);

        // Names only the level; campaign and players are carried over from the settings before.
        LevelLoader.Load(level: Settings("Blue B").Level);
        var settings = Loader.GetGameplaySettings();
        Assert.Equal(new ReplaySettings(ReplaySettingsType.Ghost, "ghost.rpl"), settings.ReplaySettings);
        Assert.Equal("P2", settings.Players[0].Name); // the player is still the one from Settings()
    }
}
