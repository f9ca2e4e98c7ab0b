/*
 * Checks what finishing levels does to a player's progress: best times, medals, unlocked levels
 * and the level to continue with. A CampaignProgressManager joins a CampaignProgress, which holds
 * the stored results, with a Campaign, which holds the chapters as they are now. The helpers build
 * small campaigns in memory and finish their levels by name. Where several managers get the same
 * progress, they stand for a campaign that was changed between two sessions. Only the test about
 * long chapter names goes through files.
 */
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Data;

public class ProgressTests
{
    /// <summary>Bronze for 40 seconds, silver for 20, gold for 10, platinum for 5.</summary>
    private static readonly LevelTimes times = new() { Time = 60, MedalTimes = [40, 20, 10, 5, -1] };

    private static CampaignLevel Level(string name, LevelType type = LevelType.Race, bool locked = false, bool hidden = false) =>
        new() { Name = name, LevelTimes = times, Level = new Level { Name = name, LevelType = type, Locked = locked, Hidden = hidden } };

    private static Chapter Chapter(string name, params string[] levels) =>
        new() { Name = name, Levels = [.. levels.Select(level => Level(level))] };

    /// <summary>
    /// Without a progress, the manager starts with an empty one. A given progress is passed on as
    /// it is, so tests can hand it to a second manager and find the results of the first.
    /// </summary>
    private static CampaignProgressManager Manager(CampaignProgress? progress = null, params Chapter[] chapters) =>
        new(progress ?? new(), new Campaign { Chapters = [.. chapters] });

    /// <summary>
    /// The level must exist in the manager's campaign. The default of 30 seconds earns bronze,
    /// being within 40 but not within 20.
    /// </summary>
    private static void Finish(CampaignProgressManager manager, string level, float time = 30, float bonus = 0) =>
        manager.SetLevelTime(manager.GetLevel(level)!, time, bonus);

    [Fact]
    public void Only_the_first_finish_hands_time_to_the_next_level_of_the_chapter()
    {
        var manager = Manager(null, Chapter("A", "a1", "a2"), Chapter("B", "b1"));
        // Hands 12 seconds to a2. The second finish improves the best time to 35, but its bonus of
        // 20 is not passed on. The 9 seconds from a2 go nowhere, since b1 is in another chapter.
        Finish(manager, "a1", 40, 12);
        Finish(manager, "a1", 35, 20);
        Finish(manager, "a2", 30, 9);

        var first = manager.GetLevelResult("a1")!;
        Assert.Equal((40, 35), (first.Time, first.PersonalBest));
        Assert.Equal(12, manager.GetLevelResult("a2")!.Bonus);
        Assert.Null(manager.GetLevelResult("b1")!.Bonus);
    }

    /// <summary>
    /// A limit itself still earns the medal, so 40 is bronze and 40.01 is nothing. A time of 0.1
    /// stays platinum, because it reaches neither a special time of 0 nor the -1 at the end of the
    /// medal times.
    /// </summary>
    [Theory]
    [InlineData(40, 0, MedalType.Bronze)]
    [InlineData(40.01f, 0, MedalType.None)]
    [InlineData(20, 0, MedalType.Silver)]
    [InlineData(9, 0, MedalType.Gold)]
    [InlineData(5, 0, MedalType.Platinum)]
    [InlineData(3, 3, MedalType.Special)]
    [InlineData(0.1f, 0, MedalType.Platinum)]
    public void Times_earn_medals(float time, float special, MedalType medal)
    {
        var manager = Manager(null, Chapter("A", "a1"));
        // Assigns a new object because the static times are shared by the levels of all tests.
        // Changing them in place would affect other cases.
        manager.GetLevel("a1")!.LevelTimes = new() { SpecialTime = special, MedalTimes = times.MedalTimes };
        Assert.Equal(medal, manager.GetMedal("a1", time));
    }

    [Fact]
    public void The_next_medal_and_the_chapters_medal_depend_on_the_best_times()
    {
        var manager = Manager(null, Chapter("A", "a1", "a2", "a3"), Chapter("Empty"));
        // Nine seconds is gold, so platinum comes next for a1, even when the time asked about is
        // only 15.
        Finish(manager, "a1", 9);

        // The time for the next medal minus the given one. Platinum takes 5 seconds, gold 10 and bronze 40.
        Assert.Equal((MedalType.Platinum, 5 - 15), manager.GetNextLevelAndTime(15, "a1"));
        Assert.Equal((MedalType.Bronze, 40 - 35), manager.GetNextLevelAndTime(35, "a2"));

        // The average of gold, gold and none.
        Finish(manager, "a2", 8);
        Assert.Equal(MedalType.Silver, manager.CalculateMedalForChapter("A"));
        Finish(manager, "a1", 4);
        // After platinum only the entry -1 is left, which counts as no medal.
        Assert.Equal((MedalType.None, 0), manager.GetNextLevelAndTime(4, "a1"));
        // A chapter without levels has nothing to average and must still give an answer.
        Assert.Equal(MedalType.None, manager.CalculateMedalForChapter("Empty"));
    }

    [Fact]
    public void A_medal_that_nobody_can_earn_is_not_the_next_one()
    {
        var manager = Manager(null, Chapter("A", "a1"));
        manager.GetLevel("a1")!.LevelTimes = new() { MedalTimes = [40, 20, -1, -1, -1] };
        // Nine seconds earns silver, the last medal with a time here. Gold has -1 and must not be
        // offered as a goal.
        Finish(manager, "a1", 9);
        Assert.Equal((MedalType.None, 0), manager.GetNextLevelAndTime(9, "a1"));
    }

    [Fact]
    public void Levels_open_one_after_the_other()
    {
        var manager = Manager(null, Chapter("A", "a1", "a2"), Chapter("Empty"), Chapter("B", "b1", "b2"));
        string[] all = ["a1", "a2", "b1", "b2"];
        // Asks the manager again on each call, so the same function shows the state after each
        // step.
        string Open() => string.Join(" ", all.Where(manager.IsLevelUnlocked));

        Assert.Equal("a1", Open());
        Assert.Null(manager.GetNextUnlockedLevel("a1"));
        Finish(manager, "a1");
        Assert.Equal(("a1 a2", "a2"), (Open(), manager.GetNextUnlockedLevel("a1")!.Name));
        Finish(manager, "a2");
        // The empty chapter between A and B is passed over and doesn't block the way to b1.
        Assert.Equal(("a1 a2 b1", "b1"), (Open(), manager.ContinueLevel!.Name));
        Assert.Equal("a2", manager.GetPreviousUnlockedLevel("b1")!.Name);

        // b1 unlocks b2, even if a2 isn't finished.
        Finish(manager, "b1");
        manager.GetLevelResult("a2")!.Time = null;
        Assert.Equal("a1 a2 b1 b2", Open());
        manager.Clear();
        Assert.Equal("a1", Open());
    }

    [Fact]
    public void A_renamed_or_moved_level_keeps_no_chapter_locked()
    {
        var progress = new CampaignProgress();
        var before = Manager(progress, Chapter("A", "a1", "old name", "moved"), Chapter("B", "b1"));
        Finish(before, "a1");
        Finish(before, "moved", 12);

        var after = Manager(progress, Chapter("A", "a1"), Chapter("B", "b1", "moved"));
        // "old name" was never finished, but it has left the chapter. Only a1 still counts for A,
        // so A is finished and B opens.
        Assert.True(after.IsChapterUnlocked("B"));
        Assert.True(after.GetChapterResult("A").Finished);
        Assert.Equal(12, after.GetLevelResult("moved")!.PersonalBest);

        Finish(after, "moved", 7);
        // Another manager on the same progress proves that the new time was stored where later
        // sessions look for it, and that the 12 from chapter A doesn't hide it.
        Assert.Equal(7, Manager(progress, Chapter("A", "a1"), Chapter("B", "b1", "moved")).GetLevelResult("moved")!.PersonalBest);
        Assert.Contains("old name", progress.ChapterResults["A"].Levels.Keys); // The level may come back.
    }

    /// <summary>The level moves to another chapter or its chapter is renamed, even back to an earlier name.</summary>
    [Fact]
    public void A_level_keeps_its_latest_best_time_in_another_chapter()
    {
        var progress = new CampaignProgress();
        // Each round is a session in which a1 is in another chapter. The times fall from 12 to 5,
        // so the latest result is also the best.
        foreach (var (chapter, time) in new[] { ("A", 12), ("B", 9), ("A", 7), ("C", 5) })
            Finish(Manager(progress, Chapter(chapter, "a1")), "a1", time);
        // Chapter A has had a1 before, with 7 seconds, but the later 5 from chapter C must win.
        Assert.Equal(5, Manager(progress, Chapter("A", "a1")).GetLevelResult("a1")!.PersonalBest);
        Assert.Equal(5, progress.RemoveHistory("a1").Result!.PersonalBest);
    }

    [Fact]
    public void Results_are_kept_without_the_endless_name_of_their_chapter()
    {
        using var folder = new TemporaryFolder();
        var name = new string('x', 1_000_000);
        folder.WithFiles(
            $$"""user/Long/campaign.json={"Chapters":[{"Name":"{{name}}","Levels":[{"Name":"a"}]}]}""", "user/Long/a/level.json={}");

        // The campaign "Gone" no longer exists.
        var stored = new GameProgress { CampainProgress = { ["Long"] = new(), ["Gone"] = new() } };
        Finish(Manager(stored.CampainProgress["Long"], Chapter(name, "a")), "a", 12);
        Finish(Manager(stored.CampainProgress["Gone"], Chapter(name, "a")), "a", 7);

        var catalogue = new LevelManager(new ScopeLogger(), new JsonFileStorage(folder["user"]));
        var file = new FileJsonLayer { Path = folder["save.json"] };
        // Has to exist before the catalogue is loaded, as the results move to the shortened name
        // during Load. Saving isn't asynchronous, so the file is complete when its length is read.
        var progress = new GameProgressManager(catalogue, new Data<GameProgress>(file, () => stored, asyncSave: false));
        catalogue.Load(); // This shortens the name and saves.

        Assert.Equal(12, progress.For("Long").GetLevelResult("a")!.PersonalBest);
        // Either name of a million characters would exceed this limit, so it must be gone from the
        // lost campaign "Gone" too.
        Assert.InRange(new FileInfo(folder["save.json"]).Length, 1, 5_000);
    }

    [Fact]
    public void The_next_and_previous_arenas_are_unlocked_ones()
    {
        var campaign = new Campaign
        {
            Other = [Level("A", LevelType.Arena), Level("B", LevelType.Arena, locked: true), Level("C", LevelType.Arena),
                Level("D", LevelType.Arena), Level("p")],
        };
        var manager = new CampaignProgressManager(new(), campaign);
        Assert.Equal(("C", "A"), (manager.GetNextUnlockedLevel("A")!.Name, manager.GetPreviousUnlockedLevel("D")!.Name));
        Assert.Null(manager.GetPreviousUnlockedLevel("A"));
        // Unlocking is recorded in the progress and overrides the lock in the level, so B is no
        // longer skipped.
        manager.UnlockLevel("B");
        Assert.Equal("B", manager.GetNextUnlockedLevel("A")!.Name);
        // The level p is a race and not an arena, so it has no neighbours. An unknown name, in
        // contrast, throws.
        Assert.Null(manager.GetNextUnlockedLevel("p"));
        Assert.Null(manager.GetPreviousUnlockedLevel("p"));
        Assert.Equal("Level [x] does not exist.", Assert.Throws<ArgumentException>(() => manager.GetNextUnlockedLevel("x")).Message);
    }

    [Fact]
    public void The_game_continues_with_the_first_visible_unfinished_level()
    {
        var chapter = Chapter("A", "a1", "a3");
        chapter.Levels.Insert(1, Level("a2", hidden: true));
        var manager = Manager(null, chapter);
        Finish(manager, "a1");
        Assert.Equal("a3", manager.ContinueLevel!.Name);
        Finish(manager, "a3");
        // The hidden a2 is still unfinished here, but it neither holds up a3 nor is it offered at
        // the end.
        Assert.Null(manager.ContinueLevel);
    }
}
