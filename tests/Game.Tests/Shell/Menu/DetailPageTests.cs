using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Rollendra.Tools.WorkshopServer;
using Xunit;

namespace Rollendra.Game.Tests.Shell.Menu;

public sealed class DetailPageTests : MenuTest
{
    private const string Play = GoogleIcons.play_arrow;
    private const string FirstLevel = "Play/Colors/Race/Blue/Blue A";

    [Fact]
    public void The_page_of_a_level_shows_nothing_of_the_level_before()
    {
        StartInMenu();
        Win("Blue A");
        ComeBackTo(FirstLevel);
        User.Find("13.250 s"); // from Win
        Assert.Equal(3, SceneManager.FindAll<MedalAnimation>().Count);
        Click("GHOST");
        Assert.True(Context.Settings.PreselectGhost);

        Click(GoogleIcons.arrow_back, "BLUE B");
        User.Find("N/A");
        Assert.Empty(SceneManager.FindAll<MedalAnimation>());
        Assert.False(Context.Settings.PreselectGhost || User.Sees(GoogleIcons.folder)); // the button for the folder of replays
    }

    [Fact]
    public void The_page_of_a_level_shows_a_sharper_picture_than_its_card()
    {
        Write("Campaigns/Mine/campaign.json", "{'Version':'1.5.0'}");
        Write("Campaigns/Mine/One/level.json", "{'Version':'1.5.0','ThumbnailPath':'a.png'}");
        File.WriteAllBytes(Data["Campaigns/Mine/One/a.png"], new Texture2D(1600, 900).ToPng());
        StartInMenu();
        ComeBackTo("Play/Mine/Practice");
        Host.Step(1);
        Assert.Equal(1000, PictureWidth());

        Click("ONE");
        Assert.Equal(1600, PictureWidth());

        static int PictureWidth() => SceneManager.Find<Slideshow>()!.Current.Texture!.Width;
    }

    [Fact]
    public void A_long_description_is_scrolled_by_keys()
    {
        StartInMenu();
        Colors.GetLevel("Blue A")!.Level!.Description = string.Join('\n', Enumerable.Repeat("Roll on.", 20));
        ComeBackTo(FirstLevel);
        var view = SceneManager.Find<ScrollingText>()!.GetComponentInChildren<Rollendra.Engine.Ui.ScrollView>()!;

        // Up from the button to the text, then down to the end of the text, and on to the button.
        User.PressGamepad(GamepadElement.PadUp, GamepadElement.PadUp);
        User.PressGamepad([.. Enumerable.Repeat(GamepadElement.PadDown, 20)]);
        Assert.Equal(0, view.NormalizedPosition.y, 0.01f); // 0 is the end.
        Assert.Contains("PLAY", User.Focused);
    }

    [Theory]
    [InlineData("other.rpl", "junk", "MISSING REPLAY FILE.")]
    [InlineData("ghost.rpl", "junk", "YOUR FILE NEEDS TO BE MIGRATED TO NEWER VERSION OR IS CORRUPTED.")]
    [InlineData("ghost.rpl", "{'EntityIds':['p1']}\0", "REPLAY FILE IS EMPTY.")]
    public void A_ghost_that_cannot_race_is_refused_on_the_page(string file, string content, string message)
    {
        Write("Replays/Colors_Blue A/" + file, content);
        StartInMenu();
        ComeBackTo(FirstLevel);
        Click("GHOST", Play);
        User.Find(message);
        Click(GoogleIcons.check, "NONE", Play);
        Await(LevelScene.Name);
        Assert.Equal(ReplaySettingsType.None, GameManager.Instance!.Settings.ReplaySettings.Type);
    }

    [Fact]
    public void After_an_update_from_the_workshop_the_page_shows_the_new_level()
    {
        using var items = new TemporaryFolder();
        using var server = new Server(new ItemFolder(items.Path));
        server.Items.Put(new(1, "Tower") { TimeStamp = 6, Description = "Higher" });
        items.WithFiles("""1/files/level.json={ "Version": "1.5.0" }""", """1/files/block.json={ "Item": {} }""");
        Write("Campaigns/Misc/Tower/level.json", "{'Version':'1.5.0','WorkshopId':1,'Timestamp':5}");
        Write("Settings/Services.json", $"{{'WorkshopAddress':'{server.Address}'}}");
        StartInMenu();
        ComeBackTo("Play/Misc/Practice/Tower");

        AwaitServer("UPDATE");
        Click("UPDATE");
        AwaitServer("LEVEL SAVED SUCCESSFULLY");
        Click(GoogleIcons.close);
        User.Find("HIGHER");
        Assert.Equal("PLAY / MISC / PRACTICE / TOWER", Breadcrumbs);

        void AwaitServer(string text) => Assert.True(SpinWait.SpinUntil(() => Host.StepUntil(() => User.Sees(text), 0.1f), 30_000), text);
    }

    [Fact]
    public void The_last_race_can_be_watched()
    {
        StartInMenu();
        ComeBackTo(FirstLevel);
        Click(Play);
        Await(LevelScene.Name);
        Host.Step(5);
        ((RaceManager)GameManager.Instance!.GameplayManager!).RaceOver();
        Click(RaceUiResultsNavigation.MenuIcon);
        Await(MenuScene.Name);
        Click("REPLAY", Play);
        Await(LevelScene.Name);
        Assert.IsType<RaceReplayManager>(GameManager.Instance!.GameplayManager);
    }

    [Theory]
    [InlineData("Hills/Valleys"), InlineData("/"), InlineData("50% /%2F"), InlineData("Who? #1\\\\2"), InlineData("One")]
    public void The_way_back_leads_to_a_chapter_with_any_name(string name)
    {
        static string Chapter(string name, string level) => $"{{'Name':'{name}','Levels':[{{'Name':'{level}'}}]}}";
        Write("Campaigns/Mine/campaign.json", $"{{'Chapters':[{Chapter("One", "A")},{Chapter(name, "B")}]}}");
        foreach (var level in new[] { "A", "B" }) Write($"Campaigns/Mine/{level}/level.json", "{'Version':'1.5.0'}");
        StartInMenu();
        var progress = Context.Instance.GameProgressManager.For("Mine");
        progress.SetLevelTime(progress.GetLevel("A")!, 1, 1);
        Click("PLAY", "MINE");
        User.Click(SceneManager.FindAll<LevelCard>()[^1]);
        Click("B");
        var before = Breadcrumbs;
        ComeBackTo(LevelSession.MenuPath);
        Assert.Equal(before, Breadcrumbs);
        Assert.EndsWith("/ B", before);
        User.Press(KeyCode.Escape);
        Assert.Equal("B", Assert.Single(Cards).Name);
    }

    [Theory, InlineData("REPLAY"), InlineData("GHOST")]
    public void A_level_without_replays_offers_none_of_the_level_seen_before(string choice)
    {
        Data.WithFiles("Replays/Colors_Blue A/latest.rpl=", "Replays/Colors_Blue A/ghost.rpl=");
        StartInMenu();
        Win("Blue A");
        Click("PLAY", "COLORS", "SINGLE PLAYER", "BLUE", "BLUE A");
        var position = User.CenterOf(User.Find(choice));
        Click(choice);
        User.Find(choice == "GHOST" ? "ghost.rpl" : "latest.rpl");
        Assert.Equal(position, User.CenterOf(User.Find(choice))); // The list of files doesn't appear under the pointer.
        User.Press(KeyCode.Escape);
        Click("BLUE B", choice);
        Assert.DoesNotContain(User.Texts, text => text.EndsWith(".rpl"));
        Click(Play);
        User.Find("MISSING REPLAY FILE.");
    }

    [Fact]
    public void The_settings_of_an_arena_are_saved()
    {
        string[] toArena = ["PLAY", "COLORS", "MULTIPLAYER", "BLUE ARENA"];
        StartInMenu();
        Click(toArena);
        Assert.Equal(["PLAYER 1", "CPU 2"], User.Texts.Where(text => text.StartsWith("PLAYER ") || text.StartsWith("CPU")));
        Click("3", "P3", "CPU 2", "SURVIVE"); // three players; P3 becomes a computer player, and "CPU 2" a person
        User.FindBeside<Rollendra.Game.Ui.BWSlider>("TIME").Select();
        User.Press(KeyCode.RightArrow);

        StartInMenu();
        Click([.. toArena, "CPU 3", "PLAYER 3", Play]); // a person, and a computer player again
        Await(LevelScene.Name);
        Assert.Equal(
            [("P1", ActorType.Player), ("P2", ActorType.Player), ("P3", ActorType.CPU)],
            GameManager.Instance!.Settings.Players.Select(player => (player.Name!, player.ActorType)));
        const int time = 60 + 10; // the default, and one step of the slider
        Assert.Equal((ArenaMode.Survive, time), (Context.Settings.ArenaMode, Context.Settings.ArenaTime));

        LevelLoader.Instance.LoadMenu();
        Await(MenuScene.Name);
        Assert.Equal("PLAY / COLORS / ARENA", Breadcrumbs);
    }
}
