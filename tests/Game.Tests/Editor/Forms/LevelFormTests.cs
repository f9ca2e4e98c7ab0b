/*
 * Drives the level settings form as an author would, through captions and button texts, and checks
 * the open level, its files and the dialogs that appear. A test opens the form with "Edit",
 * changes fields itself or through FillInEverything, and ends with a save, a cancel or Escape.
 * ReloadFromDisk then reads catalogue and level again, so that the assertions after it see what
 * was written and not what was in memory. Where a step is meant to log an error,
 * LoggedErrors.Expect comes before that step.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Inspector;
using Rollendra.Game.Objects;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

public sealed class LevelFormTests : EditorFormTest
{
    /// <summary>
    /// Asks the builder at each use, so it means the level that is open now, also after a reload or
    /// after another level was loaded.
    /// </summary>
    private Level Level => Builder.Level!;

    [Fact]
    public void Cancel_changes_nothing()
    {
        // The whole level is compared as JSON, so a change in a field that the test doesn't name
        // would be noticed too.
        var before = Newtonsoft.Json.JsonConvert.SerializeObject(Level, LevelManager.JsonSettings);
        FillInEverything("Other");
        User.Click("CANCEL");
        Assert.Equal(before, Newtonsoft.Json.JsonConvert.SerializeObject(Level, LevelManager.JsonSettings));
        Assert.Equal("New Level", Level.Name);
    }

    /// <summary>
    /// The typed name is trimmed, and compared with other levels without regard to case: " b"
    /// becomes "b", meets "B" and gets " (1)". Renaming "A" to "a" must not count the level as its
    /// own rival.
    /// </summary>
    [Theory]
    [InlineData("Tower ", "Tower")]
    [InlineData("a", "a")] // The open level is "A" itself.
    [InlineData(" b", "b (1)")] // There is a level "B".
    public void Save_stores_all_fields_under_a_free_name(string typedName, string savedName)
    {
        var campaign = OpenCampaign("A", "B");
        // Level "A" moves from the loose levels into a chapter, so the renaming has to find its
        // entry there. The chapter must take the entry before the next statement removes it from
        // the list.
        campaign.Chapters = [new Chapter { Name = "One", Levels = [campaign.Other[0]] }];
        campaign.Other.RemoveAt(0);
        Catalogue.Save(campaign, refresh: true);
        // The block isn't saved here. Finding it after the reload shows that saving the form
        // stores the blocks as well.
        Editor.Place("Finish");
        var seed = Level.RngSeed;

        FillInEverything(typedName, author: "Mira", description: "High", type: "ARENA");
        User.Click("SAVE");
        ReloadFromDisk();

        Assert.Equal(savedName, Catalogue.GetCampaign("New Campaign")!.Chapters[0].Levels.Single().Name);
        Assert.Equal((savedName, "Mira", "High", LevelType.Arena), (Level.Name, Level.Author, Level.Description, Level.LevelType));
        Assert.Equal((true, true, Color.Magenta, seed), (Level.Locked, Level.LockedHidden, Level.BackgroundColor, Level.RngSeed));
        Assert.Equal(30, Level.LevelTimes!.Time); // the default
        Assert.Contains("fog_0_startdistance", Level.Effects.Keys);
        Assert.NotNull(Editor.Find("Finish"));
        // One folder for each of the two levels. A third would mean that the renaming left the old
        // folder behind.
        Assert.Equal(2, Directory.GetDirectories(campaign.Path!).Length);
    }

    [Fact]
    public void The_texts_are_filled_in_with_tab_between_them()
    {
        Press("Edit");
        // This adds text fields for times to the form. Tab must still lead from the name to the
        // author and then to the description.
        Press("Create Times");
        FillInTurn("NAME", "Tower", "Mira", "High");
        User.Click("SAVE");
        Assert.Equal(("Tower", "Mira", "High"), (Level.Name, Level.Author, Level.Description));
    }

    [Fact]
    public void Escape_asks_only_when_something_would_be_lost()
    {
        // Showing a stored effect is no change.
        Level.Effects = new() { ["fog_0_enabled"] = "True" };
        Press("Edit");
        User.Press(Engine.Input.KeyCode.Escape);
        Assert.Empty(Dialogs);

        Press("Edit");
        Fill("NAME", "Tower");
        // The edit exists only in the form so far, yet it must already count as unsaved when the
        // game is about to quit.
        Assert.True(Find<InterruptQuit>().IsUnsaved());
        User.Click("RACE"); // Leaves the text box, where Escape would only end the typing.
        User.Press(Engine.Input.KeyCode.Escape);
        // "No" returns to the form with the typed name intact. The second Escape below is answered
        // with "Yes", which drops the name.
        AnswerNo();
        Assert.Equal("Tower", Find<EditLevelSettings>().Value.Name);
        User.Press(Engine.Input.KeyCode.Escape);
        AnswerYes();
        Assert.Empty(Dialogs);
        Assert.Equal("New Level", Level.Name);
    }

    /// <summary>
    /// With "level.json" blocked, no setting is stored and the author stays null. With
    /// "campaign.json" blocked, the author is already stored, but the level is still called "A".
    /// </summary>
    [Theory]
    [InlineData("A/level.json", null)]
    [InlineData("campaign.json", "Mira")] // Only the renaming fails, after the other settings were saved.
    public void A_failed_save_can_be_repeated(string blockedFile, string? authorAfterFailure)
    {
        var campaign = OpenCampaign("A");
        // These times belong to the campaign's entry and not to the form. They must survive the
        // failed attempt as well as the repeated one, which the last assertion checks.
        campaign.Other[0].LevelTimes = LevelTimes.Default;
        FillInEverything("Tower", author: "Mira");
        SaveWithBlockedFile(Path.Combine(campaign.Path!, blockedFile));
        Assert.Equal(("A", authorAfterFailure), (Level.Name, Level.Author));

        // The form is still open with its values, so a second click is enough once the file's path
        // is free again.
        User.Click("SAVE");
        ReloadFromDisk();
        Assert.Equal(("Tower", "Mira"), (Level.Name, Level.Author));
        Assert.NotNull(Catalogue.GetCampaign(campaign.Name)!.Other.Single().LevelTimes);
    }

    [Fact]
    public void Blocks_that_cannot_be_loaded_are_not_overwritten()
    {
        LoggedErrors.Expect("JsonReaderException");
        // The level still opens with its settings, but without its blocks. Saving the author must
        // not replace the unreadable file with an empty set of blocks.
        File.WriteAllText(Editor.BlockFile, "{ broken");
        ReloadFromDisk();
        Press("Edit");
        Fill("AUTHOR", "Mira");
        User.Click("SAVE");
        Assert.Equal(("Mira", "{ broken"), (Level.Author, File.ReadAllText(Editor.BlockFile)));
    }

    [Fact]
    public void A_level_in_an_old_format_is_not_overwritten()
    {
        LoggedErrors.Expect("FileNotFoundException");
        LoggedErrors.Expect("old form");
        const string old = """{"Version":"1.4.0","BlockGroups":{"root":{}},"Materials":[{"Name":"What?"}]}""";
        // Without the block file, and with the block groups inside "level.json", the reload logs
        // both expected errors. Unlike with broken blocks, the save as a whole is refused here,
        // and the file keeps its exact text.
        File.Delete(Editor.BlockFile);
        File.WriteAllText(Path.Combine(Level.Path!, "level.json"), old);
        ReloadFromDisk();
        Press("Edit");
        Fill("AUTHOR", "Mira");
        User.Click("SAVE");
        User.Find("SAVE FAILED");
        Assert.Equal(old, File.ReadAllText(Path.Combine(Level.Path!, "level.json")));
    }

    [Theory]
    [InlineData("../x")]
    [InlineData("What?")]
    [InlineData("")]
    public void A_refused_name_keeps_the_form_open_and_says_why(string typed)
    {
        Press("Edit");
        Fill("AUTHOR", "Mira");
        Fill("NAME", typed);
        User.Click("SAVE");
        // The message repeats the typed name after an empty line. For the empty name, TrimEnd
        // removes the line breaks, so that just "NOT A FILE NAME" is searched.
        User.Find($"NOT A FILE NAME\n\n{typed}".TrimEnd());
        Confirm();
        Assert.Equal("New Level", Level.Name);

        // The author's name was typed before the refusal and isn't typed again, so the last
        // assertion also shows that the form kept it.
        Fill("NAME", "Tower");
        User.Click("SAVE");
        Assert.Equal(("Tower", "Mira"), (Level.Name, Level.Author));
    }

    [Theory]
    [InlineData(0, "isn't a PNG or JPEG")]
    [InlineData(8193, "is too large")]
    public async Task A_thumbnail_that_cannot_be_shown_is_refused_before_it_is_copied(int width, string reason)
    {
        LoggedErrors.Expect(reason);
        var file = Path.Combine(Context.UserRootPath, "notes.png");
        // Width 0 stands for three bytes that are no picture. Otherwise the file is a real PNG,
        // 8193 pixels wide and 1 high, which is refused only for its size.
        File.WriteAllBytes(file, width > 0 ? new Texture2D(width, 1).ToPng() : [1, 2, 3]);
        Press("Edit");
        await User.FindBeside<TexturePicker>("THUMBNAIL").Pick(file);
        User.Find("CANNOT USE PICTURE");
        Assert.False(File.Exists(Path.Combine(Level.Path!, "notes.png")));
    }

    [Fact]
    public void Music_that_cannot_be_played_is_refused_before_it_is_copied()
    {
        LoggedErrors.Expect("neither Ogg Vorbis nor WAV");
        var file = Path.Combine(Context.UserRootPath, "song.mp3");
        File.WriteAllText(file, "ID3");
        Press("Edit");
        var theme = User.FindBeside<ResourcePicker>("THEME");
        // Answers the question for a file in advance, so that the click below picks "song.mp3"
        // without a file dialog.
        theme.GetComponentInChildren<EditorFilePicker>()!.Ask = _ => Task.FromResult<string?>(file);
        User.Click(theme.GetComponentInChildren<OldButton>()!);
        User.Find("CANNOT USE SOUND");
        Confirm();
        Assert.Null(theme.Value);
        Assert.False(File.Exists(Path.Combine(Level.Path!, "song.mp3")));
    }

    [Fact]
    public void An_invalid_time_keeps_the_form_open_and_says_why()
    {
        Press("Edit");
        Press("Create Times");
        Fill("TIME LIMIT", "1:30");
        User.Click("SAVE");
        User.Find("NOT A NUMBER\n\n1:30");
    }

    [Fact]
    public void Medal_times_stay_distinct_and_sorted()
    {
        Press("Edit");
        // The second click of the double-click must not delete the times that the first has just
        // created.
        User.DoubleClick(FindButton("Create Times")!); // The button for deleting them appears at the same place.
        var times = Find<EditLevelTimes>();
        Assert.Equal([40, 20, 10, 5, -1], times.Value!.MedalTimes);
        // No time is selected yet. ReplaceTime therefore clicks a time before it presses this
        // button.
        Assert.False(FindButton("Edit Time")!.Interactable);

        ReplaceTime("10", "20");
        User.Find("THIS TIME ALREADY EXIST.");
        Confirm();
        // The list was 40, 20, 10, 5, -1, since the duplicate 20 was refused. When -1 becomes 25,
        // it moves from the last place to the second, because the times are sorted downwards.
        ReplaceTime("-1", "25");
        Assert.Equal([40, 25, 20, 10, 5], times.Value.MedalTimes);
        Assert.True(User.Sees("25"));

        User.DoubleClick(FindButton("Delete Times")!);
        User.Click("SAVE");
        Assert.Null(Level.LevelTimes);

        void ReplaceTime(string old, string text)
        {
            User.Click(old);
            Press("Edit Time");
            User.Fill(User.FindBeside<InputBox>("EDIT"), text);
            Confirm();
        }
    }

    [Fact]
    public void Stored_effects_do_not_run_in_the_form_and_can_be_deleted()
    {
        Level.Effects = new() { ["fog_0_enabled"] = "True", ["lighting_0_ambient"] = "0xFF0000FF" };
        var ambient = Atmosphere.AmbientLight;
        Press("Edit");
        // One step gives the effects the chance to run. Fog must stay off and the ambient light
        // must be as it was before the form opened.
        Editor.Host.Step(1);
        Assert.Equal((false, ambient), (Atmosphere.Fog, Atmosphere.AmbientLight));

        // The effect's menu is the last button beside its "FOG" label, so the lookup depends on
        // the order of the buttons in that row.
        var menuOfFog = User.Find("FOG").Transform.Parent!.GetComponentsInChildren<OldButton>()[^1];
        User.Click(menuOfFog);
        User.Click("DELETE");
        User.Click("SAVE");
        Assert.Equal("0xFF0000FF", Level.Effects["lighting_0_ambient"]);
        Assert.DoesNotContain(Level.Effects.Keys, key => key.StartsWith("fog"));
    }

    [Fact]
    public void Taking_a_thumbnail_without_saving_keeps_unsaved_changes()
    {
        // The placed block is the unsaved change that makes the form ask before it takes the
        // picture.
        var finish = Editor.Place("Finish");
        Press("Edit");
        Press("Take Thumbnail");
        var question = SceneManager.FindAll<Dialog>().Single(dialog => dialog.TitleLabel == "UNSAVE CHANGES");
        var withoutSaving = question.Actions[1];
        User.Click(withoutSaving);
        Editor.Host.Step(1);

        // Each JPEG file begins with these two bytes, so the test can tell that a picture was
        // written without decoding it.
        byte[] startOfJpeg = [0xFF, 0xD8];
        Assert.Equal(startOfJpeg, File.ReadAllBytes(Path.Combine(Level.Path!, "thumbnail.jpg"))[..2]);
        Assert.Equal("thumbnail.jpg", Find<EditLevelSettings>().Value.ThumbnailPath);
        // The block would be gone if the level had been reloaded, and the level wouldn't count as
        // changed if it had been saved.
        Assert.True(finish.IsAlive && Builder.isUnsaveChanged());
    }

    [Fact]
    public void An_export_that_fails_says_why_and_leaves_no_folder()
    {
        LoggedErrors.Expect("Goal is missing");
        Press("Edit");
        User.Click("EXPORT");
        User.Find("CANNOT EXPORT ZOZEZIVIV");
        User.Find("GOAL IS MISSING");
        Assert.False(Directory.Exists(Path.Combine(Application.DataFolder, "Exports")));
    }

    [Fact]
    public void Renaming_the_level_and_visiting_a_group_keep_view_and_selection()
    {
        // The camera doesn't show this block, and mustn't move to it later.
        Editor.Place("Block", "Far").Transform.LocalPosition = new Vector3(40, 0, 0);
        var view = Builder.tools.Camera.CurrentViewpoint;
        Press("Edit");
        Fill("NAME", "Other");
        User.Click("SAVE");
        Assert.Equal("Far", Editor.Selected!.Name);

        // Makes a group, which opens it, and returns to the level.
        Builder.CreateContainer();
        Editor.Selected!.Name = "Pair";
        Editor.Place("Block");
        // Placing the block has selected it, but CreateBlock works on the selection, so the
        // container has to be selected again.
        Editor.Select("Pair");
        Builder.CreateBlock();
        Builder.LoadPrevious();
        Editor.Host.Step(1);
        Assert.Equal("Pair", Editor.Selected!.Name);
        Assert.Equal(view, Builder.tools.Camera.CurrentViewpoint);
    }

    [Fact]
    public void A_secret_shows_the_level_that_has_its_name_or_had_it_last()
    {
        var campaign = OpenCampaign("Sky", "Cave");
        Editor.Place("SecretArea").GetComponentInChildren<SecretAreaZone>()!.LevelName = "Cave";
        Builder.SaveLevel();

        // Another author's level, which claims to have had the name last, is ignored.
        const string foreignLevel = """{"WorkshopId":8,"Locked":true,"FormerNames":{"Cave":"9999-01-01"}}""";
        // The date lies far after those of the renamings below, so "Trap" would win if the latest
        // date alone decided.
        File.WriteAllText(Path.Combine(Directory.CreateDirectory(campaign.Path + "/Trap").FullName, "level.json"), foreignLevel);

        // The secret follows its level through two names, until another level is called "Cave".
        Assert.Equal("Cavern", ShownAfterRenaming("Cave", "Cavern"));
        Assert.Equal("Pit", ShownAfterRenaming("Cavern", "Pit"));
        Catalogue.CreateLevel(Catalogue.GetCampaign(campaign.Name)!);
        Assert.Equal("Cave", ShownAfterRenaming("New Level", "Cave"));

        // It follows that one too. When that is deleted, the first level gets its name back.
        Assert.Equal("Hill", ShownAfterRenaming("Cave", "Hill"));
        Catalogue.Delete(Find("Hill"));
        Assert.Equal("Cave", ShownAfterRenaming("Pit", "Cave"));

        // Fetches the campaign by name each time, because the object from the start of the test is
        // older than the reloads.
        Level Find(string level) => Catalogue.GetCampaignLevel(Catalogue.GetCampaign(campaign.Name), level)!.Level!;

        // Renames a level through the form, reloads, and returns the level that the secret in
        // "Sky" then shows in the inspector. Single fails if no option or more than one is
        // selected.
        string ShownAfterRenaming(string oldName, string newName)
        {
            Builder.Load(Find(oldName), "root");
            Press("Edit");
            Fill("NAME", newName);
            User.Click("SAVE");
            ReloadFromDisk();
            Builder.Load(Find("Sky"), "root");
            var secret = Editor.Find("Secret Area").GetComponentInChildren<SecretAreaFragment>()!;
            return secret.LevelNameAttribute.Value.selectedOptions.Single();
        }
    }

    [Fact]
    public void Badges_show_that_a_group_is_shared_and_has_its_own_files()
    {
        Editor.Select("Base");
        Builder.CreateBlock();
        Assert.Null(Find<GroupAttributes>().GetComponentInChildren<Engine.Ui.Label>());

        Builder.LoadPrevious();
        Editor.Choose("Base", "Create Custom Resource");
        Editor.Choose("Base", "Create Global Block");
        // Sharing has changed the group's id from "Base" to "user_Base", so the old id can't be
        // used here.
        Editor.Choose("user_Base", "Edit");
        Editor.Host.Step();
        Assert.True(User.Sees(GoogleIcons.language + GoogleIcons.archive)); // shared, with own files
    }

    [Fact]
    public void The_scripts_button_opens_the_levels_scripts()
    {
        var folder = Path.Combine(Level.Path!, "scripts");
        // The unsaved block makes the button ask first. The scripts folder must not be created
        // before that question is answered.
        Editor.Place("Finish");
        Press("Scripts");
        Assert.False(Directory.Exists(folder));

        var save = SceneManager.Find<Dialog>()!.Actions[0];
        User.Click(save);
        var opened = Editor.Host.StepUntil(() => SceneManager.Active.Name == LevelLoader.ScriptingScene, 10);
        Assert.True(opened && Directory.Exists(folder));
        Assert.Equal(Path.GetFullPath(folder), Path.GetFullPath(Game.Scripting.GraphEditor.GraphEditorContext!.DirectoryPath));
    }

    /// <summary>
    /// Opens the form and changes its fields, but leaves it open, so the caller decides between
    /// saving and cancelling. The two switches are clicked and not set, so they end up on only if
    /// they were off before.
    /// </summary>
    private void FillInEverything(string name, string author = "Mira", string description = "High", string type = "ARENA")
    {
        Press("Edit");
        Fill("NAME", name);
        Fill("AUTHOR", author);
        Fill("DESCRIPTION", description);
        User.Click(type);
        User.FindBeside<ColorBox>("BACKGROUND").Value = Color.Magenta;
        User.Click(User.FindBeside<SwitchToggle>("LOCKED"));
        User.Click(User.FindBeside<SwitchToggle>("LOCKED HIDDEN"));
        Press("Create Times");
        Press("Add Effect");
        User.Click("FOG");
    }
}
