/*
 * Tests the workshop page and its widgets against a local server reached over HTTP: searching,
 * downloading, updating and voting. A test publishes items, opens the page, acts as the user, and
 * plays frames until the expected text appears or disappears. Server.Requests shows what the page
 * sent, and the user's data shows what was installed or left over. Server troubles such as Late,
 * Stall and Fail make slow or broken answers repeatable.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using Rollendra.Game.Workshop;
using Rollendra.Tools.WorkshopServer;
using Xunit;

namespace Rollendra.Game.Tests.Workshop;

public sealed class WorkshopPageTests : WorkshopTest
{
    /// <summary>
    /// Not readonly, because a test that changes the address replaces the page made by the
    /// constructor.
    /// </summary>
    private MenuWorkshop page;

    public WorkshopPageTests() => page = AddPage();

    private static List<WorkshopCard> Cards => [.. SceneManager.FindAll<WorkshopCard>()];

    /// <summary>
    /// Filters the requests anew at each enumeration, so it can be polled while a search is on its
    /// way. Requests for pictures and files are left out.
    /// </summary>
    private IEnumerable<string> Searches => Server.Requests.Where(request => request.Contains("QueryItems"));

    private MenuWorkshop AddPage() => Page.Transform.Parent!.Add(Widgets.View<MenuWorkshop>());

    private void OpenPage()
    {
        // The frame after OnEnter lets the search begin. Otherwise "SEARCHING..." might not be
        // visible yet, and the wait would end too early.
        page.OnEnter();
        Host.Step();
        AwaitSearch();
    }

    private void AwaitSearch()
    {
        WaitUntil(() => !User.Sees("SEARCHING..."));
        Host.Step();
    }

    [Fact]
    public void Without_an_address_the_page_says_where_to_set_one()
    {
        // The address is emptied before the new page is added, so that this page knows no other.
        Context.Services.WorkshopAddress = "";
        page = AddPage();
        OpenPage();
        User.Click(GoogleIcons.refresh);
        Assert.False(User.Sees("SEARCH ERROR"));
        Assert.Contains(User.Texts, text => text.Contains("Settings/Services.json"));
    }

    [Fact]
    public void Cards_are_black_without_a_picture_and_items_for_newer_games_are_hidden()
    {
        // Put returns the item's folder, which receives the picture. The late answer leaves time
        // to see the card while it is still black.
        var files = Server.Items.Put(new(1, "<b>Tower") { Version = "1.5.0", Troubles = new() { ["thumbnail.jpg"] = Trouble.Late } });
        File.WriteAllBytes(Path.Combine(files, "thumbnail.jpg"), new Texture2D(4, 4).ToPng());
        Server.Items.Put(new(2, "Future") { Version = "99.0" });
        OpenPage();

        var picture = Assert.Single(Cards).GetComponentInChildren<Image>()!;
        Assert.True(User.Sees("<B>TOWER") && User.Sees("By Ada")); // Markup in names is shown as text.
        Assert.Equal(Color.Black, picture.Color);
        WaitUntil(() => picture.Texture is not null);
        Assert.Equal(Color.White, picture.Color);
    }

    [Fact]
    public void Each_control_searches_once_and_a_failed_search_keeps_the_cards()
    {
        // Twelve items fill one page of ten and leave two for the second.
        for (var id = 0; id < 12; id++) Server.Items.Put(new(id, $"Level {id}"));
        OpenPage();

        // "timeFrom" is 0, or 1 if a second has passed.
        Assert.Matches("text=&sort=TimeStamp&types=0%2C2&limit=25&offset=0&timeFrom=.&timeTo=.*&featuredOnly=True", Searches.Single());

        (Action Act, string Sent, int Cards)[] steps =
        [
            (() => User.Click("10"), "limit=10&offset=0", 10),
            (() => User.Click(GoogleIcons.chevron_right), "offset=10", 2),
            (() => User.Click(GoogleIcons.chevron_left), "offset=0", 10),
            (() => User.Click(GoogleIcons.chevron_left), "offset=0", 10),
            (() => User.Click("VOTE"), "sort=Vote", 10),
            (() => User.Click("BLOCK"), "types=0%2C2%2C1", 10),
            (() => User.Click("DAY"), "timeFrom=1", 10),
            (() => User.Click(User.FindBeside<SwitchToggle>("FEATURED ONLY")), "featuredOnly=False", 10),
            (() => User.Click(GoogleIcons.refresh), "limit=10", 10),
        ];
        // The order matters, because each step keeps the settings of those before it: the limit of
        // 10 makes the next page start at 10 with 2 cards left. Going back from the first page
        // searches again at offset 0, not below it.
        foreach (var (act, sent, cards) in steps) ActAndCheckSearch(act, sent, cards);

        LoggedErrors.Expect("InternalServerError");
        // The trouble is lifted again before the last search, which needs a proper answer.
        Server.Trouble = Trouble.Fail;
        User.Click(GoogleIcons.refresh);
        WaitFor("SEARCH ERROR");
        User.ClickBackground();
        Assert.Equal(10, Cards.Count);
        Server.Trouble = Trouble.None;

        // "&", the space and "#" must be escaped, or the query would be cut apart. The "&" at the
        // end of the expected text shows that nothing follows the "1".
        ActAndCheckSearch(() => User.Fill(page.GetComponentInChildren<SearchBox>()!, "a&b #1"), "text=a%26b%20%231&", cards: 0);

        void ActAndCheckSearch(Action act, string sent, int cards)
        {
            // Clearing first lets Single prove that the action sent exactly one search. Its
            // request has to be seen before AwaitSearch, which would return at once if the search
            // had not begun.
            Server.Requests.Clear();
            act();
            WaitUntil(Searches.Any);
            AwaitSearch();
            Assert.Contains(sent, Assert.Single(Searches));
            Assert.Equal((cards, cards == 0), (Cards.Count, User.Sees("NOTHING FOUND")));
        }
    }

    [Fact]
    public void The_page_scrolls_to_the_top_for_new_results()
    {
        for (var id = 0; id < 25; id++) Server.Items.Put(new(id, $"Level {id}"));
        OpenPage();
        var list = page.GetComponentInChildren<ScrollView>()!;
        list.NormalizedPosition = Vector2.Zero;
        // Makes sure that the list really was scrolled down; otherwise the last check would hold
        // without any scrolling.
        Assert.True(list.Offset.y > 100);

        User.Click("VOTE");
        AwaitSearch();
        Assert.Equal(0, list.Offset.y, 0.1f);
    }

    /// <summary>
    /// Both names are taken before the download, so the installed copy gets "(1)". For the
    /// campaign, the number goes to the campaign's name and its level stays "A".
    /// </summary>
    [Theory]
    [InlineData(StoredItem.Level, "Tower", "Misc/Tower (1)")]
    [InlineData(StoredItem.Campaign, "Colors", "Colors (1)/A")] // the game has a campaign of that name itself
    public void Play_opens_the_installed_copy(int type, string name, string played)
    {
        Data.WithFiles(LevelFiles("Campaigns/Misc/Tower"));
        ReloadCatalogues();
        // An empty list makes Publish use its small default level. A campaign needs its own record
        // and a level in a subfolder.
        Publish(new(1, name) { Type = type }, type == StoredItem.Level ? [] : [CampaignRecord, .. LevelFiles("A")]);
        OpenPage();

        User.Click(name.ToUpperInvariant());
        if (type == StoredItem.Level)
        {
            WaitFor("ITEM ALREADY EXIST");
            User.Click(GoogleIcons.clear); // keeps the existing level
        }

        WaitFor(type == StoredItem.Level ? "LEVEL SAVED SUCCESSFULLY" : "CAMPAIGN SAVED SUCCESSFULLY");
        User.Click("PLAY ");
        WaitUntil(() => SceneManager.Active.Name == "Level");
        var game = LevelLoader.Instance.GetGameplaySettings();
        Assert.Equal(played, $"{game.Campaign.Name}/{game.Level.Name}");
    }

    [Fact]
    public void A_download_shows_its_progress_and_its_failure_leaves_the_page_open()
    {
        LoggedErrors.Expect("takes too long");
        const string name = "a-texture-with-a-long-name.png";
        // The file has 2048 bytes and stalls halfway, which gives "1KB/2KB" and "50 %".
        Publish(new(1, "Tower") { Troubles = new() { [name] = Trouble.Stall } }, $"{name}={new string('x', 2048)}");
        OpenPage();
        // Short enough to turn the stall into an error soon, long enough to read the progress
        // first. It is set after the search, which keeps the usual limit.
        WorkshopConnection.IdleTimeout = TimeSpan.FromSeconds(2);

        User.Click("TOWER");
        WaitFor("1KB/2KB");
        // Ordinal order puts the dots first, then digits, letters and the icon. The long name is
        // cut to its last 20 characters after "...".
        Assert.Equal(
            ["...with-a-long-name.png", "1KB/2KB", "50 %", "CANCEL", "DOWNLOADING...", GoogleIcons.close],
            User.Texts.Distinct().Order(StringComparer.Ordinal));
        WaitFor("DOWNLOAD ERROR");
        User.Click(GoogleIcons.check);
        Assert.True(User.Sees("TOWER"));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Cancelling_a_download_deletes_its_files(bool byKey)
    {
        Publish(new(1, "Tower") { Troubles = new() { ["sky.png"] = Trouble.Stall } }, LevelRecord, Tree, "sky.png=clouds");
        Publish(new(2, "Bridge"));
        // With an hour to wait, the stalled download can only end by being cancelled.
        WorkshopConnection.IdleTimeout = TimeSpan.FromHours(1);
        var before = UserFiles();
        OpenPage();

        User.Click("TOWER");
        // Cancelling before a file exists would prove nothing about deleting it.
        WaitUntil(() => File.Exists(Data["Temp/Download/sky.png"]));
        if (byKey) User.Press(KeyCode.Escape);
        else User.Click("CANCEL");
        WaitUntil(() => !User.Sees("DOWNLOADING..."));
        Assert.Equal(before, UserFiles());

        // A second download shows that the cancelled one doesn't block the next.
        User.Click("BRIDGE");
        WaitFor("LEVEL SAVED SUCCESSFULLY");
    }

    [Fact]
    public void The_update_button_only_appears_if_there_is_a_newer_version()
    {
        // Looked up again at each call, because an update reloads the level. Single also fails if
        // the update adds a copy instead of replacing the level.
        Level Tower() => Catalogue.MiscCampaign.AllLevels.Single().Level!;
        // Used where no button is expected: nothing on the screen tells that the widget's answer
        // has come, so this waits for a similar request and a little longer.
        void Show(WorkshopItemUpdateDetail widget, Level level)
        {
            widget.WorkshopItem = level;

            // Gives the widget time for its own request.
            Await(Client.GetById(1));
            Await(Task.Delay(50));
        }

        // The installed level and the server both have time stamp 5, so there is nothing newer.
        // Publishing the same id with 6 makes the installed level outdated.
        var first = Publish(new(1, "Tower") { TimeStamp = 5 });
        Await(WorkshopUtils.Download(first, false, (_, _) => { }, cancellationToken: TestContext.Current.CancellationToken));
        var detail = Page.Add(Widgets.View<WorkshopItemUpdateDetail>());
        Show(detail, Tower());
        Assert.False(User.Sees("UPDATE"));

        // Another level is shown before the answer for "Tower" arrives.
        Publish(new(1, "Tower") { TimeStamp = 6 });
        detail.WorkshopItem = Tower();
        // The answer for "Tower" would show the button, but it must not be applied to the level
        // shown now.
        Show(detail, new Level());
        Assert.False(User.Sees("UPDATE"));

        detail.WorkshopItem = Tower();
        WaitFor("UPDATE");
        User.Click("UPDATE");
        WaitFor("LEVEL SAVED SUCCESSFULLY");
        User.Click(GoogleIcons.close);
        Assert.Equal(6, Tower().Timestamp);
        Assert.False(User.Sees("UPDATE"));
    }

    [Fact]
    public void A_vote_cannot_be_taken_back_and_levels_hide_the_buttons()
    {
        var vote = Page.Add(Widgets.View<WorkshopVote>());
        // The value has three states: null without a vote, false for thumbs down and true for
        // thumbs up. A second click on the same thumb must leave false, not return to null.
        var chosen = vote.GetComponent<ListView>()!.As<bool?>().Value;
        User.Click(GoogleIcons.thumb_down);
        User.Click(GoogleIcons.thumb_down);
        Assert.False(chosen.Value);

        // An installed level hides the buttons, because no service takes votes.
        vote.workshopItem = new Level();
        Assert.Null(chosen.Value);
        Assert.False(User.Sees(GoogleIcons.thumb_up));
    }

    /// <summary>
    /// The values lie on both sides of the unit limits. 1048575 is one byte short of 1024 * 1024,
    /// so it is still 1023KB and not rounded up to 1MB.
    /// </summary>
    [Theory]
    [InlineData(1023, "1023B")]
    [InlineData(1024, "1KB")]
    [InlineData(1048575, "1023KB")]
    [InlineData(1048576, "1MB")]
    [InlineData(1073741824, "1GB")]
    public void Sizes_are_rounded_down(long bytes, string text) => Assert.Equal(text, FileProgressDialog.formatBytes(bytes));
}
