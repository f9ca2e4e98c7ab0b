using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Editor;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

public sealed class CampaignFormTests : EditorFormTest
{
    private const string Chapters = "Chapters";
    private const string Others = "Other Levels";
    private const string Entries = "Chapter Levels";

    private readonly Campaign campaign;

    public CampaignFormTests()
    {
        campaign = OpenCampaign("A", "B");
        Press("Menu");
        Press("Edit Campaign");
    }

    private static Campaign Edited => Find<EditCampaign>().Value;

    private List<string?> Folders => [.. Directory.GetDirectories(campaign.Path!).Select(Path.GetFileName).Order()];

    [Fact]
    public void CancelChangesNothing()
    {
        campaign.Other[1].LevelTimes = LevelTimes.Default;
        AddChapterWith("A");
        Do(Chapters, GoogleIcons.delete, "CHAPTER");
        AgreeToDelete();
        AddLevel("MISC / NEW LEVEL");
        User.Click("CANCEL");

        Assert.Empty(campaign.Chapters);
        Assert.Equal(["A", "B"], campaign.Other.Select(entry => entry.Name));
        Assert.NotNull(campaign.Other[1].LevelTimes);
        Assert.Equal(["A", "B"], Folders);
    }

    [Fact]
    public void ALevelFromElsewhereIsCopiedAndGetsItsPlaceInAChapter()
    {
        var loose = Catalogue.MiscCampaign.Other[0].Level!.Path!;
        Fill("NAME", "colors");
        AddLevel("MISC / NEW LEVEL");
        AddChapterWith("NEW LEVEL");
        Do(Chapters, GoogleIcons.add);
        User.Click("SAVE");
        User.Find("NAME IS TAKEN\n\ncolors");
        Confirm();
        Fill("NAME", "New Campaign");
        User.Click("SAVE");
        ReloadFromDisk();

        var saved = Catalogue.GetCampaign("New Campaign")!;
        Assert.Equal(["Chapter", "Chapter (1)"], saved.Chapters.Select(chapter => chapter.Name));
        Assert.Equal(("New Level", 30), (saved.ChapterLevels[0].Name, saved.ChapterLevels[0].LevelTimes!.Time));
        Assert.Equal(["A", "B"], saved.Other.Select(entry => entry.Name));
        Assert.Equal(["A", "B", "New Level"], Folders);
        Assert.True(File.Exists(Path.Combine(loose, "block.json")));
    }

    [Fact]
    public void NoLevelCanBeListedTwiceOrGetLostOnItsWay()
    {
        AddChapterWith("A");
        Do(Chapters, GoogleIcons.edit, "CHAPTER");
        Do(Entries, GoogleIcons.add);
        Do(Entries, GoogleIcons.edit);
        Assert.Equal(["B"], Offered());
        User.Click("SAVE");
        Do(Entries, GoogleIcons.add);
        Do(Entries, GoogleIcons.edit);
        Assert.Empty(Offered());
        User.Click("SAVE");
        Do(Entries, GoogleIcons.delete, "A");
        User.Click("SAVE");
        Assert.Equal(["B"], Edited.Chapters[0].Levels.Select(entry => entry.Name));
        Assert.Equal(["A"], Edited.Other.Select(entry => entry.Name));

        Do(Chapters, GoogleIcons.delete, "CHAPTER");
        Decline();
        Assert.NotNull(Edited.Chapters[0].Levels[0].LevelTimes);
        Do(Chapters, GoogleIcons.delete, "CHAPTER");
        AgreeToDelete();
        Assert.Equal([("A", null), ("B", null)], Edited.Other.Select(entry => (entry.Name, entry.LevelTimes)));
        Do(Others, GoogleIcons.edit, "A");
        Assert.Equal(["A"], Offered());

        List<string?> Offered() => [.. Find<EditCampaignLevel>().GetComponentInChildren<Select>()!.List.Value.Select(level => $"{level}")];
    }

    [Fact]
    public void TheTextsAreFilledInWithTabBetweenThem()
    {
        FillInTurn("NAME", "Tour", "Mira", "Far");
        Assert.Equal(("Tour", "Mira", "Far"), (Edited.Name, Edited.Author, Edited.Description));
    }

    [Fact]
    public void WhyThereIsNoLevelToAddIsSaidAsItIs()
    {
        AddLevel("MISC / NEW LEVEL");
        Do(Others, GoogleIcons.add);
        User.Find("THE NAMES OF ALL OTHER LEVELS ARE TAKEN");
        User.Click("CANCEL");
        Catalogue.Delete(Catalogue.MiscCampaign.Other[0].Level!);
        Do(Others, GoogleIcons.add);
        User.Find("NO OTHER CAMPAIGN HAS A LEVEL TO ADD");
    }

    [Fact]
    public void AfterAFailedSaveNothingHasChangedAndTheFormIsStillThere()
    {
        AddLevel("MISC / NEW LEVEL");
        Do(Others, GoogleIcons.delete, "B");
        AgreeToDelete();
        FailToSave(Path.Combine(campaign.Path!, "campaign.json"));
        Assert.Equal(["A", "B"], Folders);
        Assert.Equal(["A", "B"], campaign.Other.Select(entry => entry.Name));

        User.Click("SAVE");
        Assert.Equal(["A", "New Level"], Folders);
    }

    [Fact]
    public void ARemovedLevelIsDeletedAndClosedOnlyAfterAQuestion()
    {
        Do(Others, GoogleIcons.delete, "B");
        Decline();
        Do(Others, GoogleIcons.delete, "A");
        AgreeToDelete();
        User.Click("SAVE");
        Assert.Equal(["B"], Folders);
        Assert.Null(Builder.Level);
        Assert.False(User.Sees("CANCEL"));
    }

    [Fact]
    public void ACopyNeverLandsInTheFolderOfALevelThatGoes()
    {
        var loose = Catalogue.MiscCampaign.Other[0].Level!;
        loose.Author = "Mira";
        Catalogue.Save(loose, refresh: false);
        Catalogue.RenameLevel(loose, "B", refresh: true);
        Do(Others, GoogleIcons.delete, "B");
        AgreeToDelete();
        AddLevel("MISC / B");
        User.Click("SAVE");
        Assert.Equal(["A", "B (1)"], Folders);
        Assert.Equal("Mira", campaign.Other[1].Level!.Author);
    }

    [Fact]
    public void ACopyHasNoPastOfALevelThatWasThere()
    {
        Context.Instance.GameProgressManager.For(campaign).UnlockLevel("New Level");
        AddLevel("MISC / NEW LEVEL");
        User.Click("SAVE");
        Assert.False(Context.Instance.GameProgressManager.For(campaign).GetUnlocked("New Level"));
    }

    [Theory]
    [InlineData("Tour")]
    [InlineData("new campaign")]
    public void TheOpenLevelMovesWithItsCampaign(string name)
    {
        Fill("NAME", name);
        User.Click("SAVE");
        Editor.Place("Finish");
        Builder.SaveLevel();
        Assert.Equal([name, "A"], Builder.BreadCrumpts.Value);
        Assert.Equal(["Misc", name], Directory.GetDirectories(Path.GetDirectoryName(campaign.Path)!).Select(Path.GetFileName).Order());
        Assert.Contains("Finish", File.ReadAllText(Editor.BlockFile));
    }

    [Fact]
    public void WhoStaysWithUnsavedChangesIsToldThatTheNameStaysToo()
    {
        Editor.Place("Finish");
        Fill("NAME", "Tour");
        User.Click("SAVE");
        User.Click(GoogleIcons.remove);
        User.Find("THE CAMPAIGN KEEPS ITS NAME");
        Assert.True(Directory.Exists(campaign.Path));
    }

    private void Do(string list, string icon, string? row = null)
    {
        var editor = SceneManager.FindAll<ListEditor>().Single(editor => editor.Name == list);
        var labels = editor.GetComponentsInChildren<Engine.Ui.Label>();
        if (row is not null) User.Click(labels.First(label => label.Text == row));
        User.Click(labels.First(label => label.Text == icon));
    }

    private void AddLevel(string text)
    {
        Do(Others, GoogleIcons.add);
        User.Click("-- SELECT LEVEL --");
        User.Click(text);
        User.Click("SAVE");
    }

    private void AddChapterWith(string level)
    {
        Do(Chapters, GoogleIcons.add);
        Do(Chapters, GoogleIcons.edit);
        Do(Entries, GoogleIcons.add);
        Do(Entries, GoogleIcons.edit);
        User.Click(Find<EditCampaignLevel>().GetComponentInChildren<Select>()!);
        User.Click(level);
        User.Click("SAVE");
        User.Click("SAVE");
    }
}
