using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;
using Xunit;

namespace Rollendra.Game.Tests.Shell.Menu;

public sealed class StuckBackdropTests : MenuTest
{
    private const string Heading = "MENU LEVEL LEFT OUT";

    private static string Backdrop => GameManager.Instance!.LevelData.Name!;

    [Fact]
    public void A_menu_level_in_which_the_game_froze_is_left_out_until_it_is_saved()
    {
        Install("Campaigns/Misc/Swamp");
        StartInMenu();
        Assert.Equal("Swamp", Backdrop);

        // If the program ends during a race, the menu's level isn't to blame.
        Click("CONTINUE");
        Await(LevelScene.Name);
        StartInMenu();
        Assert.Equal("Swamp", Backdrop);

        DieIn("Misc", "Swamp");
        StartInMenu();
        Assert.Equal("Menu Blue", Backdrop);
        User.Find(Heading);
        Assert.Contains(User.Texts, text => text.Contains("[SWAMP]"));

        StartInMenu();
        Host.Step(2);
        Assert.Equal(("Menu Blue", false), (Backdrop, User.Sees(Heading)));

        Context.Instance.LevelManager.Save(LevelIn("Misc", "Swamp"), refresh: true);
        ComeBackTo(null);
        Assert.Equal("Swamp", Backdrop);
    }

    [Fact]
    public void After_a_freeze_all_levels_of_the_same_campaign_are_left_out()
    {
        Write("Campaigns/Traps/campaign.json", "{'Version':'1.5.0'}");
        Install("Campaigns/Traps/A");
        Install("Campaigns/Traps/B");
        Install("Campaigns/Misc/Mine");
        StartInMenu();
        DieIn("Traps", "A");

        // To be safe, the next start only shows a level that came with the game.
        StartInMenu();
        Assert.Equal("Menu Blue", Backdrop);
        StartInMenu();
        Assert.Equal("Mine", Backdrop);
    }

    /// <summary>
    /// A level on trial has a note on the disk, in case it freezes the game. After a race, the menu opens its last page again, but not that
    /// of the workshop.
    /// </summary>
    [Theory]
    [InlineData("workshop", true)]
    [InlineData(Campaigns.PageName, false)]
    public void A_menu_level_is_on_trial_unless_a_page_covers_it(string path, bool isOnTrial)
    {
        Install("Campaigns/Misc/Swamp");
        Start(LevelScene.Name, "--level", "Colors/Blue A");
        LevelSession.MenuPath = path;
        LevelLoader.Instance.LoadMenu();
        Host.StepUntil(() => SceneManager.Active.Name == MenuScene.Name && GameManager.Instance is { Loaded: true }, 10);
        Host.Step();
        Assert.Equal(("Swamp", isOnTrial), (Backdrop, BackdropNote.AnyExist));
    }

    private static Level LevelIn(string campaign, string level) =>
        Context.Instance.LevelManager.GetCampaignLevel(Context.Instance.LevelManager.GetCampaign(campaign), level)!.Level!;

    private void Install(string folder) => Utils.CopyDirectory(
        Path.Combine(Application.AssetsFolder, "Campaigns", "Colors", "Menu Blue"), Data[folder], file => !file.Name.StartsWith("_meta"));

    /// <summary>Leaves the note that remains on the disk when the program is killed while this level is behind the menu.</summary>
    private void DieIn(string campaign, string level)
    {
        var stuck = LevelIn(campaign, level);
        Start(LevelScene.Name, "--level", "Colors/Blue A");
        var note = new BackdropNote(stuck);
        note.Write();
        note.CloseFile();
    }
}
