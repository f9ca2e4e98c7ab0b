/*
 * Installs items from a local test server into the user's data folder and checks the files, the
 * catalogues, the progress and the questions on the way. Install runs the whole path: it fetches
 * the item, checks it, asks if something would be lost, and puts it in its place. Loose levels go
 * to the "Misc" campaign, blocks to the global block source, and campaigns to folders of their
 * own. A task that meets the question waits for an answer, so these tests start it, answer through
 * User and only then await it. Comparing UserFiles before and after shows that a failed or
 * cancelled install left no trace.
 */
using Rollendra.Engine.Input;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Workshop;
using Rollendra.Tools.WorkshopServer;
using Xunit;

namespace Rollendra.Game.Tests.Workshop;

public sealed class InstallTests : WorkshopTest
{
    private const string Question = "DO YOU WANT TO OVERRIDE IT?";
    /// <summary>
    /// A small block record that the installer accepts: it has a version and a group with one
    /// child.
    /// </summary>
    private const string Group =
        "block.json={ \"Version\": \"1.5.0\", \"IsGroup\": true, \"Block\": { \"Children\": [{ \"Item\": {} }] } }";

    /// <summary>
    /// Evaluated anew at each use, so it shows the catalogue after the latest install.
    /// </summary>
    private static IEnumerable<string?> LooseLevels => Catalogue.MiscCampaign.AllLevels.Select(entry => entry.Name);

    private static Level LooseLevel(string name) => Catalogue.GetCampaignLevel(Catalogue.MiscCampaign, name)!.Level!;

    /// <param name="force">Replaces a copy of the item without a question, unless the user has changed it.</param>
    private static Task<string> Install(WorkshopItem item, bool force = false, IWorkshopItem? installed = null) =>
        WorkshopUtils.Download(item, force, (_, _) => { }, installed);

    /// <summary>
    /// Puts the campaign's own record before the given files and always uses the id 1.
    /// </summary>
    private Task<string> InstallCampaign(string name, params string[] files) =>
        Install(Publish(new(1, name) { Type = StoredItem.Campaign }, [CampaignRecord, .. files]));

    /// <summary>Answers whether to replace the existing item. Returns the folder's name.</summary>
    private string AnswerAndGetName(Task<string> install, bool replace)
    {
        // The buttons only exist once the question is shown, and the install can't end before it's
        // answered. Awaiting the task first would block the test.
        WaitFor(Question);
        User.Click(replace ? GoogleIcons.check : GoogleIcons.clear);
        return Path.GetFileName(Await(install));
    }

    private void AddOwnLevel(string name)
    {
        // Written straight to disk, without workshop data, so it counts as the user's own work,
        // with a WorkshopId of -1. The catalogues have to be reloaded to notice it. "mine.txt"
        // shows later whether the folder was emptied.
        Data.WithFiles([.. LevelFiles($"Campaigns/Misc/{name}"), $"Campaigns/Misc/{name}/mine.txt=mine"]);
        ReloadCatalogues();
    }

    [Fact]
    public void Installed_items_get_their_workshop_data_and_are_listed()
    {
        // The description must not be taken for a date.
        var stored = new StoredItem(1, "Tower") { TimeStamp = 77, Description = "2020-01-01T00:00:00", Tags = ["hard"] };
        Await(Install(Publish(stored)));
        Await(Install(Publish(stored with { Type = StoredItem.Block }, Group)));
        Await(Install(Publish(stored with { Type = StoredItem.Campaign }, [CampaignRecord, .. LevelFiles("A")])));

        // The same name can be used three times, because level, block and campaign are kept in
        // different places.
        IWorkshopItem[] records =
            [LooseLevel("Tower"), Context.Instance.GlobalBlockSource.Get("user_Tower")!, Catalogue.GetCampaign("Tower")!];
        Assert.All(records, record => Assert.Equal(
            (1, 77, "Ada", stored.Description, "hard"),
            (record.WorkshopId, record.Timestamp, record.Author, record.Description, record.Tags.Single())));
        // The install must also clear away its temporary files.
        Assert.Empty(Directory.GetFileSystemEntries(Data["Temp"]));
    }

    [Fact]
    public void An_existing_level_is_only_replaced_after_a_question()
    {
        AddOwnLevel("tower");
        AddOwnLevel("Tower (1)");
        var item = Publish(new(1, "Tower"));

        // "Tower" counts as taken by "tower", since case is ignored, and "(1)" is taken too, so
        // the copy gets the next free number, 2.
        Assert.Equal("tower (2)", AnswerAndGetName(Install(item), replace: false), ignoreCase: true);
        Assert.Equal(-1, LooseLevel("tower").WorkshopId);

        Assert.Equal("tower", AnswerAndGetName(Install(item), replace: true), ignoreCase: true);
        Assert.Equal(1, LooseLevel("tower").WorkshopId);
        Assert.Contains("mine.txt=mine", Data.Files("Campaigns/Misc/tower")); // Files that the new version lacks stay.
    }

    [Fact]
    public void Escape_cancels_the_install_at_the_question()
    {
        AddOwnLevel("Tower");
        var before = UserFiles();
        var dialog = Page.SceneObject.AddComponent<WorkshopDownloadDialog>();
        var install = dialog.Download(Publish(new(1, "Tower")), forceOverride: false);

        WaitFor(Question);
        User.Press(KeyCode.Escape);
        // Cancelling gives false and not an exception.
        Assert.False(Await(install));
        // Leaves time for an error message to appear, which the last assert would then find.
        Host.Step(1);

        Assert.Equal(before, UserFiles());
        Assert.DoesNotContain(User.Texts, text => text.Contains("ERROR"));
    }

    [Fact]
    public void Names_can_contain_characters_with_a_meaning_in_addresses()
    {
        // These names must come back letter by letter. If "%2F" were decoded once too often,
        // "a%2Fb.png" would turn into a file "b.png" in a folder "a".
        string[] files = [.. LevelFiles("Pit #2 100%25"), "Song #1 + ü.ogg=la", "a%2Fb.png=x"];
        Await(InstallCampaign("Tour", files));
        Assert.Equal("Pit #2 100%25", Assert.Single(Catalogue.GetCampaign("Tour")!.AllLevels).Name);
        Assert.Empty(files[2..].Except(Data.Files("Campaigns/Tour")));
    }

    [Fact]
    public void An_update_only_asks_before_it_replaces_work_of_the_user()
    {
        AddOwnLevel("Tower");
        AnswerAndGetName(Install(Publish(new(1, "Tower") { TimeStamp = 1 })), replace: false);

        var newer = Publish(new(1, "Tower") { TimeStamp = 2 });
        // With force and the installed copy given, no question comes, so the task can be awaited
        // directly. Only "Tower (1)" gets the new time stamp 2; the user's "Tower" keeps -1.
        Await(Install(newer, force: true, LooseLevel("Tower (1)")));
        Assert.Equal((-1, 2), (LooseLevel("Tower").Timestamp, LooseLevel("Tower (1)").Timestamp));

        // This would replace "Tower", the user's own.
        Assert.Equal("Tower (2)", AnswerAndGetName(Install(newer, force: true), replace: false));

        // Changes the copy.
        Catalogue.Save(LooseLevel("Tower (1)"), refresh: true);
        // The same call as the first update, but the copy has been changed since. Now force isn't
        // enough: the question comes, and the answer no makes another copy.
        Assert.Equal("Tower (3)", AnswerAndGetName(Install(newer, force: true, LooseLevel("Tower (1)")), replace: false));
    }

    [Theory]
    [InlineData(StoredItem.Level, "Misc", "Tower")]
    [InlineData(StoredItem.Campaign, "Tower", "A")]
    public void Best_times_return_when_a_deleted_item_is_installed_again(int type, string campaign, string level)
    {
        // A first install has no best time. It's set to 5, survives a second install over the
        // first, and then a deletion followed by saving and loading the progress.
        Assert.Null(InstallAndGetBestTime(id: 1));
        Progress().SetLevelTime(Progress().GetLevel(level)!, 5, 0);
        Assert.Equal(5, InstallAndGetBestTime(id: 1));
        Delete();

        // Like a new start of the game.
        Context.Instance.GameProgressManager.Save();
        Context.Instance.GameProgressManager.Load();
        Assert.Equal(5, InstallAndGetBestTime(id: 1));
        Delete();
        // The name is the same but the id isn't, so the times belong to another item and must not
        // come back.
        Assert.Null(InstallAndGetBestTime(id: 2));

        // Asks the manager each time, so that no object from before a load or an install is used.
        CampaignProgressManager Progress() => Context.Instance.GameProgressManager.For(campaign);

        float? InstallAndGetBestTime(int id)
        {
            // A level is published with the default files and appears in "Misc" under the item's
            // name. For a campaign the time is measured on its level "A".
            var item = Publish(new(id, "Tower") { Type = type }, type == StoredItem.Level ? [] : [CampaignRecord, .. LevelFiles("A")]);
            Await(Install(item, force: true));
            return Progress().GetLevelResult(level)!.PersonalBest;
        }

        void Delete()
        {
            if (type == StoredItem.Level) Catalogue.Delete(LooseLevel(level));
            else Catalogue.Delete(Catalogue.GetCampaign(campaign)!);
        }
    }

    [Fact]
    public void Replacing_a_campaign_keeps_the_results_of_its_other_levels()
    {
        // The user's campaign has the levels A and B, each with a time and a replay. The new
        // version only brings A.
        Data.WithFiles("Campaigns/Tour/campaign.json={}", "Campaigns/Tour/A/level.json={}", "Campaigns/Tour/B/level.json={}");
        ReloadCatalogues();
        foreach (var level in Catalogue.GetCampaign("Tour")!.AllLevels)
        {
            Context.Instance.GameProgressManager.For("Tour").SetLevelTime(level, 5, 0);
            Data.WithFiles($"Replays/Tour_{level.Name}/personal_best.rpl=5");
        }

        AnswerAndGetName(InstallCampaign("Tour", LevelFiles("A")), replace: true);
        var progress = Context.Instance.GameProgressManager.For("Tour");
        // A has been replaced, so its time and replay no longer fit and are removed. B isn't part
        // of the new version and keeps both.
        Assert.Equal((null, 5), (progress.GetLevelResult("A")!.PersonalBest, progress.GetLevelResult("B")!.PersonalBest));
        Assert.Equal(["Tour_B/personal_best.rpl=5"], Data.Files("Replays"));
    }

    [Fact]
    public void A_campaign_named_misc_does_not_replace_the_loose_levels()
    {
        AddOwnLevel("Mine");
        // "misc" differs from the folder of the loose levels only in case. It gets a number at
        // once, without the question that other existing campaigns cause.
        var folder = Await(InstallCampaign("misc", LevelFiles("Mine")));
        Assert.Equal("misc (1)", Path.GetFileName(folder));
        Assert.Equal(["Mine"], LooseLevels);
    }

    /// <summary>
    /// The names would lead to another folder, are empty, or stand for a drive or a device on
    /// Windows.
    /// </summary>
    [Theory]
    [InlineData("..")]
    [InlineData("")]
    [InlineData("a/b")]
    [InlineData("a\\b")]
    [InlineData("C:x")]
    [InlineData("COM1")]
    public void Items_whose_name_cannot_be_a_folder_are_not_downloaded(string name)
    {
        var item = Publish(new(1, name));
        Assert.IsType<ArgumentException>(AwaitError(Install(item)));

        // for the item's record
        Assert.Single(Server.Requests);
    }

    [Theory]
    [InlineData(Trouble.Missing, "[NotFound: 404]")]
    [InlineData(Trouble.Cut, "")]
    [InlineData(Trouble.Stall, "takes too long")]
    [InlineData(Trouble.Endless, "more than 64MB")]
    [InlineData(Trouble.Broken, "Workshop Item Corrupted")]
    public void A_failed_update_changes_no_files(Trouble trouble, string message)
    {
        Await(Install(Publish(new(1, "Tower"))));
        var before = UserFiles();
        // Only "block.json" fails. The update must not put the other files in place either, since
        // old and new files would then be mixed.
        var item = Publish(new(1, "Tower") { TimeStamp = 5, Troubles = new() { ["block.json"] = trouble } });
        if (trouble == Trouble.Stall) WorkshopConnection.IdleTimeout = TimeSpan.FromSeconds(0.3);

        Assert.Contains(message, AwaitError(Install(item, force: true)).Message);
        Assert.Equal(before, UserFiles());
    }

    [Theory]
    [InlineData(StoredItem.Level, "level.json=[")]
    [InlineData(StoredItem.Level, LevelRecord)] // has no blocks
    [InlineData(StoredItem.Block, "block.json={ \"Version\": \"1.5.0\" }")]
    [InlineData(StoredItem.Campaign, "readme=hello")]
    [InlineData(StoredItem.Campaign, CampaignRecord)] // has no levels
    public void Unreadable_items_are_not_installed(int type, string file)
    {
        LoggedErrors.Allow("Could not decode version");
        LoggedErrors.Allow("TempVersion");
        var failure = AwaitError(Install(Publish(new(1, "Bad") { Type = type }, file)));
        // The user gets the same message for all kinds of damage; the actual cause is kept as the
        // inner exception.
        Assert.Equal("Workshop Item Corrupted", failure.Message);
        Assert.NotNull(failure.InnerException);
        Assert.Empty(UserFiles());
    }

    [Theory]
    [InlineData("A/block.json={ \"Item\": { \"Name\": \"root\" }, \"Children\": [")]
    [InlineData("A/level.json={ \"Version\"")]
    public void A_campaign_with_an_incomplete_file_is_not_installed(string incomplete)
    {
        LoggedErrors.Allow("Could not decode version");
        LoggedErrors.Allow("Cannot migrate misc level");
        string[] complete = [.. LevelFiles("A"), .. LevelFiles("B")];
        // Takes out the complete file with the same path, so that the incomplete one replaces it
        // and doesn't come twice.
        var files = complete.Where(file => file.Split('=')[0] != incomplete.Split('=')[0]);
        var error = AwaitError(InstallCampaign("Tour", [incomplete, .. files]));
        // The error must name the damaged level. The complete level B doesn't save the campaign:
        // nothing is installed.
        Assert.Contains("Level [A]", error.InnerException!.Message);
        Assert.Empty(UserFiles());
    }

    [Fact]
    public void Large_old_campaigns_are_converted()
    {
        // Each floor needs a checkered picture, which counts like ten files. An install may convert more than the 2000 files of a start.
        static string OldLevel(int number)
        {
            // Level and floor number are both part of the colour, such as 0x0A0002 for floor 2 of
            // level 10, so no two floors can share a picture.
            var floors = Enumerable.Range(0, 4)
                .Select(i => $"{{\"Name\":\"Floor {i}\",\"Texture\":1,\"Color\":\"0x{number:X2}00{i:X2}\"}}");
            return $"Level {number}/info.json={{\"MediumColor\":\"0x112233\",\"Materials\":[{string.Join(',', floors)}]}}";
        }

        // 45 levels with 4 floors need 180 pictures, which alone count as 1800 files.
        const int levels = 45;
        Await(InstallCampaign("Tour", [.. Enumerable.Range(0, levels).Select(OldLevel)]));
        Assert.Equal(levels, Catalogue.GetCampaign("Tour")!.AllLevels.Count);
    }

    [Fact]
    public void A_campaign_that_would_become_huge_when_saved_is_refused()
    {
        // When saved, each number has a line that is indented by two thousand spaces. That makes 40 MB a level, but items can only have 64.
        const int depth = 975;
        // The numbers lie inside 976 objects and one array. At two spaces each that is an indent
        // of 1954, and 20,000 such lines make about 39 MB. Without line breaks the same data takes
        // less than 50 KB, so the download itself is small.
        var deep = string.Concat(Enumerable.Repeat("{\"X\":", depth)) + $"[{string.Join(',', new int[20_000])}]" + new string('}', depth);
        // One level of this size would still fit into the 64 MB; the two together don't.
        string[] levels = ["A", "B"];
        var files = levels.SelectMany(level => new[] { $"{level}/level.json={{\"X\":{deep}}}", $"{level}/{Tree}" });

        var error = AwaitError(InstallCampaign("Deep", [.. files]));
        Assert.IsType<NoRoomException>(error.InnerException);
        Assert.Empty(UserFiles());
    }

    [Fact]
    public void Only_one_item_can_be_installed_at_a_time()
    {
        var tower = Publish(new(1, "Tower"));
        var bridge = Publish(new(2, "Bridge"));
        // Not awaited yet, so the first install is still running when the second one is tried.
        // Once it has ended, the same second item goes through.
        var first = Install(tower);
        Assert.IsType<InvalidOperationException>(AwaitError(Install(bridge)));
        Await(first);
        Await(Install(bridge));
        Assert.Equal(["Bridge", "Tower"], LooseLevels);
    }

    [Fact]
    public void The_sample_items_can_be_installed()
    {
        Samples.Write(Server.Items);
        foreach (var name in new[] { "Tower", "Pillar", "Grand Tour", "Unmeasured", "Old Timer" })
        {
            var id = Server.Items.All.First(sample => sample.Name == name).Id;
            // Fetches the item through the client, as the samples are written to the server
            // directly and not by Publish.
            var item = Await(Client.GetById((ulong)id));
            Await(Install(item));
        }

        // Three of the five samples are levels. "Grand Tour" becomes a campaign and "Pillar" a
        // block, so they are looked up separately below.
        Assert.Equal(["Old Timer", "Tower", "Unmeasured"], LooseLevels);
        Assert.True(File.Exists(Data["Campaigns/Misc/Old Timer/block.json"])); // converted from the old "blocks.json"
        Assert.Equal(2, Catalogue.GetCampaign("Grand Tour")!.ChapterLevels.Count);
        Assert.NotNull(Context.Instance.GlobalBlockSource.Get("user_Pillar"));
    }
}
