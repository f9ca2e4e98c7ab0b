/*
 * Edits a campaign in the editor's form and compares three states: the form's own value in Edited,
 * the open campaign, and the folders on disk. The constructor opens a campaign with the levels A
 * and B and then the form, so each test starts inside it. Changes stay in the form until its SAVE
 * is clicked, which copies, deletes and renames folders. Nested forms for chapters and levels have
 * a SAVE of their own, so the order of clicks decides which form is closed.
 */
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Editor;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

public sealed class CampaignFormTests : EditorFormTest
{
    /// <summary>
    /// These are the names of the form's lists, by which Click tells them apart.
    /// </summary>
    private const string Chapters = "Chapters";
    private const string OtherLevels = "Other Levels";
    private const string ChapterLevels = "Chapter Levels";

    private readonly Campaign campaign;

    public CampaignFormTests()
    {
        campaign = OpenCampaign("A", "B");
        Press("Menu");
        Press("Edit Campaign");
    }

    /// <summary>
    /// Looks the form up on each use, so it shows the current state of the edit and not what is
    /// saved.
    /// </summary>
    private static Campaign Edited => Find<EditCampaign>().Value;

    /// <summary>
    /// Read from disk on each use and sorted, because the system returns folders in no fixed order.
    /// </summary>
    private List<string?> Folders => [.. Directory.GetDirectories(campaign.Path!).Select(Path.GetFileName).Order()];

    [Fact]
    public void Cancel_changes_nothing()
    {
        // Gives B some times, so that the test can notice if they are lost.
        campaign.Other[1].LevelTimes = LevelTimes.Default;
        AddChapterWith("A");

        // Clears the times of all levels, which must only happen in the form.
        Click(Chapters, GoogleIcons.delete, "CHAPTER");
        AnswerYes();
        AddLevel("MISC / NEW LEVEL");
        User.Click("CANCEL");

        Assert.Empty(campaign.Chapters);
        Assert.Equal(["A", "B"], campaign.Other.Select(entry => entry.Name));
        Assert.NotNull(campaign.Other[1].LevelTimes);
        Assert.Equal(["A", "B"], Folders);
    }

    [Fact]
    public void A_level_is_copied_into_a_chapter_after_a_taken_campaign_name_was_corrected()
    {
        // Kept to show at the end that the level was copied and not moved.
        var original = Catalogue.MiscCampaign.Other[0].Level!.Path!;
        Fill("NAME", "colors"); // The game has a campaign "Colors".
        AddLevel("MISC / NEW LEVEL");
        AddChapterWith("NEW LEVEL");
        Click(Chapters, GoogleIcons.add);
        User.Click("SAVE");
        User.Find("NAME IS TAKEN\n\ncolors");
        // Closes the message. The form stays open with all changes, so only the name has to be
        // corrected.
        Confirm();
        Fill("NAME", "New Campaign");
        User.Click("SAVE");
        // Without this, the checks would see the objects in memory and not what was written.
        ReloadFromDisk();

        var saved = Catalogue.GetCampaign("New Campaign")!;
        Assert.Equal(["Chapter", "Chapter (1)"], saved.Chapters.Select(chapter => chapter.Name));
        Assert.Equal(("New Level", 30), (saved.ChapterLevels[0].Name, saved.ChapterLevels[0].LevelTimes!.Time)); // by default
        Assert.Equal(["A", "B"], saved.Other.Select(entry => entry.Name));
        Assert.Equal(["A", "B", "New Level"], Folders);
        Assert.True(File.Exists(Path.Combine(original, "block.json")));
    }

    [Fact]
    public void A_level_is_listed_exactly_once_wherever_it_is_moved()
    {
        // The chapter has A, so its second entry can only be B, and there is no level for a third.
        AddChapterWith("A");
        Click(Chapters, GoogleIcons.edit, "CHAPTER");
        Click(ChapterLevels, GoogleIcons.add);
        Click(ChapterLevels, GoogleIcons.edit);
        // A is already in the chapter, so it is not offered for a second entry.
        Assert.Equal(["B"], OfferedLevels());
        User.Click("SAVE");
        Click(ChapterLevels, GoogleIcons.add);
        Click(ChapterLevels, GoogleIcons.edit);
        Assert.Empty(OfferedLevels());
        User.Click("SAVE");

        // A leaves the chapter, and is one of the other levels again.
        Click(ChapterLevels, GoogleIcons.delete, "A");
        User.Click("SAVE");
        Assert.Equal(["B"], Edited.Chapters[0].Levels.Select(entry => entry.Name));
        Assert.Equal(["A"], Edited.Other.Select(entry => entry.Name));

        // B follows when the chapter is deleted, and loses the times that it got there by default.
        Click(Chapters, GoogleIcons.delete, "CHAPTER");
        // After No, the chapter must still be there with its level and times.
        AnswerNo();
        Assert.NotNull(Edited.Chapters[0].Levels[0].LevelTimes);
        Click(Chapters, GoogleIcons.delete, "CHAPTER");
        AnswerYes();
        // Outside a chapter, a level has no times unless it had them before.
        Assert.Equal([("A", null), ("B", null)], Edited.Other.Select(entry => (entry.Name, entry.LevelTimes)));
        Click(OtherLevels, GoogleIcons.edit, "A");
        // An entry still offers its own level, but not B, which has an entry itself.
        Assert.Equal(["A"], OfferedLevels());

        List<string?> OfferedLevels() =>
            [.. Find<EditCampaignLevel>().GetComponentInChildren<Select>()!.List.Value.Select(level => $"{level}")];
    }

    [Fact]
    public void The_texts_are_filled_in_with_tab_between_them()
    {
        FillInTurn("NAME", "Tour", "Mira", "Far");
        Assert.Equal(("Tour", "Mira", "Far"), (Edited.Name, Edited.Author, Edited.Description));
    }

    [Fact]
    public void Adding_a_level_says_why_none_can_be_added()
    {
        AddLevel("MISC / NEW LEVEL");
        // The only level elsewhere is "New Level", and the form has just taken that name.
        Click(OtherLevels, GoogleIcons.add);
        User.Find("THE NAMES OF ALL OTHER LEVELS ARE TAKEN");
        User.Click("CANCEL");
        // With its only level deleted, Misc has nothing left to offer, so the reason given must
        // change.
        Catalogue.Delete(Catalogue.MiscCampaign.Other[0].Level!);
        Click(OtherLevels, GoogleIcons.add);
        User.Find("NO OTHER CAMPAIGN HAS A LEVEL TO ADD");
    }

    [Fact]
    public void A_failed_save_changes_nothing_and_keeps_the_form_open()
    {
        AddLevel("MISC / NEW LEVEL");
        Click(OtherLevels, GoogleIcons.delete, "B");
        AnswerYes();
        // Saving would delete B and copy "New Level". As campaign.json cannot be written, neither
        // may remain done.
        SaveWithBlockedFile(Path.Combine(campaign.Path!, "campaign.json"));
        Assert.Equal(["A", "B"], Folders);
        Assert.Equal(["A", "B"], campaign.Other.Select(entry => entry.Name));

        // The form kept its changes, so a second click is enough once the file is free again.
        User.Click("SAVE");
        Assert.Equal(["A", "New Level"], Folders);
    }

    [Fact]
    public void Removing_the_open_level_asks_then_deletes_and_closes_it()
    {
        Click(OtherLevels, GoogleIcons.delete, "B");
        AnswerNo();
        Click(OtherLevels, GoogleIcons.delete, "A");
        AnswerYes();
        User.Click("SAVE");
        Assert.Equal(["B"], Folders);
        // A was the open level, while B was spared by the answer No.
        Assert.Null(Builder.Level);
        Assert.False(User.Sees("CANCEL")); // A level must be chosen now.
    }

    [Fact]
    public void A_copied_level_does_not_get_the_folder_of_a_deleted_one()
    {
        var loose = Catalogue.MiscCampaign.Other[0].Level!;
        // The author marks this level, so that it can be told from the deleted B once both have
        // the same name.
        loose.Author = "Mira";
        Catalogue.Save(loose, refresh: false);
        Catalogue.RenameLevel(loose, "B", refresh: true);
        Click(OtherLevels, GoogleIcons.delete, "B");
        AnswerYes();
        AddLevel("MISC / B");
        User.Click("SAVE");
        // The deleted folder's name is not used again within the same save, so the copy gets a
        // number.
        Assert.Equal(["A", "B (1)"], Folders);
        Assert.Equal("Mira", campaign.Other[1].Level!.Author);
    }

    [Fact]
    public void A_copied_level_does_not_inherit_the_progress_of_an_earlier_one()
    {
        // Leaves progress under a name that no level of this campaign has yet, as a deleted level
        // might.
        Context.Instance.GameProgressManager.For(campaign).UnlockLevel("New Level");
        AddLevel("MISC / NEW LEVEL");
        User.Click("SAVE");
        Assert.False(Context.Instance.GameProgressManager.For(campaign).GetUnlocked("New Level"));
    }

    /// <summary>
    /// The second name differs only in case. Where the file system ignores case, its folder seems
    /// to exist already, but it must not count as taken.
    /// </summary>
    [Theory]
    [InlineData("Tour")]
    [InlineData("new campaign")] // It was "New Campaign".
    public void The_open_level_moves_with_its_campaign(string name)
    {
        Fill("NAME", name);
        User.Click("SAVE");
        // A change made after the renaming shows that the open level is saved to the new folder.
        Editor.Place("Finish");
        Builder.SaveLevel();
        Assert.Equal([name, "A"], Builder.BreadCrumpts.Value);

        // "Misc" is always there. No folder has the old name.
        Assert.Equal(["Misc", name], Directory.GetDirectories(Path.GetDirectoryName(campaign.Path)!).Select(Path.GetFileName).Order());
        Assert.Contains("Finish", File.ReadAllText(Editor.BlockFile));
    }

    [Fact]
    public void Cancelling_the_save_question_keeps_the_campaigns_name()
    {
        // An unsaved change makes the editor ask before it renames the campaign of the open level.
        Editor.Place("Finish");
        Fill("NAME", "Tour");
        User.Click("SAVE");
        CancelSaveQuestion();
        User.Find("THE CAMPAIGN KEEPS ITS NAME");
        Assert.True(Directory.Exists(campaign.Path));
    }

    /// <summary>Selects a row, if one is given, and clicks one of the list's buttons.</summary>
    private void Click(string list, string icon, string? row = null)
    {
        // Single fails if no list or several lists have this name, so a click cannot go to the
        // wrong one.
        var editor = SceneManager.FindAll<ListEditor>().Single(editor => editor.Name == list);
        var labels = editor.GetComponentsInChildren<Engine.Ui.Label>();
        // The row must be selected first, because the buttons for editing and deleting act on the
        // selection. Without a row, they act on what is selected already, such as an entry that
        // was just added.
        if (row is not null) User.Click(labels.First(label => label.Text == row));
        User.Click(labels.First(label => label.Text == icon));
    }

    private void AddLevel(string text)
    {
        Click(OtherLevels, GoogleIcons.add);
        User.Click("-- SELECT LEVEL --");
        User.Click(text);
        // Saves only the entry. The campaign's form stays open.
        User.Click("SAVE");
    }

    /// <summary>
    /// Relies on a new entry being selected at once, so that the edit button opens it without a
    /// click on its row.
    /// </summary>
    private void AddChapterWith(string level)
    {
        Click(Chapters, GoogleIcons.add);
        Click(Chapters, GoogleIcons.edit);
        Click(ChapterLevels, GoogleIcons.add);
        Click(ChapterLevels, GoogleIcons.edit);
        User.Click(Find<EditCampaignLevel>().GetComponentInChildren<Select>()!);
        User.Click(level);
        User.Click("SAVE");
        // The first SAVE closes the level's form, and this one the chapter's.
        User.Click("SAVE");
    }
}
