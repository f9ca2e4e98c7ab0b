/*
 * Drives the editor's toolbar with simulated clicks and keys, then checks the builder, the
 * catalogue of levels and the folders on disk. The tests start from the new level that the base
 * class opens, with its three blocks. Press finds a button by its object's name, while User.Click
 * goes by the text or glyph on the screen. The session's settings are static, so a test that needs
 * another starting level changes them first and then calls Restart, which opens the editor again
 * with them.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

/// <summary>The toolbar's buttons, and the level picker and the options page that they open.</summary>
public sealed class ToolbarTests : PanelTest
{
    /// <summary>
    /// Looked up through the context at each use, so a test doesn't hold on to an old catalogue.
    /// </summary>
    private static LevelManager Catalogue => Context.Instance.LevelManager;

    /// <summary>
    /// Searches the scene at each use, so it can only be used while the picker is shown.
    /// </summary>
    private static LevelPicker Picker => SceneManager.Find<LevelPicker>()!;

    /// <summary>
    /// The session points to a level of a campaign that isn't writable before the editor starts
    /// again. The editor then has no level, and neither Escape nor a cancel button leads past the
    /// picker, which lists only the writable campaign.
    /// </summary>
    [Fact]
    public void A_read_only_level_is_not_opened_but_a_new_one_can_be_added()
    {
        // Needs a campaign that isn't writable and has at least one level, or the test ends with
        // an exception here.
        var builtIn = Catalogue.Campaings.First(campaign => !campaign.Writable);
        LevelSession.Settings.Campaign = builtIn;
        LevelSession.Settings.Level = builtIn.AllLevels[0].Level;
        Restart();
        User.Press(KeyCode.Escape);
        Assert.Null(Builder.Level);
        Assert.False(User.Sees("CANCEL"));
        Assert.Equal([Catalogue.MiscCampaign], User.FindBeside<Select>("CAMPAIGN").List.Value);
        Assert.Null(FindButton("Delete Campaign"));

        // A new campaign has no levels yet, so there is nothing to open until one is added.
        Press("Add Campaign");
        Assert.False(User.Sees("OPEN"));
        Press("Add Level");
        User.Click("OPEN");
        Assert.Equal(["New Campaign", "New Level"], Builder.BreadCrumpts.Value);
        Assert.Equal("Block", Editor.Selected!.Name); // as in every new level
    }

    /// <summary>
    /// The picker has an exit of its own only when there is no level to go back to. Leaving takes a
    /// while, so the test steps the host until the builder is gone.
    /// </summary>
    [Fact]
    public void The_editor_can_be_left_when_no_level_is_open()
    {
        Press("Menu");
        Assert.Null(FindButton("Lone Exit"));

        LevelSession.Settings.Level = null;
        Restart();
        Press("Lone Exit");
        Assert.True(Editor.Host.StepUntil(() => BuilderManager.Instance is null, 20));
    }

    /// <summary>
    /// Two ways lead away from a changed level: adding one directly, and opening one in the picker.
    /// Cancelling the question must stop both.
    /// </summary>
    [Fact]
    public void Cancelling_the_save_question_keeps_the_level_open()
    {
        var open = Builder.Level;
        // The additional block is the unsaved change that makes the editor ask.
        Editor.Place("Finish");
        Press("Add");
        CancelSaveQuestion();
        // The open level is the only one here. A second one would mean that it was created in
        // spite of the cancelled question.
        Assert.Single(Catalogue.MiscCampaign.AllLevels);

        Press("Menu");
        Press("Add Level");
        User.Click("OPEN");
        CancelSaveQuestion();
        Assert.Same(open, LevelSession.Settings.Level);
        Assert.True(Builder.isUnsaveChanged());
    }

    [Fact]
    public void The_level_picker_opens_a_group_of_the_level()
    {
        // A single block can't be opened, so its card isn't offered.
        Editor.Select("Block");
        Builder.CreateBlock();

        // Base has content of its own, so CreateBlock turns it into a group and opens it. "Back"
        // returns to the root, from where the picker must offer both sections.
        Editor.Select("Base");
        Builder.CreateBlock();
        Press("Back");
        Press("Menu");
        Assert.Equal(["root", "Base"], User.FindBeside<Select>("SECTION").List.Value);
        User.Click("ROOT");
        User.Click("BASE");
        User.Click("OPEN");
        Assert.Equal("Base", Builder.Section, ignoreCase: true);
        Assert.True(Builder.IsLoaded);
    }

    [Fact]
    public void Deleting_the_level_asks_and_then_shows_the_level_picker()
    {
        // The path is kept now because no level is open after the deletion.
        var folder = Builder.Level!.Path;
        Press("Delete");
        User.Click(GoogleIcons.clear);
        Assert.True(Directory.Exists(folder));

        Press("Delete");
        User.Click(GoogleIcons.check);
        Assert.False(Directory.Exists(folder));
        // With the level gone there is nothing to return to, so the picker can't be cancelled and
        // has no level chosen.
        Assert.Equal((false, null), (Picker.Cancelable, Picker.Level));
    }

    [Fact]
    public void Deleting_the_open_group_asks_and_then_returns_to_the_level()
    {
        // CreateBlock leaves the new group open, so "Delete" applies to this group and not to the
        // level.
        Editor.Select("Base");
        Builder.CreateBlock();
        var folder = Builder.CurrentBlockGroup!.Path;
        Press("Delete");
        User.Press(KeyCode.Escape);
        Assert.True(Directory.Exists(folder));

        // The level still refers to the deleted group.
        LoggedErrors.Allow("Base");
        Press("Delete");
        User.Click(GoogleIcons.check);
        Assert.Equal((false, true), (Directory.Exists(folder), Builder.IsRoot));
    }

    [Fact]
    public void A_tooltip_hides_when_its_button_is_left_or_pressed()
    {
        // It appears after a moment, for which Find waits.
        User.MoveTo(User.CenterOf(FindButton("Exit")!));
        // Sees looks at once, so this must come before Find, which waits: the tooltip may not
        // appear immediately.
        Assert.False(User.Sees("LEAVE THE EDITOR"));
        var tooltip = User.Find("LEAVE THE EDITOR");
        Assert.True(Neighbours.PixelAreaOf(tooltip.Rect).XMax <= Screen.Width);

        User.MoveTo(User.CenterOf(FindButton("Save")!));
        User.Find("SAVE THE LEVEL");
        // The pointer stays on the button after the click. The step that follows gives a wrongly
        // kept tooltip time to show up.
        Press("Save");
        Editor.Host.Step(1);
        Assert.False(User.Sees("LEAVE THE EDITOR") || User.Sees("SAVE THE LEVEL"));
    }

    [Fact]
    public void Deleting_the_campaign_of_the_open_level_closes_that_level()
    {
        // The level is put into a campaign of its own, because deleting that campaign must also
        // close the level. The picker then falls back to the campaign "Misc".
        Builder.Load(Catalogue.CreateLevel(Catalogue.CreateCampaign()).Level, "root");
        Press("Menu");
        Press("Delete Campaign");
        User.Click(GoogleIcons.check);
        Assert.Equal((false, false, "Misc"), (Builder.IsLoaded, Picker.Cancelable, Picker.Campaign!.Name));
    }

    /// <summary>
    /// The backup holds the three blocks of a new level, and "Finish" is the fourth. Confirming
    /// brings back 3 blocks, and refusing keeps 4.
    /// </summary>
    [Theory]
    [InlineData(GoogleIcons.check, 3)]
    [InlineData(GoogleIcons.close, 4)]
    public void A_backup_replaces_the_level_only_after_confirmation(string answer, int expectedBlocks)
    {
        Builder.backup.Save();
        var folder = Path.Combine(Builder.Level!.Path!, "backup");
        // The number in a backup's file name is its time, so renaming the file gives the entry in
        // the list a caption that is known in advance.
        File.Move(Directory.GetFiles(folder)[0], Path.Combine(folder, "backup_60.json"));
        Editor.Place("Finish");
        Press("Backup");
        User.Click("Thursday, Jan 01 1970 00:01:00"); // 60 seconds of Unix time
        User.Click(answer);
        Assert.Equal(expectedBlocks, Builder.AllPrefabs.Count);
    }

    [Fact]
    public void The_error_button_is_red_while_there_are_errors()
    {
        // The error survives a reload of the same level, but loading a different level clears it.
        LoggedErrors.Expect("failure");
        Fail();
        Builder.Reload();
        Assert.Equal(Style.Error, FindButton("Errors")!.BackgroundOff);
        Builder.Load(Catalogue.CreateLevel(Catalogue.MiscCampaign).Level, "root");
        Assert.Equal(Style.Paper, FindButton("Errors")!.BackgroundOff);

        Fail();
        // The message of the inner exception is appended after a bar. Single also proves that the
        // first failure is no longer in the log.
        Assert.Equal("failure | reason", SceneManager.Find<ErrorConsole>()!.Logs.Single().Message);

        Press("Errors");
        User.Click("CLEAR");
        Assert.Equal(Style.Paper, FindButton("Errors")!.BackgroundOff);

        // The exception is thrown inside the callback, so LogError catches and logs it instead of
        // ending the test.
        static void Fail() => BuilderUi.LogError(() => throw new InvalidOperationException("failure", new IOException("reason")));
    }

    [Fact]
    public void Choosing_a_taken_shortcut_swaps_the_two()
    {
        // "Duplicate" gets the Delete key, and "delete" the D key. Escape leaves that as it is.
        Press("Options");
        User.Click("DUPLICATE BLOCK");
        User.Press(KeyCode.Delete);
        User.Click("DELETE BLOCK");
        User.Press(KeyCode.Escape);
        Assert.True(User.Sees("D"));
        User.Click("FOCUS CAMERA");
        // The caption has a fixed order of modifiers: Shift is pressed before Alt here, but Alt is
        // shown first.
        User.Press(KeyCode.LeftShift, KeyCode.LeftAlt, KeyCode.K);
        User.Find("ALT + SHIFT + K");

        // Shortcuts don't act on this page, which Escape closes.
        User.Press(KeyCode.Delete);
        User.Press(KeyCode.Escape);
        Assert.Equal(3, Builder.AllPrefabs.Count);

        // The same key did nothing while the page was open. Now it duplicates the selected block,
        // which makes 4 of 3.
        User.Press(KeyCode.Delete);
        Assert.Equal(4, Builder.AllPrefabs.Count);

        // The restart discards the duplicate, but not the shortcuts.
        Restart();
        // The stored level has 3 blocks again, and D deletes one, which leaves 2. Restart reads
        // the settings from storage, so this also shows that the swap was stored.
        User.Press(KeyCode.D);
        Assert.Equal(2, Builder.AllPrefabs.Count);
    }
}
