/*
 * Checks which block cards the palette offers, in what order, and what their menus do. Tests
 * filter by search text, category or palette settings and compare the names from Cards, which
 * reads the cards present at that moment. Groups made with CreateBlock show up as cards too, so
 * several tests go into a group and back to see how the list follows.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Editor;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

public sealed class PaletteTests : PanelTest
{
    private static PrefabsUi Palette => SceneManager.Find<PrefabsUi>()!;

    private static List<string> Cards => [.. Palette.GetComponentsInChildren<PrefabCard>().Select(card => card.Prefab.Name)];

    [Fact]
    public void A_search_covers_all_categories_and_a_double_click_places_the_block_once()
    {
        // The odd spelling shows that the search ignores case.
        User.Fill(Palette.GetComponentInChildren<SearchBox>()!, "fINi");
        User.DoubleClick("FINISH");

        // These keys would press the card again if it had the focus.
        User.Press(KeyCode.Enter);
        User.Press(KeyCode.Space);
        Assert.Equal(["Finish"], Cards);
        Assert.Equal(["Base", "Block", "Start", "Finish"], Builder.AllPrefabs.Select(block => block.Name));

        // Choosing a category ends the search.
        User.Click("ENEMIES");
        Assert.Contains("Slime", Cards);
    }

    [Fact]
    public void Favourites_come_first_and_hidden_cards_last_or_not_at_all()
    {
        // At first, all of these cards but "Death Zone" are favourites.
        User.Click("RACE");
        Choose("Start", "UNFAVORITE");
        Choose("Death Zone", "FAVORITE");
        Choose("Checkpoint", "UNFAVORITE");
        Choose("Start", "HIDE");
        // "Finish" and "Death Zone" are favourites now, "Checkpoint" is an ordinary card behind
        // them, and the hidden "Start" is left out.
        Assert.Equal(["Finish", "Death Zone", "Checkpoint"], Cards);
        Assert.Equal(3, Builder.AllPrefabs.Count); // The clicks have placed nothing.

        Press("Palette Settings");
        User.Click("HIDDEN");
        Assert.Equal(["Finish", "Death Zone", "Checkpoint", "Start"], Cards);
        // These two clicks switch off ordinary and favourite cards, so only the hidden one
        // remains.
        User.Click("NORMAL");
        User.Click("FAVORITE");
        Assert.Equal(["Start"], Cards);
    }

    [Fact]
    public void Switching_the_search_off_removes_its_filter()
    {
        User.Fill(Palette.GetComponentInChildren<SearchBox>()!, "nothing");
        Press("Palette Settings");
        Assert.Empty(Cards);
        // The switch has no text of its own, so it is found by the label beside it.
        User.Click((Component)User.FindBeside<IUiBinding<bool>>("SEARCH"));
        Assert.Contains("Block", Cards);
    }

    [Fact]
    public void A_group_is_offered_everywhere_but_in_itself()
    {
        Editor.Place("Disc");
        Editor.Select("Base").Name = "Island";
        // Opens "Island" for editing. Its card must be missing now, since placing it would put the
        // group inside itself.
        Builder.CreateBlock();
        User.Fill(Palette.GetComponentInChildren<SearchBox>()!, "island");
        User.Press(KeyCode.Enter);
        Assert.Empty(Cards);
        Assert.True(User.Sees("ISLAND")); // The toolbar shows which group is open.

        Press("Back");
        Assert.Equal(["Island"], Cards);
        Assert.Null(FindButton("Back"));
        Assert.False(Palette.GetComponentInChildren<PrefabCard>()!.LacksPicture);
    }

    [Fact]
    public void Cards_are_sorted_by_name_without_regard_to_case()
    {
        foreach (var name in new[] { "Zebra", "my wall", "Bridge" })
        {
            Editor.Place("Block", name);
            Builder.CreateBlock();
            Editor.Host.Step(0.1f);
        }

        User.Click("LEVEL");
        // An ordinal sort would put "my wall" last, because capitals come before small letters
        // there.
        Assert.Equal(["Bridge", "my wall", "Zebra"], Cards);
    }

    [Fact]
    public void Deleting_a_shared_group_asks_and_causes_no_error_later()
    {
        Editor.Select("Base");
        Builder.CreateBlock();
        Press("Back");
        User.Click("LEVEL");
        Choose("Base", "CREATE GLOBAL BLOCK");
        Choose("Base", "DELETE");
        // Refusing must keep the card, which is checked before the same menu entry is confirmed.
        User.Click(GoogleIcons.clear);
        Assert.Contains("Base", Cards);

        Choose("Base", "DELETE");
        User.Click(GoogleIcons.check);
        // Reads the shared blocks again, so a group that was only removed from the display would
        // come back.
        Builder.DataLayer.GlobalBlockSource.Reload();
        Assert.DoesNotContain("Base", Cards);
        Assert.Equal(Style.Paper, FindButton("Errors")!.BackgroundOff); // Errors make it red.
    }

    private void Choose(string name, string option)
    {
        var card = Palette.GetComponentsInChildren<PrefabCard>().First(shown => shown.Prefab.Name == name);
        // Opens the menu of this very card, as each card has a label with the same icon. The card
        // has to be on display, or First throws above.
        User.Click(card.GetComponentsInChildren<Label>().First(label => label.Text == GoogleIcons.more_vert));
        User.Click(option);
    }
}
