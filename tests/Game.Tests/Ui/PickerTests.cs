/*
 * Tests the widgets that let a user choose from many items: combobox, select, filter dialog,
 * search ranking and search box. Widgets are put on the page and operated by mouse, keys or
 * gamepad. The dialogs return an answer that is awaited only after the user's actions, and an
 * empty FocusScope.Top shows that nothing is open.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Engine.Input.GamepadElement;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Ui;

public sealed class PickerTests : ScreenTest
{
    [Fact]
    public void A_combobox_can_be_used_with_mouse_keys_and_gamepad()
    {
        var day = Page.Add(View<Combobox>()).EnumBind<DayOfWeek>();
        // Sunday is the enumeration's value 0, so it is what the box shows at first. This click
        // opens the list and the next one chooses.
        User.Click("SUNDAY");
        User.Click("FRIDAY");
        Assert.Equal(DayOfWeek.Friday, day.Value);

        // The first button press opens the list at Friday, up moves to Thursday, and the second
        // press takes it.
        User.PressGamepad(LowerButton, PadUp, LowerButton);
        Assert.Equal(DayOfWeek.Thursday, day.Value);

        User.Press(KeyCode.Enter);
        User.Press(KeyCode.DownArrow);
        // Escape closes the list without taking the row that the down arrow reached.
        User.Press(KeyCode.Escape);
        Assert.Equal(DayOfWeek.Thursday, day.Value);
        Assert.False(User.Sees("MONDAY"));
    }

    [Fact]
    public void A_select_reports_values_set_by_code_and_by_the_user()
    {
        var select = Page.Add(View<Select>()).As<string>();
        List<string?> heard = [];
        select.Value.OnValueChanged += heard.Add;
        // The filter changes only the shown text: the user clicks "ramp!", but the value heard is
        // "ramp".
        select.Filter = name => name + "!";

        // There is nothing to choose yet.
        User.Click("NONE");
        Assert.Null(FocusScope.Top);

        select.List.Value = ["ramp", "rail"];
        select.Value.Value = "ramp";
        User.Click("ramp!");
        User.Click("rail!");
        select.Value.Value = null!;
        // One entry for each change, by code, by click and by code again. Opening the list adds
        // none.
        Assert.Equal(["ramp", "rail", null], heard);

        // The type of the items was fixed above.
        var error = Assert.Throws<InvalidOperationException>(select.Backing.As<int>);
        Assert.Equal("Select was cached as another type already.", error.Message);
    }

    [Fact]
    public void A_long_select_can_be_used_with_a_gamepad_and_opens_at_the_chosen_item()
    {
        var select = Page.Add(View<Select>()).As<int>();
        select.List.Value = Enumerable.Range(1, 130);
        select.Backing.Select();
        // 135 steps are more than the 130 items, so the choice must stop at the last one instead
        // of starting over.
        User.PressGamepad([LowerButton, .. Enumerable.Repeat(PadDown, 135), LowerButton]);
        Assert.Equal(130, select.Value.Value);

        User.PressGamepad(LowerButton);
        User.Click("129");
        Assert.Equal(129, select.Value.Value);
    }

    [Fact]
    public void Long_lists_create_their_rows_while_they_are_scrolled()
    {
        var answer = Dialogs.FilterDialog(Enumerable.Range(1, 10_000), limit: 10_000);
        Host.Step(1);
        var picker = FocusScope.Top!;
        Assert.Equal(100, picker.GetComponentInChildren<ListView>()!.Rows.Count);

        picker.GetComponentInChildren<ScrollView>()!.NormalizedPosition = Corner.BottomLeft;
        Host.Step(1);
        // Rows come in hundreds: reaching the end of the first 100 adds the next 100, not all
        // 10,000.
        Assert.Equal(200, picker.GetComponentInChildren<ListView>()!.Rows.Count);

        User.Click("99");
        Assert.Equal(99, AwaitAnswer(answer));
    }

    [Fact]
    public void Enter_chooses_the_best_match_without_waiting_for_the_search()
    {
        var answer = Dialogs.FilterDialog(Enumerable.Range(1, 10_000), number => $"Block {number}");
        User.Find("100 OF 10000");
        // "k 777" is also found in "Block 7770" to "Block 7779", so the ranking has to put the
        // shortest name first.
        User.Type("k 777");
        User.Press(KeyCode.Enter);
        Assert.Equal(777, AwaitAnswer(answer));
        Assert.Null(FocusScope.Top);
    }

    [Fact]
    public void Closing_a_filter_dialog_returns_the_default_value()
    {
        Action[] closings =
        [
            () => User.Click(GoogleIcons.close), User.ClickBackground, () => User.Press(KeyCode.Escape),
            () => User.PressGamepad(RightButton),
        ];

        foreach (var close in closings)
        {
            var answer = Dialogs.FilterDialogOld([1, 2], number => $"No. {number}");
            User.Find("No. 2");
            Host.Step(0.5f);
            close();
            // 0 is the default of int and not among the items 1 and 2, so it can't be mistaken for
            // a choice.
            Assert.Equal(0, AwaitAnswer(answer));
        }
    }

    [Theory]
    [InlineData("", "Long Ramp|Trampoline|Ramps|Rail map|ramp|Gate")]
    [InlineData("RAMP", "ramp|Ramps|Long Ramp|Trampoline|Rail map")]
    [InlineData("xyz", "")]
    public void The_best_matches_come_first(string search, string expected)
    {
        string[] names = ["Long Ramp", "Trampoline", "Ramps", "Rail map", "ramp", "Gate"];
        // Case is ignored. The whole name comes first, then names that begin with the search, then
        // a later word that does, then a match inside a word. "Rail map" comes last because it
        // only has the letters r, a, m, p in this order, and "Gate" drops out. An empty search
        // keeps the given order.
        Assert.Equal(expected, string.Join("|", SearchRanking.Rank(names, name => name, search)));
    }

    [Fact]
    public void A_search_box_reports_the_text_once_after_a_pause_in_typing()
    {
        var search = Page.Add(View<SearchBox>());
        List<string> heard = [];
        search.OnValueChanged += heard.Add;
        // Text set by code isn't reported, so "old" must not be heard.
        search.Value = "old";

        User.Fill(search, "new");
        Assert.Empty(heard);
        Host.Step(1);
        // One report for the whole word, none for "n" or "ne".
        Assert.Equal(["new"], heard);
    }
}
