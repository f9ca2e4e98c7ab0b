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
    private const string Group =
        "block.json={ \"Version\": \"1.5.0\", \"IsGroup\": true, \"Block\": { \"Children\": [{ \"Item\": {} }] } }";

    private static IEnumerable<string?> LooseLevels => Catalogue.MiscCampaign.AllLevels.Select(entry => entry.Name);

    private static Level Loose(string name) => Catalogue.GetCampaignLevel(Catalogue.MiscCampaign, name)!.Level!;

    private static Task<string> Install(WorkshopItem item, bool force = false, IWorkshopItem? installed = null) =>
        WorkshopUtils.Download(item, force, (_, _) => { }, installed);

    private string Answer(Task<string> install, bool yes)
    {
        See(Question);
        User.Click(yes ? GoogleIcons.check : GoogleIcons.clear);
        return Path.GetFileName(Finish(install));
    }

    private void OwnLevel(string name)
    {
        Data.With([.. new[] { LevelRecord, Tree, "mine.txt=mine" }.Select(file => $"Campaigns/Misc/{name}/{file}")]);
        Reload();
    }

    [Fact]
    public void Each_kind_is_stamped_and_appears_in_its_catalogue()
    {
        var stored = new StoredItem(1, "Tower") { TimeStamp = 77, Description = "2020-01-01T00:00:00", Tags = ["hard"] };
        Finish(Install(Offer(stored)));
        Finish(Install(Offer(stored with { Type = StoredItem.Block }, Group)));
        Finish(Install(Offer(stored with { Type = StoredItem.Campaign }, CampaignRecord, "A/" + LevelRecord, "A/" + Tree)));

        IWorkshopItem[] records = [Loose("Tower"), Context.Instance.GlobalBlockSource.Get("user_Tower")!, Catalogue.GetCampaign("Tower")!];
        Assert.All(records, record => Assert.Equal(
            (1, 77, "Ada", stored.Description, "hard"),
            (record.WorkshopId, record.Timestamp, record.Author, record.Description, record.Tags.Single())));
        Assert.Empty(Directory.GetFileSystemEntries(Data["Temp"]));
    }

    [Fact]
    public void No_keeps_the_own_level_and_yes_keeps_only_its_other_files()
    {
        OwnLevel("tower");
        OwnLevel("Tower (1)");
        var item = Offer(new(1, "Tower"));

        Assert.Equal("tower (2)", Answer(Install(item), yes: false), ignoreCase: true);
        Assert.Equal(-1, Loose("tower").WorkshopId);

        Assert.Equal("tower", Answer(Install(item), yes: true), ignoreCase: true);
        Assert.Equal(1, Loose("tower").WorkshopId);
        Assert.Contains("mine.txt=mine", Data.Files("Campaigns/Misc/tower"));
    }

    [Fact]
    public void Escape_at_the_question_ends_the_install()
    {
        OwnLevel("Tower");
        var before = UserFiles();
        var dialog = Page.SceneObject.AddComponent<WorkshopDownloadDialog>();
        var install = dialog.Download(Offer(new(1, "Tower")), forceOverride: false);
        See(Question);
        User.Press(KeyCode.Escape);
        Assert.False(Finish(install));
        Host.Step(1);
        Assert.Equal(before, UserFiles());
        Assert.DoesNotContain(User.Texts, text => text.Contains("ERROR"));
    }

    [Fact]
    public void Names_with_signs_that_mean_something_in_an_address_arrive_as_they_are()
    {
        string[] files = ["Pit #2 100%25/" + LevelRecord, "Pit #2 100%25/" + Tree, "Song #1 + ü.ogg=la", "a%2Fb.png=x"];
        Finish(Install(Offer(new(1, "Tour") { Type = StoredItem.Campaign }, [CampaignRecord, .. files])));
        Assert.Equal("Pit #2 100%25", Assert.Single(Catalogue.GetCampaign("Tour")!.AllLevels).Name);
        Assert.Empty(files[2..].Except(Data.Files("Campaigns/Tour")));
    }

    [Fact]
    public void An_update_replaces_the_shown_copy_and_asks_before_it_touches_own_work()
    {
        OwnLevel("Tower");
        Answer(Install(Offer(new(1, "Tower") { TimeStamp = 1 })), yes: false);

        var newer = Offer(new(1, "Tower") { TimeStamp = 2 });
        Finish(Install(newer, force: true, Loose("Tower (1)")));
        Assert.Equal((-1, 2), (Loose("Tower").Timestamp, Loose("Tower (1)").Timestamp));

        Assert.Equal("Tower (2)", Answer(Install(newer, force: true), yes: false));

        Catalogue.Save(Loose("Tower (1)"), refresh: true);
        Assert.Equal("Tower (3)", Answer(Install(newer, force: true, Loose("Tower (1)")), yes: false));
    }

    [Theory]
    [InlineData(StoredItem.Level, "Misc", "Tower")]
    [InlineData(StoredItem.Campaign, "Tower", "A")]
    public void An_item_that_was_deleted_has_its_times_back_and_another_of_its_name_has_none(int type, string campaign, string level)
    {
        string[] files = type == StoredItem.Level ? [] : [CampaignRecord, "A/" + LevelRecord, "A/" + Tree];
        Assert.Null(BestAfterInstalling(1));
        Progress().SetLevelTime(Progress().GetLevel(level)!, 5, 0);
        Assert.Equal(5, BestAfterInstalling(1));
        Delete();
        Context.Instance.GameProgressManager.Save();
        Context.Instance.GameProgressManager.Load();
        Assert.Equal(5, BestAfterInstalling(1));
        Delete();
        Assert.Null(BestAfterInstalling(2));

        CampaignProgressManager Progress() => Context.Instance.GameProgressManager.For(campaign);

        float? BestAfterInstalling(int item)
        {
            Finish(Install(Offer(new(item, "Tower") { Type = type }, files), force: true));
            return Progress().GetLevelResult(level)!.PersonalBest;
        }

        void Delete()
        {
            if (type == StoredItem.Level) Catalogue.Delete(Loose(level));
            else Catalogue.Delete(Catalogue.GetCampaign(campaign)!);
        }
    }

    [Fact]
    public void A_campaign_that_replaces_an_own_one_leaves_the_times_and_replays_of_its_other_levels()
    {
        Data.With("Campaigns/Tour/campaign.json={}", "Campaigns/Tour/A/level.json={}", "Campaigns/Tour/B/level.json={}");
        Reload();
        foreach (var level in Catalogue.GetCampaign("Tour")!.AllLevels)
        {
            Context.Instance.GameProgressManager.For("Tour").SetLevelTime(level, 5, 0);
            Data.With($"Replays/Tour_{level.Name}/personal_best.rpl=5");
        }

        Answer(Install(Offer(new(1, "Tour") { Type = StoredItem.Campaign }, CampaignRecord, "A/" + LevelRecord, "A/" + Tree)), yes: true);
        var progress = Context.Instance.GameProgressManager.For("Tour");
        Assert.Equal((null, 5), (progress.GetLevelResult("A")!.PersonalBest, progress.GetLevelResult("B")!.PersonalBest));
        Assert.Equal(["Tour_B/personal_best.rpl=5"], Data.Files("Replays"));
    }

    [Fact]
    public void A_campaign_named_like_the_loose_levels_leaves_them_alone()
    {
        OwnLevel("Mine");
        var item = Offer(new(1, "misc") { Type = StoredItem.Campaign }, CampaignRecord, "Mine/" + LevelRecord, "Mine/" + Tree);
        Assert.Equal("misc (1)", Path.GetFileName(Finish(Install(item))));
        Assert.Equal(["Mine"], LooseLevels);
    }

    [Theory]
    [InlineData("..")]
    [InlineData("")]
    [InlineData("a/b")]
    [InlineData("a\\b")]
    [InlineData("C:x")]
    [InlineData("COM1")]
    public void A_name_that_is_no_plain_folder_is_refused_before_anything_is_fetched(string name)
    {
        var item = Offer(new(1, name));
        Assert.IsType<ArgumentException>(Failure(Install(item)));
        Assert.Single(Server.Requests);
    }

    [Theory]
    [InlineData(Trouble.Missing, "[NotFound: 404]")]
    [InlineData(Trouble.Cut, "")]
    [InlineData(Trouble.Stall, "takes too long")]
    [InlineData(Trouble.Endless, "more than 64MB")]
    [InlineData(Trouble.Broken, "Workshop Item Corrupted")]
    public void A_failed_update_leaves_everything_as_it_was(Trouble trouble, string message)
    {
        Finish(Install(Offer(new(1, "Tower"))));
        var before = UserFiles();
        var item = Offer(new(1, "Tower") { TimeStamp = 5, Troubles = new() { ["block.json"] = trouble } });
        if (trouble == Trouble.Stall) WorkshopConnection.IdleTimeout = TimeSpan.FromSeconds(0.3);

        Assert.Contains(message, Failure(Install(item, force: true)).Message);
        Assert.Equal(before, UserFiles());
    }

    [Theory]
    [InlineData(StoredItem.Level, "level.json=[")]
    [InlineData(StoredItem.Level, LevelRecord)]
    [InlineData(StoredItem.Block, "block.json={ \"Version\": \"1.5.0\" }")]
    [InlineData(StoredItem.Campaign, "readme=hello")]
    [InlineData(StoredItem.Campaign, CampaignRecord)]
    public void What_could_not_be_loaded_is_not_installed(int type, string file)
    {
        LoggedErrors.Allow("Could not decode version");
        LoggedErrors.Allow("TempVersion");
        var failure = Failure(Install(Offer(new(1, "Bad") { Type = type }, file)));
        Assert.Equal("Workshop Item Corrupted", failure.Message);
        Assert.NotNull(failure.InnerException);
        Assert.Empty(UserFiles());
    }

    [Theory]
    [InlineData("A/block.json={ \"Item\": { \"Name\": \"root\" }, \"Children\": [")]
    [InlineData("A/level.json={ \"Version\"")]
    public void A_campaign_with_half_a_level_is_not_installed(string half)
    {
        LoggedErrors.Allow("Could not decode version");
        LoggedErrors.Allow("Cannot migrate misc level");
        string[] whole = ["A/" + LevelRecord, "A/" + Tree, "B/" + LevelRecord, "B/" + Tree];
        var files = whole.Where(file => file.Split('=')[0] != half.Split('=')[0]);
        var item = Offer(new(1, "Tour") { Type = StoredItem.Campaign }, [CampaignRecord, half, .. files]);
        Assert.Contains("Level [A]", Failure(Install(item)).InnerException!.Message);
        Assert.Empty(UserFiles());
    }

    [Fact]
    public void An_old_campaign_is_converted_whole_also_when_each_level_has_its_own_colours()
    {
        static string Old(int number)
        {
            var floors = Enumerable.Range(0, 4)
                .Select(i => $"{{\"Name\":\"Floor {i}\",\"Texture\":1,\"Color\":\"0x{number:X2}00{i:X2}\"}}");
            return $"Level {number}/info.json={{\"MediumColor\":\"0x112233\",\"Materials\":[{string.Join(',', floors)}]}}";
        }

        const int levels = 45;
        Finish(Install(Offer(new(1, "Tour") { Type = StoredItem.Campaign }, [CampaignRecord, .. Enumerable.Range(0, levels).Select(Old)])));
        Assert.Equal(levels, Catalogue.GetCampaign("Tour")!.AllLevels.Count);
    }

    [Fact]
    public void A_small_campaign_that_would_unfold_to_a_huge_one_is_refused()
    {
        // Indented so deeply, each of the numbers takes two thousand bytes.
        const int depth = 975;
        var deep = string.Concat(Enumerable.Repeat("{\"X\":", depth)) + $"[{string.Join(',', new int[20_000])}]" + new string('}', depth);
        string[] levels = ["A", "B"];
        var files = levels.SelectMany(level => new[] { $"{level}/level.json={{\"X\":{deep}}}", $"{level}/{Tree}" });
        var failure = Failure(Install(Offer(new(1, "Deep") { Type = StoredItem.Campaign }, [CampaignRecord, .. files])));
        Assert.IsType<NoRoomException>(failure.InnerException);
        Assert.Empty(UserFiles());
    }

    [Fact]
    public void A_second_install_does_not_disturb_the_first()
    {
        var tower = Offer(new(1, "Tower"));
        var bridge = Offer(new(2, "Bridge"));
        var first = Install(tower);
        Assert.IsType<InvalidOperationException>(Failure(Install(bridge)));
        Finish(first);
        Finish(Install(bridge));
        Assert.Equal(["Bridge", "Tower"], LooseLevels);
    }

    [Fact]
    public void The_samples_of_each_kind_and_age_install()
    {
        Samples.Write(Server.Items);
        foreach (var name in new[] { "Tower", "Pillar", "Grand Tour", "Unmeasured", "Old Timer" })
            Finish(Install(Finish(Client.GetById((ulong)Server.Items.All.First(item => item.Name == name).Id))));

        Assert.Equal(["Old Timer", "Tower", "Unmeasured"], LooseLevels);
        Assert.True(File.Exists(Data["Campaigns/Misc/Old Timer/block.json"]));
        Assert.Equal(2, Catalogue.GetCampaign("Grand Tour")!.ChapterLevels.Count);
        Assert.NotNull(Context.Instance.GlobalBlockSource.Get("user_Pillar"));
    }
}
