/*
 * Tests how LevelManager loads, names, creates, renames, saves and deletes campaigns and levels,
 * using real files in a temporary folder. A test writes files as "path=content", mostly below
 * "user" and sometimes below "internal" for built-in campaigns, and Load then builds a new
 * catalogue over both. Calling Load again stands for another start of the program and shows what
 * really reached the disk. The logger is shared by the catalogues of one test, so its logs add up
 * over repeated loads. The last test is apart from this: it sends LevelTimes through JSON without
 * a catalogue.
 */
using Newtonsoft.Json;
using Rollendra.Engine.App;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Tests.Core;
using Xunit;

namespace Rollendra.Game.Tests.Data;

public sealed class CatalogueTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance for each test case, so no case sees the files or logs of
    /// another.
    /// </summary>
    private readonly TemporaryFolder temp = new();
    private readonly ScopeLogger logger = new();

    public void Dispose() => temp.Dispose();

    /// <summary>
    /// The built-in storage comes first, which lets its campaigns keep their names while the user's
    /// get numbers.
    /// </summary>
    private LevelManager Load() => new(logger,
        new ReadOnlyFolder(temp["internal"]), new JsonFileStorage(temp["user"]));

    /// <summary>Campaigns as they come with the game: real files that can't be changed.</summary>
    private sealed class ReadOnlyFolder(string path) : Storage
    {
        /// <summary>
        /// Reading is passed on to real files. The methods that change something throw, so a test
        /// fails if the catalogue tries to write to a built-in campaign unexpectedly.
        /// </summary>
        private readonly JsonFileStorage files = new(path);
        public bool Writeable => false;
        public bool Custom => false;
        public string Root => files.Root;
        public T? Read<T>(string path) => files.Read<T>(path);
        public byte[] Read(string path) => files.Read(path);
        public List<string> Files(string path) => files.Files(path);
        public List<string> Dirs(string path) => files.Dirs(path);
        public Engine.Graphics.Texture2D? ReadTexture(string? path) => files.ReadTexture(path);
        public Task<Engine.Audio.AudioClip?> ReadAudioClip(string? path) => files.ReadAudioClip(path);
        public void Write<T>(string path, T content) => throw new InvalidOperationException();
        public void Delete(string path) => throw new InvalidOperationException();
        public void Move(string path, string to) => throw new InvalidOperationException();
        public void WriteTexture(string path, Engine.Graphics.Texture2D texture) => throw new InvalidOperationException();
    }

    /// <summary>
    /// Writes a campaign as one line for comparison. A chapter "One" with level a, and loose levels
    /// b and c, give "One: a; b,c". The loose levels are appended even if there are none, so the
    /// text then ends in "; ", and without chapters only the loose levels remain.
    /// </summary>
    private static string Summary(Campaign campaign) =>
        string.Join("; ", campaign.Chapters.Select(chapter => $"{chapter.Name}: {string.Join(",", chapter.Levels)}")
            .Append(string.Join(",", campaign.Other)));

    /// <summary>
    /// The folders a, b and c exist in each case, and those that no chapter lists must turn up as
    /// loose levels. A null as the expected text means that the whole campaign is refused. The last
    /// number counts problems: in the second case "gone", {} and null make 3. In the fifth, they
    /// are the chapter 5, the times "fast", the entry ["b"], the levels 7 and the timestamp "now",
    /// yet level a stays in spite of its bad times.
    /// </summary>
    [Theory]
    [InlineData("""{"Chapters":[{"Name":"One","Levels":[{"Name":"a"}]}],"Other":[{"Name":"b"}]}""", "One: a; b,c", 0)]
    [InlineData("""{"Chapters":[{"Name":"One","Levels":[{"Name":"a"},{"Name":"gone"},{},null,{"Name":"c"}]}]}""", "One: a,c; b", 3)]
    [InlineData("""{"Chapters":[{"Levels":[{"Name":"a"}]},{"Name":"Two","Levels":[{"Name":"b"}]}]}""", "Chapter: a; Two: b; c", 1)]
    [InlineData("""{"Chapters":[{"Name":"One","Levels":[{"Name":"../../user/mine/a"},{"Name":".."},{"Name":"b/../a"},{"Name":"b"}]}]}""",
        "One: b; a,c", 3)]
    [InlineData("""
        {"Chapters":[5,{"Name":"One","Levels":[{"Name":"a","LevelTimes":"fast"},["b"]]},{"Name":"Two","Levels":7}],"Timestamp":"now"}
        """, "One: a; Two: ; b,c", 5)]
    [InlineData("""{"Chapters":[{"Name":"One","Levels":[{"Name":"a"}]}],"Other":[{"Name":"a"}]}""", null, 1)] // Names must be unique.
    [InlineData("""{"Chapters":[{"Name":"One",""", null, 1)]
    [InlineData("[]", null, 1)]
    public void The_valid_parts_of_a_campaign_are_loaded(string campaign, string? expected, int problems)
    {
        // Allowed rather than expected, because the first case logs nothing.
        LoggedErrors.Allow("[theirs]");
        LoggedErrors.Allow("Cannot load Campaign Level");
        // "mine/a" is a real level, so the entry "../../user/mine/a" leads to something that
        // exists. It must be refused for its form, not because nothing is found there.
        temp.WithFiles(
            "user/mine/a/level.json={}", "user/theirs/a/level.json={}", "user/theirs/b/level.json={}", "user/theirs/c/level.json={}");
        File.WriteAllText(temp["user/theirs/campaign.json"], campaign);
        // This intact neighbour has to load whatever is wrong with the other campaign.
        File.WriteAllText(temp["user/mine/campaign.json"], "{}");

        var catalogue = Load();
        Assert.Equal(expected, catalogue.GetCampaign("theirs") is { } read ? Summary(read) : null);
        Assert.Equal("a", Summary(catalogue.GetCampaign("mine")!));
        // Counts the logs of the whole load, so a problem reported twice or for "mine" would show
        // up here too.
        Assert.Equal(problems, logger.Logs.Count);
    }

    [Fact]
    public void Only_the_valid_values_of_a_level_are_loaded()
    {
        LoggedErrors.Expect("Left out of [Misc/odd]");
        LoggedErrors.Expect("Cannot load Level");
        // Mixes values that can't be read, such as text for a seed and a fraction for a yes or no,
        // with a good colour. One bad value must not cost the level its good ones.
        const string odd = """{"RngSeed":"x","UiColor":"0x102030","Hidden":3.5,"Effects":["fog"],"IsMenu":true,"LevelType":"Race"}""";
        temp.WithFiles("user/Misc/odd/level.json=" + odd);
        // Unfinished JSON leaves nothing to keep, so this level is dropped entirely and "odd" is
        // the single one below.
        temp.WithFiles("user/Misc/broken/level.json={");

        // A level for the menu is always a sandbox.
        var level = Assert.Single(Load().MiscCampaign.Other).Level!;
        // The colour was stored with six digits and comes back with the alpha FF.
        Assert.Equal(("odd", LevelType.Sandbox, "0x102030FF"), (level.Name, level.LevelType, level.UiColor.colorToHex()));
        // The unreadable seed "x" must not end up as 0.
        Assert.NotEqual(0, level.RngSeed);
        Assert.Contains(logger.Logs, log => log.Message == "Cannot load Level [(broken, Misc/broken)]");
    }

    [Fact]
    public void Names_are_unique_and_loose_levels_come_last()
    {
        // The three names collide when letter case is ignored. The built-in one keeps "Colors",
        // the folder "COLORS (1)" keeps its own name, and "colors" must skip the number 1 because
        // it is taken, which gives "colors (2)".
        temp.WithFiles("internal/Colors/campaign.json={}", "user/colors/campaign.json={}", "user/COLORS (1)/campaign.json={}");
        // Folders called "misc" in any of these spellings, from both storages, are merged into the
        // one campaign for loose levels.
        temp.WithFiles("internal/misc/a/level.json={}", "user/MISC/a/level.json={}", "user/MISC/b/level.json={}");

        var catalogue = Load();
        Assert.Equal(["Colors", "COLORS (1)", "colors (2)", "Misc"], catalogue.Campaings.Select(campaign => campaign.Name!));
        Assert.Equal(["a", "a (1)", "b"], catalogue.MiscCampaign.AllLevels.Select(entry => entry.Level!.Name!));
        // Giving a number is normal and not reported as a problem.
        Assert.Empty(logger.Logs);
    }

    [Fact]
    public void New_campaigns_and_levels_are_stored_in_folders_of_their_own()
    {
        LoggedErrors.Expect("Cannot load");
        temp.WithFiles("internal/Colors/campaign.json={}", "user/Colors/campaign.json={}", "user/New Campaign/campaign.json=broken",
            "user/misc/a/level.json={}");
        var catalogue = Load();

        // The user's "Colors" has a number, because a built-in campaign has the same name.
        var usersColors = catalogue.GetCampaign("Colors (1)")!;
        var (campaign, level) = catalogue.CreateLevel(usersColors);
        // The catalogue must go on using the same objects, since callers hold references to them
        // across changes.
        Assert.Same(usersColors, campaign);
        Assert.Same(level, Assert.Single(usersColors.Other).Level);
        Assert.Equal("New Level (1)", catalogue.CreateLevel(usersColors).Level.Name);
        // The path keeps the spelling of the folder that exists, "misc", although the campaign is
        // called "Misc".
        Assert.Equal("misc/New Level", catalogue.CreateLevel(catalogue.MiscCampaign).Level.RelativePath);

        // Even if a campaign can't be read, a new one must not use its folder.
        Assert.Equal("New Campaign (1)", catalogue.CreateCampaign().Name);
        // The unreadable record is still the user's data, so its text must be untouched.
        Assert.Equal("broken", File.ReadAllText(temp["user/New Campaign/campaign.json"]));

        // A block, six materials and their textures.
        var files = Directory.GetFiles(temp["user/Colors/New Level"], "*", SearchOption.AllDirectories)
            .Select(file => Path.GetFileName(file)).Order();
        // Ordinal order puts capitals before small letters, so "Finish.json" comes before
        // "block.json" whatever the culture of the machine.
        Assert.Equal(
            [
                "Finish.json", "FinishAlt.json", "Floor.json", "FloorAlt.json", "Light.json", "Medium.json", "block.json",
                "floorInverted_0x000000FF.png", "floorInverted_0x96A0F0FF.png", "floor_0x000000FF.png", "floor_0x96A0F0FF.png",
                "level.json",
            ],
            files.Order(StringComparer.Ordinal));
        // New catalogues read the files again, which proves that the level was stored and isn't
        // just held in memory.
        var reloaded = Load().GetCampaign("Colors (1)");
        var entry = Load().GetCampaignLevel(reloaded, "new level")!; // in any letter case
        Assert.Equal(Application.Version, entry.Level!.Version);

        // The built-in campaign is read-only.
        Assert.Throws<InvalidOperationException>(() => catalogue.CreateLevel(catalogue.GetCampaign("Colors")!));
    }

    [Theory]
    [InlineData("../b")]
    [InlineData("a/b")]
    [InlineData("a\\b")]
    [InlineData("..")]
    [InlineData(" ")]
    [InlineData("")]
    [InlineData("what?")]
    public void Names_that_are_no_folder_names_are_refused(string name)
    {
        temp.WithFiles("user/One/campaign.json={}", "user/One/a/level.json={}");
        // Taken before the catalogue is loaded, so the comparison at the end shows that neither
        // loading nor a refused name changes a file.
        var before = temp.Files();
        var catalogue = Load();
        // The name has to be checked before anything is moved. Names with separators or ".." would
        // otherwise lead out of the campaign's folder.
        Assert.Throws<ArgumentException>(() => catalogue.RenameCampaign(catalogue.GetCampaign("One")!, name));
        Assert.Throws<ArgumentException>(() => catalogue.RenameLevel(catalogue.GetCampaign("One")!.Other[0].Level!, name, true));
        Assert.Equal(before, temp.Files());
    }

    [Fact]
    public void Renamed_levels_get_free_names_and_remain_the_same_objects()
    {
        temp.WithFiles("user/One/campaign.json={}", "user/One/a/level.json={}", "user/One/b/level.json={}", "user/Two/campaign.json={}");
        var catalogue = Load();
        var campaign = catalogue.GetCampaign("One")!;
        var level = catalogue.GetCampaign("One")!.Other[0].Level!;

        // "b" and "Two" exist, and letter case doesn't count.
        catalogue.RenameLevel(level, "B", refresh: true);
        // The level's path has to follow its campaign: after both steps "One/a" has become "two
        // (1)/B (1)".
        catalogue.RenameCampaign(campaign, "two");
        Assert.Equal(("two (1)", "two (1)/B (1)"), (campaign.Name, level.RelativePath));
        // Finds the level by reference, so code that held it before the renaming still has the one
        // in the catalogue.
        Assert.Contains(level, catalogue.GetCampaign("two (1)")!.AllLevels.Select(entry => entry.Level));

        level.Hidden = true;
        // Saves without a refresh and then reloads, so the value can only come from the file in
        // the renamed folder.
        catalogue.Save(level, refresh: false);
        catalogue.Reload();
        Assert.True(catalogue.GetCampaignLevel(catalogue.GetCampaign("two (1)"), "B (1)")!.Level!.Hidden);

        catalogue.DeleteAll();
        // The campaign for loose levels remains even when nothing is left in it.
        Assert.Equal(["Misc"], catalogue.Campaings.Select(left => left.Name!));
        Assert.Empty(temp.Files("user"));
    }

    [Fact]
    public void An_interrupted_renaming_is_completed_by_the_next_start()
    {
        const string levels = """[{"Name":"a","LevelTimes":{"Time":9}},{"Name":"b"}]""";
        temp.WithFiles("user/One/campaign.json=" + $$"""{"Chapters":[{"Name":"First","Levels":{{levels}}}]}""",
            "user/One/a/level.json={}", "user/One/b/level.json={}");

        // Without a refresh, only the folder is renamed, as if the program had ended then.
        var interrupted = Load();
        // The folder is now called "tower", while campaign.json still lists "a" with the time 9.
        interrupted.RenameLevel(interrupted.GetCampaign("One")!.AllLevels[0].Level!, "tower", refresh: false);

        // The first start has to put the new name into the record, and the second must find
        // nothing left to do. The level keeps its place before b and its time. No copy of the
        // record is made, because nothing in it gets lost.
        for (var start = 0; start < 2; start++)
        {
            var campaign = Load().GetCampaign("One")!;
            Assert.Equal("First: tower,b; ", Summary(campaign));
            Assert.Equal(9, campaign.AllLevels[0].LevelTimes!.Time);
            Assert.Contains("tower", File.ReadAllText(temp["user/One/campaign.json"]));
            Assert.Equal(["campaign.json"], Directory.GetFiles(temp["user/One"]).Select(file => Path.GetFileName(file)));
        }
    }

    [Fact]
    public void Saving_a_campaign_keeps_unreadable_parts()
    {
        LoggedErrors.Expect("Left out of [One]");
        LoggedErrors.Expect("Cannot load Campaign Level [a]");
        // Level a has a time worth keeping, but its own file is broken below, so the loaded
        // campaign shows only b.
        const string levels = """[{"Name":"a","LevelTimes":{"Time":9}},{"Name":"b"}]""";
        const string stored = $$"""{"Timestamp":"now","Chapters":[{"Name":"First","Levels":{{levels}}}]}""";
        temp.WithFiles("user/One/campaign.json=" + stored, "user/One/a/level.json={", "user/One/b/level.json={}");
        var catalogue = Load();
        var campaign = catalogue.GetCampaign("One")!;
        Assert.Equal("First: b; ", Summary(campaign));
        campaign.Author = "Mira";

        // The second save makes no further copy.
        for (var save = 0; save < 2; save++) catalogue.Save(campaign, refresh: true);
        // The copy must equal the first text exactly. If the second save made its copy from the
        // file just written, the unreadable timestamp would be gone.
        Assert.Equal(stored, File.ReadAllText(temp["user/One/campaign.json.old"]));
        Assert.Equal(2, Directory.GetFiles(temp["user/One"]).Length);

        // Once the level is mended, it still has its times.
        temp.WithFiles("user/One/a/level.json={}");
        // The entry of a was kept in the saved record too, so it returns to its place before b,
        // next to the new author.
        campaign = Load().GetCampaign("One")!;
        Assert.Equal(("First: a,b; ", "Mira"), (Summary(campaign), campaign.Author));
        Assert.Equal(9, campaign.AllLevels[0].LevelTimes!.Time);
    }

    [Fact]
    public void Saving_a_campaign_keeps_the_times_of_missing_levels_in_a_copy()
    {
        LoggedErrors.Expect("Cannot load Campaign Level [a]");
        const string stored = """{"Chapters":[{"Name":"First","Levels":[{"Name":"a","LevelTimes":{"Time":9}},{"Name":"b"}]}]}""";
        temp.WithFiles("user/One/campaign.json=" + stored, "user/One/b/level.json={}");
        var catalogue = Load();
        // Here level a has no folder at all, unlike a level that is merely broken. Its time
        // survives in the copy.
        for (var save = 0; save < 2; save++) catalogue.Save(catalogue.GetCampaign("One")!, refresh: true);
        Assert.Equal(stored, File.ReadAllText(temp["user/One/campaign.json.old"]));

        // This saves the campaign again, without a further copy.
        catalogue.Delete(catalogue.GetCampaign("One")!.AllLevels[0].Level!);
        Assert.Equal(2, Directory.GetFiles(temp["user/One"]).Length);
    }

    [Fact]
    public void A_chapter_without_a_name_keeps_its_levels_and_their_times()
    {
        LoggedErrors.Expect("Chapter without a name");
        temp.WithFiles("""user/One/campaign.json={"Chapters":[{"Levels":[{"Name":"a","LevelTimes":{"Time":9}}]},{"Name":"chapter"}]}""",
            "user/One/a/level.json={}");
        var catalogue = Load();
        // The first round gives the chapter its name and saves it, and the second must read the
        // same name and time again.
        for (var save = 0; save < 2; save++)
        {
            // The number is due to the other "chapter".
            var campaign = catalogue.GetCampaign("One")!;
            Assert.Equal(("Chapter (1): a; chapter: ; ", 9), (Summary(campaign), campaign.AllLevels[0].LevelTimes!.Time));
            catalogue.Save(campaign, refresh: true);
            catalogue = Load();
        }

        // The catalogue was loaded three times with this logger, but only the first load met a
        // nameless chapter, since saving stored the name.
        Assert.Single(logger.Logs);
    }

    [Fact]
    public void A_campaign_may_have_any_number_of_levels_but_not_list_a_thousand_missing_ones()
    {
        // Entries(2) gives {"Name":"0"},{"Name":"1"}.
        static string Entries(int count) => string.Join(',', Enumerable.Range(0, count).Select(number => $$"""{"Name":"{{number}}"}"""));
        LoggedErrors.Expect("Cannot load Campaign [Empty]");
        temp.WithFiles($$"""user/Empty/campaign.json={"Other":[{{Entries(1100)}}]}""", "user/Full/campaign.json={}");
        temp.WithFiles([.. Enumerable.Range(0, 1100).Select(number => $"user/Full/{number}/level.json={{}}")]);
        // At the first start, the 1100 levels of "Full" are found by their folders alone. Saving
        // lists them in the record, so the second start reads as many entries as "Empty" has, but
        // accepts them because the levels exist.
        for (var start = 0; start < 2; start++)
        {
            var catalogue = Load();
            Assert.Null(catalogue.GetCampaign("Empty"));
            catalogue.Save(catalogue.GetCampaign("Full")!, refresh: true);
            Assert.Equal(1100, catalogue.GetCampaign("Full")!.AllLevels.Count);
        }
    }

    /// <summary>
    /// Times run from the slowest to the fastest, and -1 fills free places up to five. The special
    /// time is sorted in with the others: 12 goes between 20 and 10. If there are six times, the
    /// fastest, 5, is dropped.
    /// </summary>
    [Theory]
    [InlineData("{'MedalTimes':[40,20,10,5]}", "40 20 10 5 -1")]
    [InlineData("{'MedalTimes':[40,20,10,5],'SpecialTime':12}", "40 20 12 10 5")]
    [InlineData("{'MedalTimes':[5,40,20]}", "40 20 5 -1 -1")]
    [InlineData("{'MedalTimes':[50,40,30,20,10,5]}", "50 40 30 20 10")] // only five medals
    [InlineData("{'SpecialTime':3}", "3 -1 -1 -1")] // only three placeholders
    public void Medal_times_are_sorted_and_stay_so(string stored, string expected)
    {
        // Each round reads what the last one wrote, so a time that is added twice or changes its
        // place by saving is noticed.
        for (var i = 0; i < 3; i++)
        {
            var read = JsonConvert.DeserializeObject<LevelTimes>(stored, LevelManager.JsonSettings)!;
            Assert.Equal(expected, string.Join(" ", read.MedalTimes));
            if (read.MedalTimes.Count < 5) return; // An incomplete list grows with each save.
            stored = JsonConvert.SerializeObject(read, LevelManager.JsonSettings);
        }
    }
}
