/*
 * Tests the workshop client and the search model against a local server that notes each request
 * and can misbehave on demand. Searches are checked by the address they send, the items they find
 * and the errors they raise. Downloads are checked by the files they leave in the user's data
 * folder, written here as "path=content", and by the requests they made. Several tests clear
 * Server.Requests after publishing an item, so that only the requests of the download count. The
 * address tests share one rule: an unacceptable address makes the task fail and leaves no file
 * behind.
 */
using System.Globalization;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;
using Rollendra.Game.Workshop;
using Rollendra.Tools.WorkshopServer;
using Xunit;
using static Rollendra.Game.Workshop.WorkshopItem;

namespace Rollendra.Game.Tests.Workshop;

public sealed class ClientTests : WorkshopTest
{
    /// <summary>
    /// In seconds, like the items' time stamps. Taken when the test is created, so it's never later
    /// than the time a search sends, unless the clock is set back.
    /// </summary>
    private readonly long now = DateTimeOffset.UtcNow.ToUnixTimeSeconds();

    private static Task<IEnumerable<WorkshopItem>> Search(string text) =>
        Client.Query(text, WorkshopQuerySort.Date, [], TimeSpan.FromDays(1), 25, 1, false);

    /// <summary>
    /// Downloads into a folder below the user's data without installing anything, so the tests see
    /// exactly which files the client writes.
    /// </summary>
    private Task Download(WorkshopItem item, string folder = "Temp/in", Action<FileItem, float>? progress = null) =>
        Client.Download(item, Data[folder], progress ?? ((_, _) => { }));

    [Fact]
    public void A_search_sends_all_options_in_its_address()
    {
        ItemType[] types = [ItemType.Level, ItemType.Campaign];
        // The fraction of a second is dropped: timeFrom lies 90 seconds before timeTo.
        var time = TimeSpan.FromSeconds(90.9);
        Await(Client.Query("a&b #1+%=é~", WorkshopQuerySort.Vote, types, time, limit: 25, page: 3, featuredOnly: true));

        var request = Assert.Single(Server.Requests);
        // The client reads the clock itself, so the time is taken from the request and only
        // checked to lie between the test's start and now. The offset of 50 comes from page 3 with
        // 25 items a page: (3 - 1) * 25.
        var sent = long.Parse(request.Split("timeTo=")[1].Split('&')[0]);
        Assert.InRange(sent, now, DateTimeOffset.UtcNow.ToUnixTimeSeconds());
        Assert.Equal(
            "/api/QueryItems?text=a%26b%20%231%2B%25%3D%C3%A9~&sort=Vote&types=0%2C2&limit=25&offset=50"
            + $"&timeFrom={sent - 90}&timeTo={sent}&featuredOnly=True",
            request);
    }

    /// <summary>
    /// The changes add up from step to step. At first "Brick" is missing for its type and "Plain"
    /// because it isn't featured. A month drops "Old" (40 days), a day drops "Tour" (2 days), and
    /// an empty list of types lets blocks in. With a limit of 2, "Plain" moves to page 2. The text
    /// "ric" matches only "Brick", which is on page 1, so page 2 is empty until the page is set
    /// back.
    /// </summary>
    [Fact]
    public void Changing_an_option_starts_a_new_search()
    {
        const int day = 86400;
        Server.Items.Put(new(1, "Old") { TimeStamp = now - 40 * day, Votes = 9 });
        Server.Items.Put(new(2, "Tour") { TimeStamp = now - 2 * day, Type = StoredItem.Campaign, Votes = 5 });
        Server.Items.Put(new(3, "New") { TimeStamp = now - 100 });
        Server.Items.Put(new(4, "Brick") { TimeStamp = now - 200, Type = StoredItem.Block });
        Server.Items.Put(new(5, "Plain") { TimeStamp = now - 300, Featured = false });
        Host.Step();
        // Setting up the model must not search by itself; the first request belongs to
        // TriggerSearch.
        Assert.Empty(Server.Requests);

        (Action Change, string Found)[] steps =
        [
            (Model.TriggerSearch, "New Tour Old"),
            (() => Model.SelectedSearchOrder.Value = WorkshopQuerySort.Vote, "Old Tour New"),
            (() => Model.Time.Value = WorkshopTimeFrame.Month, "Tour New"),
            (() => Model.Time.Value = WorkshopTimeFrame.Day, "New"),
            (() => Model.SelectedItemTypes.Value = [], "New Brick"),
            (() => Model.FeaturedOnly.Value = false, "New Brick Plain"),
            (() => Model.Limit.Value = 2, "New Brick"),
            (() => Model.Page.Value = 2, "Plain"),
            (() => Model.SearchQuery.Value = "ric", ""),
            (() => Model.Page.Value = 1, "Brick"),
        ];

        // Notes that a search has begun, because on a busy machine it may already be over when the change returns.
        var hasStarted = false;
        Model.Searching.OnValueChanged += searching => hasStarted |= searching;
        foreach (var (change, found) in steps)
        {
            // The listener only ever sets the flag, so it has to be cleared before each change, or
            // an earlier search would count for this one.
            hasStarted = false;
            change();
            Assert.True(hasStarted);
            WaitUntil(() => !Model.Searching.Value);
            Assert.Equal(found, string.Join(' ', Model.FoundItems.Value.Select(item => item.Name)));
        }

        // One request for each step: a change that started two searches would show up here, even
        // if the result was right.
        Assert.Equal(steps.Length, Server.Requests.Count);
    }

    [Fact]
    public void An_unreadable_item_does_not_hide_the_others()
    {
        Server.Items.Put(new(1, "Good"));
        // This version can't be read. The item is left out of the result instead of failing the
        // whole search.
        Server.Items.Put(new(2, "Odd") { Version = "1.5.0-beta" });
        Server.Items.Put(new(3, "Fine"));
        Assert.Equal(["Fine", "Good"], Await(Search("")).Select(item => item.Name).Order());
    }

    [Theory]
    [InlineData("!Missing", "Failed to get workshop items: [NotFound: 404] : missing")]
    [InlineData("!Fail", "Failed to get workshop items: [InternalServerError: 500] : out of order")]
    [InlineData("!Broken", "Path '[")]
    [InlineData("!Stall", "takes too long")]
    [InlineData("!Trickle", "takes too long")]
    [InlineData("!Endless", "more than 8MB")]
    public void A_bad_answer_fails_the_search(string text, string message)
    {
        Publish(new(1, "Tower"));
        // Shortens the wait for the cases that only end by the time limit.
        if (message == "takes too long") WorkshopConnection.IdleTimeout = TimeSpan.FromSeconds(0.3);
        Assert.Contains(message, AwaitError(Search(text)).Message);
    }

    [Theory]
    [InlineData("", "\"WorkshopAddress\" in Settings/Services.json")]
    [InlineData("http://workshop.example", "isn't an https address")]
    [InlineData("file:///etc", "isn't an https address")]
    public void Nothing_is_sent_if_the_service_has_no_safe_address(string address, string message)
    {
        Context.Services.WorkshopAddress = address;
        var search = Search("");
        // Checked without waiting: the task must already have failed when Query returns, before
        // anything could be sent.
        Assert.True(search.IsFaulted);
        Assert.Contains(message, AwaitError(search).Message);
    }

    [Fact]
    public void An_item_can_have_more_files_than_there_are_connections()
    {
        const int connections = 16;
        const int wrongThread = -1;
        // Gives 32 numbered files, and "unmeasured" makes 33, about twice the 16 connections.
        // Starting at 10 keeps all numbers at two digits, so that their order as text is also
        // their order as numbers.
        var numbers = Enumerable.Range(10, 2 * connections);
        string[] files = [.. numbers.Select(number => $"blocks/a wall/{number}.json={number}"), "unmeasured=abc"];
        string[] names = [.. files.Select(file => file.Split('=')[0])];
        var troubles = names.ToDictionary(name => name, name => name == "unmeasured" ? Trouble.NoLength : Trouble.None);
        var item = Publish(new(12, "Many") { Troubles = troubles }, files);
        var thread = Environment.CurrentManagedThreadId;
        var progress = new Dictionary<FileItem, float>();

        Await(Download(item, progress: NoteProgress));
        Assert.Equal(files, Data.Files("Temp/in"));
        // The last report of each file must be 1 and come on the thread that started the download;
        // otherwise its entry is -1 or a smaller fraction.
        Assert.Equal(Enumerable.Repeat(1f, files.Length), progress.Values);

        // Now all files stall, so that all connections remain in use.
        Server.Requests.Clear();
        Server.Items.Put(new(12, "Many") { Troubles = names.ToDictionary(name => name, _ => Trouble.Stall) });
        var stalled = Download(item, "Temp/again");
        // Exactly 16 of the 33 files may be requested while none of them finishes.
        WaitUntil(() => Server.Requests.Count == connections);
        // Cuts the stalled connections, so that the download ends with an error.
        Server.Dispose();
        AwaitError(stalled);

        // The callback must run on the game's thread.
        void NoteProgress(FileItem file, float fraction) =>
            progress[file] = Environment.CurrentManagedThreadId == thread ? fraction : wrongThread;
    }

    /// <summary>
    /// The addresses would leave the item's folder, name a drive or a Windows device, lack a file
    /// name, or use another scheme or host. Escapes count too: %2E%2E is "..", %2F and %5C are the
    /// slashes and %3A is the colon.
    /// </summary>
    [Theory]
    [InlineData("{0}/files/12/../outside")]
    [InlineData("{0}/files/12/./a")]
    [InlineData("{0}/files/12/a\\..\\..\\outside")]
    [InlineData("{0}/files/12/C:outside")]
    [InlineData("{0}/files/12/nul.json")]
    [InlineData("{0}/files/12/%2E%2E/outside")]
    [InlineData("{0}/files/12/..%2Foutside")]
    [InlineData("{0}/files/12/a%5C..%5C..%5Coutside")]
    [InlineData("{0}/files/12/a%3Ab")]
    [InlineData("{0}/files/12/")]
    [InlineData("file:///12/etc/passwd")]
    [InlineData("ftp://127.0.0.1/12/a")]
    [InlineData("http://workshop.example/12/a")]
    [InlineData(null)]
    public void An_item_with_one_unsafe_address_is_not_downloaded(string? url)
    {
        var item = Publish(new(12, "Tower"));
        // The item's other files are fine. One bad address must stop the whole download before the
        // first request, so the list of requests stays empty.
        item.Files.Add(new FileItem { Url = url?.Replace("{0}", Server.Address) });
        Server.Requests.Clear();

        AwaitError(Download(item));
        Assert.Empty(Server.Requests);
        Assert.Empty(UserFiles());
    }

    // {0} is the server's address, {1} its port.
    [Theory]
    [InlineData("/files/12/b", true)]
    [InlineData("{0}/files/12/b", true)]
    [InlineData("/files/12/a", false)] // again and again
    [InlineData("ftp://127.0.0.1:{1}/files/12/b", false)]
    [InlineData("http://workshop.example/files/12/b", false)]
    public void Redirections_are_only_followed_to_safe_addresses_and_not_for_ever(string address, bool arrives)
    {
        // The server redirects "a" to the address.
        var item = Publish(new(12, "Tower"), "a=old", "b=new");
        // Takes "b" out of the item's list, so that its content can only arrive through the
        // redirection.
        item.Files.RemoveAll(file => file.Url!.EndsWith("/b"));
        address = string.Format(CultureInfo.InvariantCulture, address, Server.Address, new Uri(Server.Address).Port);
        Server.SendOn = request => request == "/files/12/a" ? address : null;

        if (arrives) Await(Download(item));
        else AwaitError(Download(item));
        // The file keeps the name that the item gave it, "a", but has the content of "b". A
        // refused redirection leaves nothing behind.
        Assert.Equal(arrives ? ["Temp/in/a=new"] : [], UserFiles());
    }

    [Fact]
    public void A_remote_service_cannot_give_addresses_on_this_machine()
    {
        var item = Publish(new(12, "Tower"));
        // Changed only after publishing, so the item still has addresses on the local server while
        // the service is now a remote one.
        Context.Services.WorkshopAddress = "https://workshop.example";
        Assert.IsType<ArgumentException>(AwaitError(Download(item)));
    }

    [Fact]
    public void Files_without_the_id_in_their_address_keep_the_whole_address()
    {
        var item = Publish(new(12, "Tower"), "a=1");
        // The addresses contain 12. As 13 isn't found in them, there is no part to cut off, and
        // scheme, host and port become folders, with "_" in place of the colon.
        item.Id = 13;
        Await(Download(item));
        Assert.Equal([$"http/127.0.0.1_{new Uri(Server.Address).Port}/files/12/a=1"], Data.Files("Temp/in"));
    }

    [Theory]
    [InlineData(100, 50, 100)]
    [InlineData(2560, 10, 640)]
    [InlineData(5000, 10, null)]
    public void Large_previews_are_scaled_down_or_left_out(int width, int height, int? shown)
    {
        var item = Publish(new(12, "Tower"));
        // Put returns the item's folder, where the server finds the preview. The content is PNG
        // despite the file's name. A width of 2560 is shown as 640, a quarter, while 5000 gives no
        // picture at all.
        File.WriteAllBytes(Path.Combine(Server.Items.Put(new(12, "Tower")), "thumbnail.jpg"), new Texture2D(width, height).ToPng());
        Assert.Equal(shown, Await(WorkshopPreview.Load(item.PreviewUrl, CancellationToken.None))?.Width);
    }
}
