/*
 * Checks that best times, unlocked levels and replays stay with the right level when levels and
 * campaigns are deleted, renamed, broken or restored. AddFiles writes campaigns and reloads the
 * catalogue, AddHistory then gives a loaded level its time and replays, and HistoryOf sums them up
 * as text. Catalogue and progress are those of the running game in Context, so each step builds on
 * the state that the last one left.
 */
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Xunit;

namespace Rollendra.Game.Tests.Data;

public sealed class LevelHistoryTests : ScreenTest
{
    /// <summary>A player chose the name "mine.rpl", so that replay is never deleted. The others have names that the game gives.</summary>
    private const string Replays = "latest.rpl mine.rpl personal_best.rpl";

    private static LevelManager Catalogue => Context.Instance.LevelManager;

    private static Campaign Loose => Catalogue.MiscCampaign;

    /// <summary>
    /// Looked up at each use, so it is another level once the first has been deleted.
    /// </summary>
    private static Level FirstLooseLevel => Loose.AllLevels[0].Level!;

    /// <summary>A level's best time, "unlocked" if it is, and its replays, such as "5 unlocked latest.rpl".</summary>
    private static string HistoryOf(string campaign, string level)
    {
        var progress = Context.Instance.GameProgressManager.For(campaign);
        var result = progress.GetLevelResult(level)!;
        var folder = RecordReplaySystem.GetFolderFor(Catalogue.GetCampaign(campaign)!, progress.GetLevel(level)!.Level!);
        // A level without a folder for replays counts as one without replays.
        string[] replays = Directory.Exists(folder) ? [.. Directory.GetFiles(folder).Select(file => Path.GetFileName(file)).Order()] : [];
        // A level with no time, not unlocked and without replays gives an empty text, which the
        // tests use for "no history".
        return $"{result.PersonalBest} {(progress.GetUnlocked(level) ? "unlocked " : "")}{string.Join(' ', replays)}".Trim();
    }

    private void AddHistory(string campaign, string level, float time, string replays = Replays)
    {
        var progress = Context.Instance.GameProgressManager.For(campaign);
        progress.SetLevelTime(progress.GetLevel(level)!, time, 0);
        progress.UnlockLevel(level);
        // Each replay contains its time as text, which tells later whose replay it is.
        Data.WithFiles([.. replays.Split(' ').Select(file => $"Replays/{campaign}_{level}/{file}={time}")]);
    }

    private void AddFiles(params string[] files)
    {
        // Files that exist are overwritten, which is how tests break and repair a level.
        Data.WithFiles([.. files.Select(file => $"Campaigns/{file}")]);
        Catalogue.Reload();
    }

    [Fact]
    public void A_new_level_gets_only_the_named_replays_of_a_deleted_one_with_its_name()
    {
        // Both rounds use the same name and folder. The second "mine.rpl" therefore replaces the
        // first, while each "ghost.rpl" gets a number of its own.
        for (var time = 1; time <= 2; time++)
        {
            var level = Catalogue.CreateLevel(Loose).Level;
            Assert.DoesNotContain("unlocked", HistoryOf("Misc", "New Level"));
            AddHistory("Misc", "New Level", time, replays: Replays + " ghost.rpl");
            Catalogue.Delete(level);
        }

        Catalogue.CreateLevel(Loose);

        // The new level would use a "ghost.rpl", so the old ones have got numbers.
        Assert.Equal("ghost (1).rpl ghost (2).rpl mine.rpl", HistoryOf("Misc", "New Level"));
        // The number 1 belongs to the level deleted first, whose time was 1.
        Assert.Equal("1", File.ReadAllText(Data["Replays/Misc_New Level/ghost (1).rpl"]));
    }

    [Fact]
    public void A_renamed_level_keeps_its_history()
    {
        AddFiles("Misc/Tower/level.json={}");
        AddHistory("Misc", "Tower", 9);
        Catalogue.Delete(FirstLooseLevel);

        var level = Catalogue.CreateLevel(Loose).Level;
        AddHistory("Misc", "New Level", 12);
        // Tower's folder still has the "mine.rpl" of the deleted level, so the two must be kept
        // side by side under different names.
        Catalogue.RenameLevel(level, "Tower", refresh: true);
        // A level that takes the name just given up must start with nothing.
        Catalogue.CreateLevel(Loose);
        Assert.Equal("", HistoryOf("Misc", "New Level"));

        // One "mine" is left from the deleted level.
        Assert.Equal("12 unlocked latest.rpl mine (1).rpl mine.rpl personal_best.rpl", HistoryOf("Misc", "Tower"));
    }

    /// <summary>Where file names ignore letter case, "Tower" and "tower" have the same folder for replays.</summary>
    [Fact]
    public void A_level_with_a_deleted_ones_name_in_another_letter_case_keeps_its_replays()
    {
        AddFiles("Misc/Tower/level.json={}", "Misc/Yard/level.json={}");
        AddHistory("Misc", "Tower", 9);
        AddHistory("Misc", "Yard", 12);
        Catalogue.Delete(FirstLooseLevel); // Now Yard is the first.
        Catalogue.RenameLevel(FirstLooseLevel, "tower", refresh: true);
        // The 12 shows that Yard's replay is there, neither removed nor mixed up with the 9 of the
        // deleted Tower.
        Assert.Equal("12", File.ReadAllText(Data["Replays/Misc_tower/personal_best.rpl"]));
    }

    [Fact]
    public void A_campaign_keeps_its_history_when_it_is_renamed_or_deleted_and_restored()
    {
        const string record = """{"Chapters":[{"Name":"First","Levels":[{"Name":"a"}]},{"Name":"Second","Levels":[{"Name":"b"}]}]}""";
        string[] files = ["Trip/campaign.json=" + record, "Trip/a/level.json={}", "Trip/b/level.json={}"];
        AddFiles(files);
        AddHistory("Trip", "a", 5);
        // The history has to move with the campaign, because another one takes the old name next
        // and must start empty.
        Catalogue.RenameCampaign(Catalogue.GetCampaign("Trip")!, "Tour");
        AddFiles(files); // Another campaign with the old name.
        Assert.Equal(("5 unlocked " + Replays, ""), (HistoryOf("Tour", "a"), HistoryOf("Trip", "a")));
        // The time in the first chapter had unlocked the second, and that must survive the new
        // name.
        Assert.True(Context.Instance.GameProgressManager.For("Tour").IsChapterUnlocked("Second"));

        AddHistory("Trip", "a", 6);
        // Unlike a single deleted level, a deleted campaign gets its times back when its files
        // return.
        Catalogue.Delete(Catalogue.GetCampaign("Trip")!);
        AddFiles(files); // Restores it.
        Assert.Equal("6 unlocked " + Replays, HistoryOf("Trip", "a"));
    }

    [Theory]
    [InlineData("Trip")]
    [InlineData("Tour")]
    public void A_repaired_level_has_its_history_even_if_its_campaign_was_renamed_meanwhile(string name)
    {
        LoggedErrors.Expect("Cannot load Level");
        AddFiles("Trip/campaign.json={}", "Trip/a/level.json={}");
        AddHistory("Trip", "a", 5);
        // The broken level is missing from the catalogue now, so a renaming has to carry along the
        // history of a level it can't see.
        AddFiles("Trip/a/level.json={");
        if (name != "Trip") Catalogue.RenameCampaign(Catalogue.GetCampaign("Trip")!, name);
        AddFiles($"{name}/a/level.json={{}}");
        Assert.Equal("5 unlocked " + Replays, HistoryOf(name, "a"));
    }

    /// <summary>For a while, the campaign is a symbolic link. The game doesn't follow links, because they could lead anywhere.</summary>
    [Fact]
    public void A_campaign_that_cannot_be_read_for_a_while_keeps_its_history()
    {
        // On Windows, creating a symbolic link usually needs special rights.
        if (OperatingSystem.IsWindows()) return;
        LoggedErrors.Expect("Cannot load Campaign [Trip]");
        AddFiles("Trip/campaign.json={}", "Trip/a/level.json={}");
        AddHistory("Trip", "a", 5);
        Directory.Move(Data["Campaigns/Trip"], Data["Elsewhere"]);
        Directory.CreateSymbolicLink(Data["Campaigns/Trip"], Data["Elsewhere"]);
        Catalogue.Reload();
        Assert.Null(Catalogue.GetCampaign("Trip"));

        // Removes the link itself, not the folder it points to.
        File.Delete(Data["Campaigns/Trip"]);
        Directory.Move(Data["Elsewhere"], Data["Campaigns/Trip"]);
        Catalogue.Reload();
        Assert.Equal("5 unlocked " + Replays, HistoryOf("Trip", "a"));
    }

    [Fact]
    public void A_campaign_keeps_its_history_when_it_gets_another_number()
    {
        AddFiles("Colors (1)/campaign.json={}", "Colors (1)/a/level.json={}");
        AddHistory("Colors (1)", "a", 5);
        // The built-in "Colors" keeps its name, so the new folder becomes "Colors (1)" and the
        // older one moves up to "Colors (2)". The history must follow the folder, not the name.
        AddFiles("Colors/campaign.json={}", "Colors/a/level.json={}");
        Assert.Equal(("", "5 unlocked " + Replays), (HistoryOf("Colors (1)", "a"), HistoryOf("Colors (2)", "a")));
    }

    [Fact]
    public void Replays_are_kept_when_a_new_level_shares_their_folder()
    {
        // The folder of both is "A_B_C".
        AddFiles("A_B/campaign.json={}", "A_B/C/level.json={}");
        AddHistory("A_B", "C", 5);
        // In the first test, "latest.rpl" is gone once a new level has the name of a deleted one.
        // Here the owner of the replays still exists, so nothing may be removed.
        AddFiles("A/campaign.json={}", "A/B_C/level.json={}");
        Assert.Equal("5 unlocked " + Replays, HistoryOf("A_B", "C"));
    }

    [Fact]
    public void A_deleted_levels_history_stays_removed_after_a_restart()
    {
        var level = Catalogue.CreateLevel(Loose).Level;
        AddHistory("Misc", level.Name!, 5);
        // Puts the time 5 on the disk, so it would come back after the restart if the removal
        // weren't saved as well.
        Context.Instance.GameProgressManager.Save();
        Catalogue.Delete(FirstLooseLevel);
        Catalogue.CreateLevel(Loose); // also called "New Level"
        Host.Step(1); // The game saves by itself.
        // Replaces the progress in memory with the saved one, as a restart does.
        Context.Instance.GameProgressManager.Load();
        Assert.Null(Context.Instance.GameProgressManager.For("Misc").GetLevelResult("New Level")!.PersonalBest);
    }
}
