/*
 * Checks the menu's pages of cards, from campaigns down to levels, by clicking through them as a
 * player would. Most tests write a campaign or win levels, open a page with Click or ComeBackTo,
 * and then compare the visible cards with what is unlocked or stored. Campaigns on disk must be
 * written before StartInMenu. Choose and WriteCampaign are the shared steps for card options and
 * for levels with pictures.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Xunit;

namespace Rollendra.Game.Tests.Shell.Menu;

public sealed class CardPageTests : MenuTest
{
    private const string Chapter = "Play/Colors/Race/Blue";

    private static int Pictures => SceneManager.FindAll<Slideshow>().Count;

    /// <summary>
    /// Opens the options through the button beside the card's title, because a click on the card
    /// itself opens its page.
    /// </summary>
    private void Choose(string card, string option)
    {
        User.Click(User.FindBeside<Rollendra.Game.Ui.OldButton>(card));
        Click(option);
    }

    /// <summary>To tell the levels' pictures apart, each is as many pixels wide as the level's name has letters.</summary>
    private void WriteCampaign(string folder, params string[] levels)
    {
        // No chapters are listed here, so the levels written below end up under PRACTICE.
        Write(folder + "/campaign.json", "{'Version':'1.5.0','Author':'Mira'}");
        foreach (var level in levels)
        {
            Write($"{folder}/{level}/level.json", "{'Version':'1.5.0','ThumbnailPath':'a.png'}");
            // "Three" gets a picture 5 pixels wide and "One" one of 3, which the test of the
            // slides relies on.
            File.WriteAllBytes(Data[$"{folder}/{level}/a.png"], new Texture2D(level.Length, 1).ToPng());
        }
    }

    /// <summary>
    /// A path stops at the last part that can be opened. "Blue C" is locked at the start, so its
    /// path ends at the chapter, and "Play/colors" ends at PLAY because upper and lower case
    /// matter. "Play/Mine" goes one step further than asked, because practice is all that this
    /// campaign has.
    /// </summary>
    [Theory]
    [InlineData("Options/Play", "")]
    [InlineData("Play/Colors", "PLAY / COLORS")]
    [InlineData("Play/Mine", "PLAY / MINE / PRACTICE")]
    [InlineData("Play/Mine/Practice/One", "PLAY / MINE / PRACTICE / ONE")]
    [InlineData("Play/Colors/Arena/Blue Arena", "PLAY / COLORS / ARENA")]
    [InlineData(Chapter + "/Blue A/more", "PLAY / COLORS / RACE / BLUE / BLUE A")]
    [InlineData(Chapter + "/Blue C", "PLAY / COLORS / RACE / BLUE")]
    [InlineData("Play/Colors/Practice/Ink", "PLAY / COLORS / PRACTICE")]
    [InlineData("Play/Colors/Race/Gone/Blue A", "PLAY / COLORS / RACE")]
    [InlineData("Play/colors/Race", "PLAY")]
    public void The_menu_opens_a_path_as_far_as_it_exists_and_is_unlocked(string path, string reached)
    {
        WriteCampaign("Campaigns/Mine", "One");
        StartInMenu();
        ComeBackTo(path);
        Assert.Equal(reached, Breadcrumbs);
        // The link for navigation exists once while a page is open, and not at all on the bare
        // main menu.
        Assert.Equal(reached == "" ? 0 : 1, SceneManager.FindAll<GONavLink>().Count);
    }

    [Fact]
    public void A_campaign_with_one_kind_of_play_shows_its_menu_only_on_the_way_back()
    {
        WriteCampaign("Campaigns/Mine", "One"); // Without chapters, its levels are for practice.
        StartInMenu();
        Click("PLAY", "MINE");
        Assert.Equal(["ONE"], Unlocked);
        // Escape leads to the choice of play that was skipped on the way in, and which lists just
        // the one kind.
        User.Press(KeyCode.Escape);
        Assert.Equal((false, false, true), (User.Sees("SINGLE PLAYER"), User.Sees("MULTIPLAYER"), User.Sees("PRACTICE")));
    }

    [Fact]
    public void A_secret_level_is_listed_once_it_was_found()
    {
        const string advice = "SECRET LEVELS THAT YOU FIND APPEAR HERE";
        StartInMenu();
        Click("PLAY", "COLORS");

        // A third picture would give away that there are secret levels.
        Assert.Equal(2, Pictures);
        Click("PRACTICE");
        Assert.Equal((false, false, true), (User.Sees("INK"), User.Sees("NO LEVELS"), User.Sees(advice)));
        Colors.UnlockLevel("Ink");
        ComeBackTo("Play/Colors/Practice");
        Assert.Contains("INK", Unlocked);
        Assert.False(User.Sees(advice));
        User.Press(KeyCode.Escape);
        // The card for practice has a picture now that one of its levels is known.
        Assert.Equal(3, Pictures);
    }

    [Fact]
    public void Levels_are_taken_back_in_the_order_of_the_chapter()
    {
        StartInMenu();
        Win("Blue A", "Blue B");

        // Reverses the stored results, as if "Blue A" had been put in front of "Blue B" later.
        var results = Colors.GetChapterResult("Blue").Levels;
        // The list is built before the clearing, because Reverse is evaluated lazily and would
        // find an emptied dictionary.
        var reversed = results.Reverse().ToList();
        results.Clear();
        foreach (var (name, result) in reversed) results[name] = result;

        ComeBackTo(Chapter);
        Click("TAKE BACK LAST LEVEL", GoogleIcons.clear); // "no"
        // Two wins unlock the third level, and declining the question must leave all three.
        Assert.Equal(["BLUE A", "BLUE B", "BLUE C"], Unlocked);
        Click("TAKE BACK LAST LEVEL", GoogleIcons.refresh);
        Host.Step(1.5f);
        // "Blue B" goes first although "Blue A" is now stored last, so the order of the chapter
        // decides.
        Assert.Equal(["BLUE A", "BLUE B"], Unlocked);
        Assert.Single(User.Texts, "20"); // the seconds left from "Blue A"; see Win

        Click("TAKE BACK LAST LEVEL", GoogleIcons.refresh);
        // With "Blue A" taken back too, no win is left to take back, and the button goes.
        Assert.False(User.Sees("TAKE BACK LAST LEVEL"));
        StartInMenu();
        Assert.Equal("Blue A", Colors.ContinueLevel!.Name);
        Assert.Equal(13.25f, Colors.GetLevelResult("Blue B")!.PersonalBest); // The time from Win is kept.
    }

    [Fact]
    public void A_finished_chapter_shows_medals_and_checks_until_its_progress_is_reset()
    {
        StartInMenu();
        Colors.SetLevelTime(Colors.GetLevel("Blue A")!, 999, 1); // too slow for a medal
        // Wins all the rest, so that no level is left to continue with.
        Win([.. Colors.Campaign.ChapterLevels.Skip(1).Select(entry => entry.Name!)]);
        ComeBackTo(null);
        Assert.False(User.Sees("CONTINUE"));
        Click("PLAY", "COLORS", "SINGLE PLAYER", "BLUE");
        User.Find(GoogleIcons.check);
        // "Blue A" was finished without a medal, so its card is the one that is missing from the
        // count.
        Assert.Equal(Cards.Count - 1, SceneManager.FindAll<MedalAnimation>().Count);
        Assert.False(User.Sees("TAKE BACK LAST LEVEL"));

        ComeBackTo("Play");
        Choose("COLORS", "RESET PROGRESS");
        User.Find("ARE YOU SURE YOU WANT TO DELETE PROGRESS FOR COLORS?");
        Click(GoogleIcons.delete, GoogleIcons.arrow_back);
        // The reset makes "Blue A" the next level again, which brings the button back.
        Assert.Contains("CONTINUE", User.Focused);
        Assert.Equal("Blue A", Colors.ContinueLevel!.Name);
    }

    [Fact]
    public void Own_levels_and_campaigns_are_deleted_after_a_question()
    {
        WriteCampaign("Campaigns/Mine", "One", "Three");
        StartInMenu();
        Click("PLAY", "MINE");
        Choose("ONE", "DELETE");
        // A click beside the question counts as a refusal, so both levels must still be there.
        User.ClickBackground();
        Assert.Equal(["ONE", "THREE"], Unlocked);
        Choose("ONE", "DELETE");
        Click(GoogleIcons.delete);
        Assert.Equal(["THREE"], Unlocked);
        Assert.False(Directory.Exists(Data["Campaigns/Mine/One"]));

        ComeBackTo("Play");
        Assert.Equal(["edit", "delete", "reset progress"], Card("MINE").Options);
        // The campaign that comes with the game can't be edited or deleted, unlike the player's
        // own.
        Assert.Equal(["reset progress"], Card("COLORS").Options);
        Choose("MINE", "DELETE");
        Click(GoogleIcons.delete);
        Assert.Equal(["COLORS"], Unlocked);
    }

    [Theory]
    [InlineData("MISC", "NEW LEVEL")]
    [InlineData("MINE", "ONE")]
    public void A_player_can_leave_a_campaign_whose_last_level_was_deleted(string campaign, string level)
    {
        WriteCampaign("Campaigns/Mine", "One");
        // Replaces the file from WriteCampaign, so that this campaign has a chapter page on the
        // way to its level.
        Write("Campaigns/Mine/campaign.json", "{'Version':'1.5.0','Chapters':[{'Name':'First','Levels':[{'Name':'One'}]}]}");
        StartInMenu();
        Context.Instance.LevelManager.CreateLevel(Context.Instance.LevelManager.MiscCampaign);
        Click("PLAY", campaign);
        // Applies to "MINE" alone, as the levels of "MISC" have no chapter.
        if (User.Sees("FIRST")) Click("FIRST");
        Choose(level, "DELETE");
        Click(GoogleIcons.delete);
        Assert.Empty(Cards);

        // The two campaigns lie at different depths, so this goes back until the list of campaigns
        // shows, but at most three times to keep a failure from looping forever.
        for (var page = 0; page < 3 && Breadcrumbs != "PLAY"; page++) User.Press(KeyCode.Escape);
        // A campaign that has lost its last level is no longer offered.
        Assert.Equal(("PLAY", false), (Breadcrumbs, User.Sees(campaign)));
    }

    [Fact]
    public void Edit_opens_the_editor_on_that_level()
    {
        StartInMenu();
        var catalogue = Context.Instance.LevelManager;
        catalogue.CreateLevel(catalogue.MiscCampaign);
        Click("PLAY", "MISC");
        Choose("NEW LEVEL", "EDIT");
        Await(LevelLoader.BuilderScene);
        Assert.Equal("New Level", LevelSession.Settings.Level!.Name);
    }

    [Fact]
    public void A_campaign_without_a_picture_shows_those_of_its_levels_in_turn()
    {
        WriteCampaign("Campaigns/Mine", "One", "Three");
        StartInMenu();
        Click("PLAY");
        var widths = new List<int>();
        // One round takes 5 s, the time of a slide, and looks 1 s into it. The samples are thus
        // taken at 1, 6 and 11 s.
        for (var slide = 0; slide < 3; slide++)
        {
            Host.Step(1);
            widths.Add(Card("MINE").BackgroundImage.Current.Texture!.Width);
            Host.Step(4);
        }

        // Both pictures in any order, and then the first one again. For their widths, see WriteCampaign.
        Assert.Equal("One".Length + "Three".Length, widths[0] + widths[1]);
        Assert.Equal(widths[0], widths[2]);
    }

    [Fact]
    public void A_packed_campaign_can_be_installed_and_faulty_packages_are_not_offered()
    {
        LoggedErrors.Expect("can't be offered");
        WriteCampaign("Made/Sky Islands", "One");
        Write("Community/a damaged.pack", "junk");
        FilePacker.Pack(Data["Made/Sky Islands"], Data["Community/sky.pack"]);

        // A package that would write a level outside its folder.
        WriteCampaign("Made/Thief", "xxxOne");
        FilePacker.Pack(Data["Made/Thief"], Data["Community/thief.pack"]);
        var latin = System.Text.Encoding.Latin1;
        // Latin-1 turns each byte into one character and back, so the binary content survives.
        // "xxx" and "../" are equally long, which keeps the lengths in the package right, and
        // "xxxOne" becomes "../One".
        File.WriteAllText(Data["Community/thief.pack"], File.ReadAllText(Data["Community/thief.pack"], latin).Replace("xxx", "../"), latin);

        StartInMenu();
        // The source must be set before the page opens and lists its packages; at this point the
        // object may still be inactive.
        SceneManager.FindAll<Community>(includeInactive: true)[0].Source = new JsonFileStorage(Data["Community"]);
        Click("PLAY");
        // Of the three packages, the damaged one and the one that leaves its folder are left out.
        Assert.Single(SceneManager.FindAll<FeaturedLevelCard>());
        Click("By Mira");
        User.Find("INSTALL");
        Click(GoogleIcons.check);
        // An installed package isn't offered a second time, but appears as a normal campaign.
        Assert.Empty(SceneManager.FindAll<FeaturedLevelCard>());
        Click("SKY ISLANDS", "ONE");
        Assert.Equal("PLAY / SKY ISLANDS / PRACTICE / ONE", Breadcrumbs);
    }
}
