using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Xunit;

namespace Rollendra.Game.Tests.Data;

public sealed class LevelHistoryTests : ScreenTest
{
    private const string Replays = "latest.rpl mine.rpl personal_best.rpl";

    private static LevelManager Catalogue => Context.Instance.LevelManager;

    private static Campaign Loose => Catalogue.MiscCampaign;

    /// <summary>A level's best time, whether it's unlocked, and its replays.</summary>
    private static string HistoryOf(string campaign, string level)
    {
        var progress = Context.Instance.GameProgressManager.For(campaign);
        var result = progress.GetLevelResult(level)!;
        var folder = RecordReplaySystem.GetFolderFor(Catalogue.GetCampaign(campaign)!, progress.GetLevel(level)!.Level!);
        string[] replays = Directory.Exists(folder) ? [.. Directory.GetFiles(folder).Select(file => Path.GetFileName(file)).Order()] : [];
        return $"{result.PersonalBest} {(progress.GetUnlocked(level) ? "open " : "")}{string.Join(' ', replays)}".Trim();
    }

    private void Race(string campaign, string level, float time, string replays = Replays)
    {
        var progress = Context.Instance.GameProgressManager.For(campaign);
        progress.SetLevelTime(progress.GetLevel(level)!, time, 0);
        progress.UnlockLevel(level);
        Data.With([.. replays.Split(' ').Select(file => $"Replays/{campaign}_{level}/{file}={time}")]);
    }

    private void Put(params string[] files)
    {
        Data.With([.. files.Select(file => $"Campaigns/{file}")]);
        Catalogue.Reload();
    }

    [Fact]
    public void A_level_made_in_a_deleted_ones_place_has_no_history_but_named_replays_stay()
    {
        for (var time = 1; time <= 2; time++)
        {
            var level = Catalogue.CreateLevel(Loose).Level;
            Assert.DoesNotContain("open", HistoryOf("Misc", "New Level"));
            Race("Misc", "New Level", time, Replays + " ghost.rpl");
            Catalogue.Delete(level);
        }

        Catalogue.CreateLevel(Loose);
        Assert.Equal("ghost (1).rpl ghost (2).rpl mine.rpl", HistoryOf("Misc", "New Level"));
        Assert.Equal("1", File.ReadAllText(Data["Replays/Misc_New Level/ghost (1).rpl"]));
    }

    [Fact]
    public void A_renamed_level_takes_its_history_along()
    {
        Put("Misc/Tower/level.json={}");
        Race("Misc", "Tower", 9);
        Catalogue.Delete(Loose.AllLevels[0].Level!);

        var level = Catalogue.CreateLevel(Loose).Level;
        Race("Misc", "New Level", 12);
        Catalogue.RenameLevel(level, "Tower", refresh: true);
        Catalogue.CreateLevel(Loose);
        Assert.Equal("", HistoryOf("Misc", "New Level"));
        Assert.Equal("12 open latest.rpl mine (1).rpl mine.rpl personal_best.rpl", HistoryOf("Misc", "Tower"));
    }

    /// <summary>Where file names ignore letter case, both names lead to the same folder for replays.</summary>
    [Fact]
    public void A_level_that_gets_a_deleted_ones_name_in_other_letters_has_its_own_replays()
    {
        Put("Misc/Tower/level.json={}", "Misc/Yard/level.json={}");
        Race("Misc", "Tower", 9);
        Race("Misc", "Yard", 12);
        Catalogue.Delete(Loose.AllLevels[0].Level!);
        Catalogue.RenameLevel(Loose.AllLevels[0].Level!, "tower", refresh: true);
        Assert.Equal("12", File.ReadAllText(Data["Replays/Misc_tower/personal_best.rpl"]));
    }

    [Fact]
    public void A_renamed_campaign_takes_its_history_along_and_a_deleted_one_that_is_brought_back_has_its_own()
    {
        const string record = """{"Chapters":[{"Name":"First","Levels":[{"Name":"a"}]},{"Name":"Second","Levels":[{"Name":"b"}]}]}""";
        string[] files = ["Trip/campaign.json=" + record, "Trip/a/level.json={}", "Trip/b/level.json={}"];
        Put(files);
        Race("Trip", "a", 5);
        Catalogue.RenameCampaign(Catalogue.GetCampaign("Trip")!, "Tour");
        Put(files);
        Assert.Equal(("5 open " + Replays, ""), (HistoryOf("Tour", "a"), HistoryOf("Trip", "a")));
        Assert.True(Context.Instance.GameProgressManager.For("Tour").IsChapterUnlocked("Second"));

        Race("Trip", "a", 6);
        Catalogue.Delete(Catalogue.GetCampaign("Trip")!);
        Put(files);
        Assert.Equal("6 open " + Replays, HistoryOf("Trip", "a"));
    }

    [Theory]
    [InlineData("Trip")]
    [InlineData("Tour")]
    public void A_level_that_is_mended_has_its_history_also_in_a_campaign_that_was_renamed_meanwhile(string name)
    {
        LoggedErrors.Expect("Cannot load Level");
        Put("Trip/campaign.json={}", "Trip/a/level.json={}");
        Race("Trip", "a", 5);
        Put("Trip/a/level.json={");
        if (name != "Trip") Catalogue.RenameCampaign(Catalogue.GetCampaign("Trip")!, name);
        Put($"{name}/a/level.json={{}}");
        Assert.Equal("5 open " + Replays, HistoryOf(name, "a"));
    }

    /// <summary>For a while, the campaign is a symbolic link. The game doesn't follow links, because they could lead anywhere.</summary>
    [Fact]
    public void A_campaign_that_cannot_be_read_for_a_while_keeps_its_history()
    {
        if (OperatingSystem.IsWindows()) return;
        LoggedErrors.Expect("Cannot load Campaign [Trip]");
        Put("Trip/campaign.json={}", "Trip/a/level.json={}");
        Race("Trip", "a", 5);
        Directory.Move(Data["Campaigns/Trip"], Data["Elsewhere"]);
        Directory.CreateSymbolicLink(Data["Campaigns/Trip"], Data["Elsewhere"]);
        Catalogue.Reload();
        Assert.Null(Catalogue.GetCampaign("Trip"));

        File.Delete(Data["Campaigns/Trip"]);
        Directory.Move(Data["Elsewhere"], Data["Campaigns/Trip"]);
        Catalogue.Reload();
        Assert.Equal("5 open " + Replays, HistoryOf("Trip", "a"));
    }

    [Fact]
    public void A_newcomer_that_takes_a_shown_name_leaves_the_history_to_its_owner()
    {
        Put("Colors (1)/campaign.json={}", "Colors (1)/a/level.json={}");
        Race("Colors (1)", "a", 5);
        Put("Colors/campaign.json={}", "Colors/a/level.json={}");
        Assert.Equal(("", "5 open " + Replays), (HistoryOf("Colors (1)", "a"), HistoryOf("Colors (2)", "a")));
    }

    [Fact]
    public void A_new_level_leaves_alone_the_replays_of_another_whose_names_join_to_the_same()
    {
        Put("A_B/campaign.json={}", "A_B/C/level.json={}");
        Race("A_B", "C", 5);
        Put("A/campaign.json={}", "A/B_C/level.json={}");
        Assert.Equal("5 open " + Replays, HistoryOf("A_B", "C"));
    }

    [Fact]
    public void What_was_forgotten_stays_so_after_the_next_start()
    {
        Race("Misc", Catalogue.CreateLevel(Loose).Level.Name!, 5);
        Context.Instance.GameProgressManager.Save();
        Catalogue.Delete(Loose.AllLevels[0].Level!);
        Catalogue.CreateLevel(Loose);
        Host.Step(1);
        Context.Instance.GameProgressManager.Load();
        Assert.Null(Context.Instance.GameProgressManager.For("Misc").GetLevelResult("New Level")!.PersonalBest);
    }
}
