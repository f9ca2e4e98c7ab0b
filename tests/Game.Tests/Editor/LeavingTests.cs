/*
 * Drives the editor through its exits and checks what becomes of unsaved work, of the window and
 * of the place where a race starts. xUnit builds a new instance for each test case, so each has
 * its own EditorRun, disposed afterwards, and a User that clicks on the same host. A test changes
 * the level through Builder or the run, triggers an exit, answers the dialogs by icon and then
 * compares the state. The race tests call Subsystems.Register before anything else and step the
 * host until the race, and later the builder, reports that it has loaded.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Race;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

/// <summary>The ways out of the editor, and what they ask.</summary>
public sealed class LeavingTests : IDisposable
{
    /// <summary>
    /// Dialog buttons are found by the text of their label, which is an icon, so these are label
    /// texts and not captions.
    /// </summary>
    private const string Yes = GoogleIcons.check;
    private const string No = GoogleIcons.clear;
    private const string Cancel = GoogleIcons.remove;

    private readonly EditorRun editor = new();
    private readonly User user;

    public LeavingTests() => user = new User(editor.Host);

    /// <summary>
    /// Asked of the run at each use, so a condition such as "Builder is { IsLoaded: true }" sees
    /// the builder that the run holds at that moment.
    /// </summary>
    private BuilderManager Builder => editor.Builder;

    public void Dispose() => editor.Dispose();

    /// <summary>Clicks a button. The dialog's title comes before it, and may have the same icon.</summary>
    private void Answer(Dialog dialog, string icon)
    {
        user.Click(dialog.GetComponentsInChildren<Engine.Ui.Label>().Last(label => label.Text == icon));
        // The click only starts the answer; the host needs some steps before a test can rely on
        // its effect.
        editor.Host.Step(0.5f);
    }

    [Theory]
    [InlineData(Yes, true, true, false)]
    [InlineData(Yes, false, false, true)]
    [InlineData(No, true, true, true)]
    [InlineData(Cancel, true, false, true)]
    public void Unsaved_changes_are_left_only_when_saved_or_discarded(string answer, bool canBeSaved, bool isLeft, bool isUnsaved)
    {
        var timesLeft = 0;
        // Nothing has changed yet, so the action runs at once and no dialog opens. This first call
        // is why leaving shows as 2 further down.
        Builder.WarnSave(() => timesLeft++);
        Assert.Equal(1, timesLeft);

        // Without its start, a level can't be saved.
        editor.Select(canBeSaved ? "Block" : "Start");
        Builder.DeletePrefab();
        // Gives the Delete key below a target. If the key got past the dialog, "Base" would go and
        // the final count of 2 would be wrong.
        editor.Select("Base");
        Builder.WarnSave(() => timesLeft++);
        user.Find("UNSAVE CHANGES");
        editor.Press(KeyCode.Delete); // Deletes nothing while the dialog is open.
        Answer(SceneManager.Find<Dialog>()!, answer);

        // With Yes and a deleted "Start", saving fails: the counter stays at 1 and the change
        // stays unsaved, giving (false, true). With No the action runs, but the level still counts
        // as changed, giving (true, true).
        Assert.Equal((isLeft, isUnsaved), (timesLeft == 2, Builder.isUnsaveChanged()));
        Assert.Equal(2, Builder.AllPrefabs.Count);
    }

    [Theory]
    [InlineData("leave")]
    [InlineData("quit")]
    [InlineData("delete")]
    public void Work_discarded_by_mistake_is_in_the_newest_backup(string mistake)
    {
        editor.Place("Finish");
        // Must be taken before the mistake, because all three ways out may alter or drop the level
        // that it is compared with.
        var work = Builder.CurrentSnapshot();
        editor.Select("Base");
        if (mistake == "leave") Builder.WarnSave(Builder.Reload);
        else if (mistake == "quit") Application.RequestQuit();
        else editor.Press(KeyCode.Delete);
        if (mistake == "leave") user.Click(No); // to "Save?"
        if (mistake == "quit") user.Click(Yes); // to "Quit without saving?"

        Assert.Equal(work, Builder.backup.LoadBackup(Builder.backup.Revisions[0].Path));
    }

    [Fact]
    public void Closing_the_window_asks_only_after_a_change()
    {
        editor.Place("Finish");
        Application.RequestQuit();
        // A second request while the dialog is open must not stack another one, which
        // Assert.Single checks.
        Application.RequestQuit();
        var dialog = Assert.Single(SceneManager.FindAll<Dialog>());
        user.Find("UNSAVED CHANGES");
        Answer(dialog, No);
        Assert.False(Application.IsQuitting);

        Builder.SaveLevel();
        // Saving has cleared the change, so this request quits without a dialog to answer.
        Application.RequestQuit();
        Assert.True(Application.IsQuitting);
    }

    [Fact]
    public void A_right_click_on_the_track_starts_the_race_there_and_F2_leads_back()
    {
        Subsystems.Register(); // The real level scene instead of an empty one.

        // A block that physics moves counts as track too.
        var crate = editor.Place("Block");
        crate.Transform.Position = new Vector3(5, 0, 1);
        Game.Blocks.BlockFragment.DynamicComopnents["rigidbody"](crate);
        editor.SaveAndReopen();
        var point = new Vector3(5.5f, 0, 0.5f);
        // Selects the crate from the reopened level, where it comes last in the list, instead of
        // relying on the object placed before the reload.
        Builder.SelectedPrefab.Value = Builder.AllPrefabs[^1];
        Builder.tools.FocusSelection();

        // Neither a drag nor a click beside the track offers a start.
        editor.Drag(Builder.tools.Camera.ScreenPoint(point), new Vector2(20, 0), MouseButton.Right);
        editor.Click(point + Vector3.Left * 3 + Vector3.Forward * 5, MouseButton.Right);
        Assert.False(user.Sees("START FROM HERE"));

        editor.Click(point, MouseButton.Right);
        user.Click("START FROM HERE");
        Assert.True(editor.Host.StepUntil(() => GameManager.Instance is { Loaded: true }, 10));
        // The point went to the screen and back through the camera, so it is compared by distance
        // and not for equality.
        Assert.True(Vector3.Distance(point, GameManager.Instance!.Settings.StartPosition!.Value) < 0.01f);

        editor.Press(KeyCode.F2);
        Assert.True(editor.Host.StepUntil(() => Builder is { IsLoaded: true }, 10));
    }

    [Fact]
    public void A_right_click_in_a_group_starts_the_race_where_the_group_was_placed()
    {
        Subsystems.Register();
        // With nothing selected, the container is created at the top of the level and not inside
        // "Base".
        Builder.SelectedPrefab.Value = null;
        Builder.CreateContainer();
        editor.Selected!.Name = "Island";
        editor.Place("Block");
        editor.Select("Island").Transform.Position = new Vector3(5, 2, 1);
        Builder.CreateBlock();
        Assert.Equal("Island", Builder.Section);

        // The open group is shown around its own origin, but the race runs in the whole level. The
        // group stands at (5, 2, 1), so a click at (0.5, 0, -0.5) has to start the race at (5.5,
        // 2, 0.5).
        editor.Click(new Vector3(0.5f, 0, -0.5f), MouseButton.Right);
        user.Click("START FROM HERE");
        Assert.True(editor.Host.StepUntil(() => GameManager.Instance is { Loaded: true }, 10));
        Assert.True(Vector3.Distance(new Vector3(5.5f, 2, 0.5f), GameManager.Instance!.Settings.StartPosition!.Value) < 0.01f);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void F2_leads_from_the_race_of_an_open_group_to_where_the_group_was_opened(bool fromMenu)
    {
        Subsystems.Register();
        Builder.SelectedPrefab.Value = null;
        Builder.CreateContainer();
        editor.Selected!.Name = "Island";
        editor.Place("Block");
        // Far from "Base", so that the viewpoints of the two cases can't be mistaken for each
        // other.
        editor.Select("Island").Transform.Position = new Vector3(50, 2, 1);
        Builder.tools.FocusSelection();
        // Focusing moves the camera over time. Without this step, the viewpoint would be read in
        // mid-flight.
        editor.Host.Step(1);
        var viewpoint = Builder.tools.Camera.CurrentViewpoint;
        Builder.CreateBlock();
        // Opening the group from the menu happens while the camera looks at "Base", so that view
        // replaces the one of "Island" as the expected one.
        if (fromMenu)
        {
            Builder.LoadPrevious();
            editor.Select("Base");
            Builder.tools.FocusSelection();
            editor.Host.Step(1);
            viewpoint = Builder.tools.Camera.CurrentViewpoint;
            Builder.Load(Builder.Level!, "Island");
        }

        Assert.False(Builder.IsRoot);
        BuilderUi.PlayeLevel();
        Assert.True(editor.Host.StepUntil(() => GameManager.Instance is { Loaded: true }, 10));
        editor.Press(KeyCode.F2);
        Assert.True(editor.Host.StepUntil(() => Builder is { IsLoaded: true }, 10));

        Assert.Equal(viewpoint, Builder.tools.Camera.CurrentViewpoint);
    }

    [Fact]
    public void A_file_from_outside_is_copied_once_and_only_if_the_author_agrees()
    {
        var root = Builder.Level!.Path!;
        // The folder's name begins with the whole path of the level, so a check that only compares
        // the start of the text would take this file for one inside.
        var outside = Path.Combine(Directory.CreateDirectory(root + " 2").FullName, "song.ogg");
        File.WriteAllText(outside, "la");
        // A path inside the level needs no copy: it comes back relative and with forward slashes,
        // even though no such file exists here.
        Assert.Equal("a/b.png", TakeFile(root + "\\a\\b.png", interactive: false));
        Assert.Null(TakeFile(root, interactive: false)); // a folder
        Assert.Null(TakeFile(outside, interactive: false));
        Assert.Null(TakeFile(outside, interactive: true, No));
        Assert.Equal("song.ogg.bytes", TakeFile(outside, interactive: true, Yes));

        // The second "Yes" closes the message that the file exists.
        Assert.Null(TakeFile(outside, interactive: true, Yes, Yes));
        Assert.True(File.Exists(outside) && File.Exists(Path.Combine(root, "song.ogg.bytes")));

        // Names that Windows doesn't allow are changed. On Windows itself, there are no such files.
        if (OperatingSystem.IsWindows()) return;
        foreach (var (name, copy) in new[]
        {
            ("Shot 12:30.bytes", "Shot 12-30.bytes"), ("Shot 12?30.bytes", "Shot 12-30 (1).bytes"), ("con.bytes", "_con.bytes"),
            ("SONG.ogg", null), // Windows can't tell it from the first copy.
        })
        {
            outside = Path.Combine(root + " 2", name);
            File.WriteAllText(outside, "la");
            Assert.Equal(copy, TakeFile(outside, interactive: true, copy is null ? [Yes, Yes] : [Yes]));
        }

        // A link in the level to a file outside counts as outside.
        File.CreateSymbolicLink(Path.Combine(root, "link.ogg"), outside);
        Assert.Null(TakeFile(Path.Combine(root, "link.ogg"), interactive: false));

        string? TakeFile(string path, bool interactive, params string[] answers)
        {
            // The task is started but not awaited, because it can only finish once the clicks
            // below have answered its dialogs.
            var localPath = BuilderUtils.EnsureLocalPath(path, root, interactive, ".bytes");
            foreach (var answer in answers)
            {
                user.Click(answer);
                editor.Host.Step(0.5f);
            }

            // Reading Result of an unfinished task would block the test for good. The text makes a
            // missing answer show up as a failed comparison.
            return localPath.IsCompleted ? localPath.Result : "still asking";
        }
    }
}
