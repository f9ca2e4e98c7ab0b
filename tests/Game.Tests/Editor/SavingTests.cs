/*
 * Checks what reaches the disk when levels, groups and backups are saved, and what must stay as it
 * was. The tests mostly call the builder directly and compare the level's file, the messages to
 * the author and the state of unsaved changes. For automatic backups they set an interval in
 * minutes and step the host past it, while the backups' age is set by renaming their files. A
 * backup must be taken before the level is damaged or changed, because it records the current
 * content.
 */
using Rollendra.Engine.Maths;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Editor;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

public sealed class SavingTests : IDisposable
{
    /// <summary>
    /// Messages are compared as a title and a text with a colon between them.
    /// </summary>
    private const string Saved = "Saved: Level successfully saved";

    /// <summary>
    /// xUnit creates a new instance of the class for each test, so each test has its own editor and
    /// level, which Dispose ends.
    /// </summary>
    private readonly EditorRun editor = new();

    private BuilderManager Builder => editor.Builder;

    /// <summary>
    /// Needs an open level. The folder itself doesn't exist until the first backup is made.
    /// </summary>
    private string BackupFolder => Path.Combine(Builder.Level!.Path!, "backup");

    public void Dispose() => editor.Dispose();

    /// <summary>
    /// Adds another start block and doesn't change earlier ones, so several calls together can
    /// cover all players.
    /// </summary>
    private void PlaceStartFor(params int[] players) => editor.Place("Start").GetComponent<StartCheckpoint>()!.StartingPlayers = players;

    /// <summary>
    /// Three attempts follow each other: without a start, with starts for players 1 to 3 only, and
    /// with all four. The first two must leave the file and the unsaved changes as they are.
    /// </summary>
    [Fact]
    public void A_level_is_saved_only_with_a_start_for_every_player()
    {
        var before = File.ReadAllText(editor.BlockFile);
        editor.Select("Start");
        Builder.DeletePrefab();
        // The callback runs only after a successful save, so reaching it fails the test.
        Builder.SaveLevel(() => Assert.Fail("Nothing was saved."));
        PlaceStartFor(1, 2, 3);
        Builder.SaveLevel();
        Assert.Equal(before, File.ReadAllText(editor.BlockFile));
        Assert.True(Builder.isUnsaveChanged());

        // Together with the earlier block this covers players 1 to 4. That player 3 has two starts
        // is no obstacle.
        PlaceStartFor(3, 4);
        Context.Instance.LevelManager.Reload(); // The open level can be saved even if the list of levels was read again.
        Builder.SaveLevel();
        Assert.False(Builder.isUnsaveChanged());
        Assert.Equal(
            [
                "Save Failed: Level does not contain start component",
                "Save Failed: Level does not contain start blocks for all players",
                Saved,
            ],
            editor.Messages);
    }

    /// <summary>Each of a hundred copies of the group gets 600 blocks. Such a level could not be opened again.</summary>
    [Fact]
    public void A_group_that_makes_its_level_too_large_is_not_saved()
    {
        // The group is small when its copies are placed and the level is saved. It is filled only
        // afterwards, so the level becomes too large through a change in another section.
        LoggedErrors.Expect("too large");
        Builder.SelectedPrefab.Value = null;
        Builder.CreateContainer();
        editor.Selected!.Name = "Wood";
        editor.Place("Block");
        editor.Select("Wood");
        Builder.CreateBlock();
        while (!Builder.IsRoot) Builder.LoadPrevious();
        // With 600 blocks in each, a hundred copies make 100 * 600 = 60000 blocks, even before
        // anything else in the level is counted.
        for (var i = 0; i < 100; i++) editor.Place("Wood");
        Builder.SaveLevel();

        Builder.SaveAndLoadSection("Wood");
        for (var i = 0; i < 600; i++) Builder.PrefabProvider.CreateContainer().Transform.SetParent(Builder.Transform, keepWorld: true);
        // Changing the section saves the open one first. That save is refused, so the editor must
        // stay in the group, where the author can still remove blocks.
        Builder.SaveAndLoadSection("root");
        Assert.Equal("Wood", Builder.Section);
        Assert.Contains("60000 blocks", editor.Messages[^1]); // the limit

        // With half as many blocks, the author gets back to the level.
        foreach (var surplus in Builder.Transform.Children()[300..]) Builder.PrefabProvider.DestroyPrefab(surplus.SceneObject);
        Builder.SaveAndLoadSection("root");
        Assert.True(Builder is { IsRoot: true, IsLoaded: true });
    }

    /// <summary>
    /// Whether there are changes depends on the content and not on a flag that any edit sets. One
    /// unit up and one down give the same position again.
    /// </summary>
    [Fact]
    public void Moving_a_block_back_is_no_change()
    {
        editor.Selected!.Transform.Position += Vector3.Up;
        Assert.True(Builder.isUnsaveChanged());
        editor.Selected!.Transform.Position -= Vector3.Up;
        Assert.False(Builder.isUnsaveChanged());
    }

    /// <summary>
    /// The file is broken after the backup was made, and both the catalogue and the builder then
    /// read it again. What is shown afterwards is incomplete, so saving it would destroy what is
    /// left in the file.
    /// </summary>
    [Fact]
    public void A_damaged_level_is_not_overwritten_but_a_backup_restores_it()
    {
        LoggedErrors.Expect("JsonReaderException");
        LoggedErrors.Expect("Save Failed");
        LoggedErrors.Expect("not loaded completely");
        Builder.backup.Save();
        File.WriteAllText(editor.BlockFile, "{ broken");
        Context.Instance.LevelManager.Reload();
        Builder.Reload();
        Builder.SaveLevel();
        // SaveLevel turns the refusal into a message, whereas this method throws, so direct
        // callers can't miss it.
        Assert.Throws<InvalidOperationException>(Builder.SaveCurrentSection);
        // Only the titles are compared, because the text after the colon contains details of the
        // error.
        Assert.Equal(["Unable to load the level", "Save Failed"], editor.Messages.Select(message => message.Split(':')[0]));
        Assert.Equal("{ broken", File.ReadAllText(editor.BlockFile));

        // The backup replaces the content of the open section. Single requires that exactly one
        // backup exists, the one made above.
        Builder.OverrideSection(Builder.backup.LoadBackup(Builder.backup.Revisions.Single().Path));
        Assert.Equal(["Base", "Block", "Start"], Builder.AllPrefabs.Select(block => block.Name));
    }

    [Fact]
    public void A_deleted_level_stays_deleted()
    {
        var folder = Builder.Level!.Path;
        // 0.02 minutes are 1.2 seconds, so an automatic backup would fall due during the 3 seconds
        // below and could create the folder anew.
        Context.Settings.BuilderSettings.Backup.AutoSaveMinutes = 0.02f;
        Builder.Delete();
        editor.Host.Step(3);
        Assert.False(Directory.Exists(folder) || Builder.isUnsaveChanged());
        Assert.Null(LevelSession.Settings.Level);
    }

    [Fact]
    public void Only_the_newest_backups_that_differ_are_kept()
    {
        var settings = Context.Settings.BuilderSettings.Backup;
        settings.AutoSaveMinutes = 0.1f;
        settings.Revisions = 3;
        settings.AutoSave = false;
        // 7 seconds are more than the interval of 0.1 minutes, or 6 seconds, but with automatic
        // backups switched off not even the folder appears.
        editor.Host.Step(7);
        Assert.False(Directory.Exists(BackupFolder));

        // Backups are numbered by their time in seconds. This one becomes an old one, and another without changes isn't kept.
        Builder.backup.Save();
        File.Move(Directory.GetFiles(BackupFolder).Single(), Path.Combine(BackupFolder, "backup_30.json"));
        Builder.backup.Save();
        Assert.Equal([30], Builder.backup.Revisions.Select(revision => revision.Number));

        // These were made while the computer's clock was ahead.
        foreach (var name in new[] { "backup_9000000000.json", "backup_9000000001.json", "backup_10000000000.json", "notes.json" })
            File.WriteAllText(Path.Combine(BackupFolder, name), "{}");
        // A backup equal to the last one would be dropped, so the level has to change first.
        editor.Place("Finish");

        // The interval of 6 seconds is over, so the next backup follows at once.
        settings.AutoSave = true;
        editor.Host.Step(1);
        var backups = Builder.backup.Revisions; // The new one's number follows the highest one.
        // The numbers are compared as numbers: as text, 10000000000 would come before 9000000001.
        // Five backups compete for three places, so 30 and 9000000000 are deleted. The file of
        // notes has no number and isn't listed.
        Assert.Equal([10000000001, 10000000000, 9000000001], backups.Select(revision => revision.Number));
        Assert.Equal(Builder.CurrentSnapshot(), Builder.backup.LoadBackup(backups[0].Path));
    }

    /// <summary>
    /// A file in the place of the backup folder makes each attempt fail. With an interval of 6
    /// seconds, the 8 seconds contain one attempt, and the next would follow at 12. Trying again at
    /// every step would log many errors.
    /// </summary>
    [Fact]
    public void A_failed_backup_is_not_retried_before_the_next_interval()
    {
        LoggedErrors.Expect("Backup Failed");
        LoggedErrors.Expect("IOException");
        File.WriteAllText(BackupFolder, "in the way");
        Context.Settings.BuilderSettings.Backup.AutoSaveMinutes = 0.1f;
        editor.Host.Step(8);
        Assert.Single(Builder.Logger.Logs);
    }

    [Fact]
    public void A_shared_group_is_backed_up_in_its_own_folder()
    {
        // The group is first made inside the level, then turned into a shared one, which appears
        // as "user_Base". Its backup belongs in the user's folder of blocks and not in the folder
        // of the level that happens to be open.
        editor.Select("Base");
        Builder.CreateBlock();
        Builder.LoadPrevious();
        editor.Choose("Base", "Create Global Block");
        editor.Choose("user_Base", "Edit");
        Builder.backup.Save();
        Assert.Single(Directory.GetFiles(Path.Combine(Context.UserRootPath, "Blocks", "Base", "backup")));
    }

    [Fact]
    public async Task Taking_pictures_does_not_change_the_level()
    {
        editor.Place("Finish");
        // Taken after the block was placed, so that only the pictures could make a difference.
        var before = Builder.CurrentSnapshot();
        var guids = Builder.PrefabProvider.GuidManager.GameObjects;

        // Stays at zero if the callback is never called, which the comparison below would then
        // report.
        var previewSize = (0, 0);
        Builder.levelPreviewSnapshot.TakeSnapshot(picture => previewSize = (picture.Width, picture.Height));
        var card = await Engine.Scene.SceneManager.Find<ScreenshotPrefab>()!
            .SnapScreenshot("Start", 64, 48, renderBounds: true, hideEditorGraphics: true);
        // Gives the preview's callback and any clean-up after the pictures time to run before the
        // checks.
        editor.Host.Step(1);

        Assert.Equal((960, 540), previewSize); // the size of every preview
        Assert.Equal((64, 48), (card.Width, card.Height));
        Assert.Equal(before, Builder.CurrentSnapshot());
        Assert.Equal(guids, Builder.PrefabProvider.GuidManager.GameObjects);
        // The picture of "Start" must not leave a second start object in the scene.
        Assert.Single(Engine.Scene.SceneManager.FindAllByTag("StartCheckpoint"));
    }
}
