/*
 * Lets Migrate convert old data folders and checks the files it leaves, in some tests also by
 * running the game on them. A test fills an Installation with old preferences (WithKeys) and files
 * (With), and each call of Start then migrates once and returns the logged errors. A further Start
 * shows whether the work is completed, repeated or rightly left alone. WatchedFiles stands between
 * the migration and the disk, to observe each change or to make one folder unreadable.
 */
using System.Text.RegularExpressions;
using Rollendra.Engine.App;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Tests.Shell;
using Xunit;
using static Rollendra.Game.Tests.Data.Migrations.Installation;

namespace Rollendra.Game.Tests.Data.Migrations;

/// <summary>Migrates whole data folders, over one or more starts of the program.</summary>
public sealed class InstallationMigrationTests : IDisposable
{
    /// <summary>
    /// Has no outer braces, so that it can stand at the top of the old progress or inside one
    /// campaign of it.
    /// </summary>
    private const string Results =
        "'ChapterResults':{'Blue':{'Medal':'Gold','Levels':{'Blue A':{'Time':12.5,'Bonus':3,'Tries':4,'Medal':2}}}}";

    private readonly Installation data = new();

    /// <summary>
    /// Reads the context of the running game, so it is used only between Run and the end of that
    /// run.
    /// </summary>
    private static CampaignProgressManager Colors => Context.Instance.GameProgressManager.For("Colors");

    public void Dispose() => data.Dispose();

    [Fact]
    public void Old_progress_without_a_version_is_ignored()
    {
        data.WithKeys("Progress={" + Results + "}");
        Assert.Empty(data.Start());
        // The current version is stored even though there was nothing to convert.
        Assert.Equal(Application.Version.ToString(), (string?)data.Json("prefs.json")["Version"]);
        // No save file appears, so the progress was really left out.
        Assert.Equal(["platform.json", "prefs.json"], data.Names(""));
        Assert.True(Directory.Exists(data["Campaigns"]) && Directory.Exists(data["Blocks"]));
    }

    /// <summary>
    /// The first version has its results at the top, and its unlocked levels come from a key of
    /// their own, where "Other" is false and must not count. The second keeps both inside the
    /// campaign.
    /// </summary>
    [Theory]
    [InlineData("1.1.0", "{" + Results + "}", 75)]
    [InlineData("1.3.0", "{'FirstRun':false,'CampainProgress':{'Colors':{'UnlockedLevels':['Ink']," + Results + "}}}", 60)]
    public void Old_preferences_are_converted_only_once(string version, string progress, float arenaTime)
    {
        data.WithKeys("Version=" + version, "Progress=" + progress, "UnlockedLevels={'Ink':true,'Other':false}", "_CanvasScale=0.8",
            "Settings={'ArenaTime':75}");
        Assert.Empty(data.Start());
        // The key has lost its underscore.
        Assert.Equal("0.8", (string?)data.Json("prefs.json")["CanvasScale"]);
        using (Run())
        {
            Assert.True(Colors.GetLevelResult("Blue A") is { Time: 12.5f, Bonus: 3, PersonalBest: null }); // see Results
            Assert.Equal(["Ink"], Colors.Progress.UnlockedLevels);

            // Only versions before 1.2.0 had settings there; the default is 60.
            Assert.Equal(arenaTime, Context.Settings.ArenaTime);
            Assert.Equal(0.8f, Context.Settings.CanvasScale);
            // A result that the old preferences don't contain, to show below whether the save was
            // replaced.
            Colors.SetLevelTime(Colors.GetLevel("Blue B")!, 20, 0);
            Context.Instance.GameProgressManager.Save();
        }

        // Now the next start finds the old version again.
        File.Delete(data["prefs.json"]);
        Assert.Empty(data.Start());
        // The old preferences are still there, and converting them again over the newer save would
        // lose the 20.
        using (Run()) Assert.Equal(20, Colors.GetLevelResult("Blue B")!.Time);
    }

    [Theory]
    [InlineData("Version=")]
    [InlineData("Version=1.1.0")]
    public void Present_files_are_not_replaced_by_old_preferences(string key)
    {
        // The contents needn't be valid, because no game is started here. They only have to be
        // recognised afterwards.
        data.With("prefs.json={'CanvasScale':'0.9'}", "Saves/save.json.enc=won", "Settings/App.json=chosen");
        data.WithKeys(key, "Settings={}", "Progress={}");
        Assert.Empty(data.Start());
        Assert.Equal("0.9", (string?)data.Json("prefs.json")["CanvasScale"]);
        Assert.Equal(("won", "chosen"), (data.Text("Saves/save.json.enc"), data.Text("Settings/App.json")));
    }

    [Fact]
    public void Old_levels_become_loose_levels_and_replace_none()
    {
        // Two levels are called Foo. The one already among the loose levels keeps its name, and
        // the one from "Levels" becomes "Foo (1)". The same goes for the two files a.txt. A level
        // directly in "Campaigns", such as Bar, becomes a loose one too.
        data.WithKeys("Version=1.1.0").With("Levels/Foo.json={'Author':'Ada','Materials':[]}",
            "Levels/a.txt=old", "Campaigns/misc/a.txt=new",
            "Campaigns/misc/Foo/info.json={'Author':'Bo','Materials':[]}", "Campaigns/Bar.json={'Author':'Cy','Materials':[]}");
        Assert.Empty(data.Start());

        var misc = new LevelManager(new ScopeLogger(), Context.GetUserStorage("Campaigns")).MiscCampaign;
        Assert.Equal(["Bar Cy", "Foo Bo", "Foo (1) Ada"], misc.Other.Select(entry => $"{entry} {entry.Level!.Author}"));
        Assert.Equal(("new", "old"), (data.Text("Campaigns/misc/a.txt"), data.Text("Campaigns/misc/a (1).txt")));
        Assert.False(Directory.Exists(data["Levels"]));
    }

    [Fact]
    public void Shared_blocks_get_valid_and_unique_names()
    {
        // The slash in "../x" is replaced, so the block can't land outside its folder. The names
        // "taken" and "GROẞ" collide with folders that exist, the first only when letter case is
        // ignored.
        const string shared = "{'Basic':{'../x':" + Brick + ",'_':" + Brick + ",'void':null,'taken':" + Brick + ",'GROẞ':" + Brick
            + "},'Composite':{'my_block':" + Wall + "}}";
        data.WithKeys("Version=1.1.0").With("Shared.json=" + shared, "Blocks/Taken/block.json={'Item':{'ID':'Start'}}",
            "Blocks/GROẞ/block.json={'Item':{'ID':'Start'}}");
        Assert.Equal(["Cannot migrate block [void]"], data.Start());

        // Underscores are removed. An empty name becomes "Block".
        var source = new GlobalBlockSource(new ScopeLogger(), [("user", Context.GetUserStorage("Blocks"))]);
        // Blocks listed under "Composite" have to arrive as groups.
        Assert.True(source.Get("user_myblock") is { IsGroup: true, RelativePath: "myblock" });
        Assert.Equal(
            ["..-x", "Block", "GROẞ", "GROẞ (1)", "Taken", "myblock", "taken (1)"],
            source.Definitions.Select(block => block.RelativePath!).Order(StringComparer.Ordinal));
        // The old file is kept whole under another name, so the block that couldn't be converted
        // isn't lost.
        Assert.Equal(shared, data.Text("Shared.json.old"));
        Assert.False(File.Exists(data["Shared.json"]));
    }

    [Fact]
    public void Shared_blocks_that_cannot_be_written_are_tried_again_at_the_next_start()
    {
        // A file called "Blocks" prevents the folder from being created.
        data.WithKeys("Version=1.1.0").With("Shared.json={'Basic':{'a':" + Brick + "}}", "Blocks=in the way");
        // The exception ends the migration, so the old version and Shared.json must still be there
        // for the next start to find.
        Assert.ThrowsAny<IOException>(() => data.Start());
        File.Delete(data["Blocks"]);
        Assert.Empty(data.Start());
        Assert.Equal(["a/block.json"], data.Names("Blocks"));
    }

    /// <summary>
    /// In the row with "Harmless", the preferences are fine and the error comes from the unfinished
    /// Shared.json, which is present in each case.
    /// </summary>
    [Theory]
    [InlineData("1.1.0", "Progress={'ChapterResults':", "Cannot migrate old progress")]
    [InlineData("1.1.0", "Progress={'ChapterResults':7}", "Cannot migrate old progress")]
    [InlineData("1.3.0", "Progress=[", "Cannot migrate progress")]
    [InlineData("1.1.0", "UnlockedLevels=none", "Cannot migrate unlocked levels")]
    [InlineData("1.1.0", "Harmless=", "Cannot migrate shared blocks")] // from Shared.json
    [InlineData("abc", "Harmless=", "Could not decode version")]
    public void Broken_old_data_is_reported_and_kept(string version, string key, string error)
    {
        LoggedErrors.Allow("TempVersion");
        data.WithKeys("Version=" + version, key).With("Shared.json={'Basic':");
        var before = data.Json("platform.json")[key.Split('=')[0]];

        Assert.Contains(error, data.Start());
        // What couldn't be converted stays where it was, so nothing is lost by the failed attempt.
        Assert.Equal(before, data.Json("platform.json")[key.Split('=')[0]]);
        // Unlike after a successful conversion, the file keeps its name.
        Assert.Equal("{'Basic':", data.Text("Shared.json"));
        Run().Dispose(); // The game still starts.
    }

    [Fact]
    public void Damaged_old_preferences_are_kept_under_another_name()
    {
        LoggedErrors.Expect("JsonSerializationException");
        data.With("prefs.json={'Version':'1.1.0'}", "platform.json={'Progress':");
        data.Start();
        // The text is kept as it was, so the old progress could still be rescued by hand.
        Assert.Equal("{'Progress':", data.Text("platform.json.unreadable"));
    }

    [Theory]
    [InlineData(false, "mine")]
    [InlineData(true, "theirs")]
    public void An_interrupted_replacement_leaves_one_complete_copy(bool newOneStands, string left)
    {
        // The state in the middle of a replacement: the text file names the target, and the folder
        // beside it holds what stood there before. If the target is missing, the old content goes
        // back. If the new one stands, the old is dropped.
        data.With("Temp/Replaced.txt=Blocks/Wall", "Temp/Replaced/note=mine");
        if (newOneStands) data.With("Blocks/Wall/note=theirs");
        using (Run()) Assert.Equal(left, data.Text("Blocks/Wall/note"));
        Assert.Empty(data.Names("Temp"));
    }

    /// <summary>A copy of the data folder before each change shows what an interruption at that moment leaves.</summary>
    [Fact]
    public void A_migration_interrupted_at_any_moment_is_completed_by_the_next_start()
    {
        // Has something for many steps of the migration. The blocks "a" and "a_" get the same name
        // once underscores are removed, so a resumed migration must also settle on the same
        // numbers as one that ran through.
        data.WithKeys("Version=1.1.0", "Progress={" + Results + "}", "Settings={}").With(
            "Shared.json={'Basic':{'a':" + Brick + "},'Composite':{'a_':" + Wall + "}}",
            "Levels/Foo.json={'Thumbnail':" + Picture + ",'Materials':[{'Texture':'Inverted'},{}],'BlockGroups':" + Groups + "}",
            "Campaigns/Trip/meta.json={'Thumbnail':" + Picture + ",'Chapters':[{'Name':'One'}]}", "Campaigns/Trip/thumbnail.jpg=mine",
            "Campaigns/Trip/A/payload.json={'Materials':[],'Todo':1}", "Campaigns/Trip/A/WorkshopItemInfo.xml=<item/>",
            "Campaigns/Trip/A/scripts/Go.json={'Nodes':[{'RunNodeGuid':'b'}]}", "Blocks/Old/payload.json=" + Brick);

        var copies = new List<Installation>();
        // The callback runs before the change, so each copy contains the changes up to then but
        // not the next one.
        Assert.Empty(data.Start(new WatchedFiles(() =>
        {
            copies.Add(new Installation());
            Utils.CopyDirectory(data.Path, copies[^1].Path);
        })));
        // Once a migration has run through, another start must not touch the disk at all.
        Assert.Empty(data.Start(new WatchedFiles(() => Assert.Fail("A second start changes something."))));

        // In reverse order, since each installation restores the data folder that was in use when it was created.
        foreach (var copy in Enumerable.Reverse(copies))
        {
            using (copy)
            {
                Assert.Empty(copy.Start());
                // However far a copy had got, its second start must lead to the same files as the
                // migration that wasn't interrupted.
                Assert.Equal(Outcome(data), Outcome(copy));
            }
        }

        // Leaves out seeds and encrypted text, which differ in every run, and the platform's store, where an old key may stay behind.
        static IEnumerable<string> Outcome(Installation installation) => installation.Files()
            .Select(file => Regex.Replace(file, @"(?s)(?<=RngSeed"": )-?\d+|(?<=^(Saves/save\.json\.enc|platform\.json)=).*", ""));
    }

    [Theory]
    [InlineData("Campaigns")]
    [InlineData("Campaigns/Misc")]
    [InlineData("Campaigns/Misc/A/blocks")]
    [InlineData("Campaigns/Trip")]
    [InlineData("Blocks")]
    [InlineData("Blocks/Door")]
    public void A_folder_that_cannot_be_read_is_reported_once_and_migrated_later(string folder)
    {
        string[] old = ["Campaigns/Misc/A/info.json", "Campaigns/Trip/B/info.json", "Blocks/Door/payload.json", "Blocks/Wall/payload.json"];
        data.With([.. old.Select(file => file + (file.EndsWith("info.json") ? "={'Materials':[]}" : "=" + Brick))]);
        data.With("Campaigns/Misc/A/blocks/note=mine");
        // Nothing is done before a change here; only the unreadable folder matters.
        var errors = data.Start(new WatchedFiles(() => { }, unreadableFolder: data[folder]));
        // Takes the name between the brackets of the message. Assert.Single also makes sure that a
        // folder isn't reported again for what lies below it.
        var reportedName = Assert.Single(errors).Split('[', ']')[1];
        Assert.Equal(Path.GetFileName(folder), reportedName);
        // Exactly the old files below the unreadable folder are still there, and the others have
        // been converted. For "Campaigns/Misc/A/blocks" there are none below, so even the level
        // around it is finished.
        Assert.Equal(old.Where(file => file.StartsWith(folder + "/")), old.Where(file => File.Exists(data[file])));

        // The folder can be read now, so the first start must not have marked the work as done.
        Assert.Empty(data.Start());
        Assert.DoesNotContain(old, file => File.Exists(data[file]));
    }

    /// <summary>
    /// Starts the game in a built-in level, and fails if loading the migrated data logs anything.
    /// The caller must dispose the run before it changes the files or starts another.
    /// </summary>
    private GameRun Run()
    {
        var run = new GameRun(data.Path, "--level", "Colors/Blue A");
        Assert.True(run.RunTo("Level"));
        Assert.Empty(Context.Instance.Logs!);
        return run;
    }

    /// <summary>The real file system, with a callback before each change, and optionally with a folder that can't be read.</summary>
    private sealed class WatchedFiles(Action beforeChange, string? unreadableFolder = null) : IFileSystem
    {
        private readonly DiskFileSystem disk = new();

        public EntryKind KindOf(string path) => disk.KindOf(path);
        /// <summary>
        /// Only listing fails for the unreadable folder. KindOf still says that it exists, so the
        /// migration can't take it for a missing one.
        /// </summary>
        public List<string> Files(string folder) => disk.Files(Readable(folder));
        public List<string> Folders(string folder) => disk.Folders(Readable(folder));
        public byte[] Read(string file) => disk.Read(file);
        public void Write(string file, byte[] content) => Changing().Write(file, content);
        public void Move(string path, string to) => Changing().Move(path, to);
        public void Delete(string file) => Changing().Delete(file);
        /// <summary>
        /// Creating a folder that exists changes nothing, so it doesn't count. Otherwise a second
        /// start would seem to change something.
        /// </summary>
        public void CreateFolder(string folder) => (Directory.Exists(folder) ? disk : Changing()).CreateFolder(folder);
        public void DeleteEmptyFolder(string folder) => Changing().DeleteEmptyFolder(folder);

        /// <summary>
        /// Compares the paths as text, so the folder must be spelled just as the migration passes
        /// it.
        /// </summary>
        private string Readable(string folder) => folder == unreadableFolder ? throw new UnauthorizedAccessException() : folder;

        private DiskFileSystem Changing()
        {
            beforeChange();
            return disk;
        }
    }
}
