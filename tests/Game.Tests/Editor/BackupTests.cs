/*
 * Checks when the editor makes backups and what they contain. Each test changes a level in a real
 * editor run, restores or deletes something, and compares the loaded backups with snapshots taken
 * on the way. Revisions lists the newest backup first, so the expected lists are in that order
 * too.
 */
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Editor;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

public sealed class BackupTests : IDisposable
{
    private readonly EditorRun editor = new();

    private BuilderManager Builder => editor.Builder;

    public void Dispose() => editor.Dispose();

    [Fact]
    public void Restoring_a_backup_first_backs_up_the_saved_and_the_unsaved_state()
    {
        // The oldest backup, from before "Finish" and "Trigger", is the one restored below.
        Builder.backup.Save();
        var old = Builder.backup.Revisions.Single().Path;
        editor.Place("Finish");
        Builder.SaveLevel();
        var saved = Builder.CurrentSnapshot();
        // Deletes "Finish", which is still selected after being placed. The saved and the unsaved
        // state therefore differ in both blocks.
        Builder.DeletePrefab();
        editor.Place("Trigger");
        var unsaved = Builder.CurrentSnapshot();

        Builder.OverrideSection(Builder.backup.LoadBackup(old));

        var backups = Builder.backup.Revisions.ConvertAll(revision => Builder.backup.LoadBackup(revision.Path));
        // The saved state is backed up before the unsaved one, so the unsaved one is newer and
        // comes first. The third entry would be the old backup.
        Assert.Equal([unsaved, saved], backups.Take(2));
    }

    [Fact]
    public void Restoring_one_backup_after_the_other_adds_none()
    {
        foreach (var id in new[] { "Finish", "Trigger", "Block" })
        {
            editor.Place(id);
            Builder.backup.Save();
        }

        var revisions = Builder.backup.Revisions;
        // Makes the saved state equal to the newest backup. From here on, each state that a
        // restore replaces is in a backup already, so six restores add nothing.
        Builder.SaveLevel();

        foreach (var (path, _) in revisions.Concat(revisions)) Builder.OverrideSection(Builder.backup.LoadBackup(path));

        Assert.Equal(revisions, Builder.backup.Revisions);
    }

    [Fact]
    public void Each_deletion_of_a_container_is_preceded_by_a_backup()
    {
        for (var i = 0; i < 3; i++)
        {
            // Clears the selection, so that a new container doesn't depend on the block placed in
            // the previous round.
            Builder.SelectedPrefab.Value = null;
            Builder.CreateContainer();
            editor.Place("Block");
        }

        var newestFirst = new List<TreeNode<SerializedBlock>>();
        while (Builder.AllPrefabs.Find(block => block.Name == "Container") is { } container)
        {
            // Has to be taken before the deletion, because the backup holds the level with the
            // container still in it.
            newestFirst.Insert(0, Builder.CurrentSnapshot());
            Builder.SelectedPrefab.Value = container;
            Builder.DeletePrefab();
        }

        var backups = Builder.backup.Revisions.ConvertAll(revision => Builder.backup.LoadBackup(revision.Path));
        Assert.Equal(newestFirst, backups);
    }

    [Fact]
    public void A_backup_finds_a_group_that_was_shared_after_it()
    {
        editor.Select("Base");
        // Turns the container "Base" into a group and opens it, so the next call has to go back to
        // the level before the backup.
        Builder.CreateBlock();
        Builder.LoadPrevious();
        Builder.backup.Save();
        // Sharing moves the group out of the level's own ones, while the backup still refers to it
        // as it was before.
        editor.Choose("Base", "Create Global Block");

        Builder.OverrideSection(Builder.backup.LoadBackup(Builder.backup.Revisions[0].Path));

        // "Base" is the container with the first two blocks of a new level.
        Assert.Equal(2, editor.Find("Base").GetComponentsInChildren<Block>().Count(block => block.ID is "Block" or "Start"));
    }
}
