/*
 * Tests a list, a number box and property bindings the way a user meets them. Each test puts a
 * widget on the page that the base class provides, ties it to a binding, acts through mouse and
 * keys, and then compares the bound value with what the widget shows. The last test needs no
 * widget: it checks that a binding stops with its owner.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Ui;

public sealed class ListAndInputTests : ScreenTest
{
    [Fact]
    public void A_list_always_keeps_a_selected_row()
    {
        var list = Page.Add(View<ListView>()).As<string>();
        list.AllowMultiple = true;
        var selected = new PropertyBinding<IEnumerable<string>>(value: ["b"]);
        selected.BindProperty(list.Values); // the selected rows; "List" has all
        list.List.Value = ["a", "b", "c"];

        // The only selected row stays selected.
        User.Click("B");
        Assert.Equal(["b"], selected.Value);
        // B was chosen first, yet "a" is expected first: the selection comes in the order of the
        // rows, not of the clicks.
        User.Click("A");
        Assert.Equal(["a", "b"], selected.Value);

        // Taking "a" out of the rows also takes it out of the selection, and its return doesn't
        // select it again. Without this step "a" would still be selected.
        list.List.Value = ["b"];
        list.List.Value = ["d", "a", "b"];
        Assert.Equal(["b"], list.Values.Value);

        // Icons aren't ASCII.
        Assert.Equal(["D", "A", "B"], User.Texts.Where(text => text[0] < 128));

        // The type of the items was fixed above.
        Assert.Throws<InvalidOperationException>(list.Backing.As<int>);
    }

    [Fact]
    public void Enumeration_values_can_be_chosen_from_a_list()
    {
        var day = Page.Add(ListView.Choice()).EnumBind<DayOfWeek>();
        User.Click("FRIDAY");
        Assert.Equal(DayOfWeek.Friday, day.Value);
    }

    [Fact]
    public void An_invalid_number_stays_visible_but_does_not_become_the_value()
    {
        var box = Page.Add(View<InputBox>());
        box.AddValidator<RangeValidator>().limit = 10;
        var number = new PropertyBinding<float>();
        number.BindProperty(box.AsFloat());

        // The "5" was accepted.
        User.Fill(box, "50");
        // The limit is 10, so "50" is refused and the number stays at the 5 typed first, while the
        // box goes on showing the refused text.
        Assert.Equal((5, "50", false), (number.Value, box.Field.Text, box.IsValid));
        User.Press(KeyCode.Backspace);
        // "5." is still read as 5, so a half-typed fraction is valid.
        User.Type(".");
        Assert.Equal((5, "5.", true), (number.Value, box.Field.Text, box.IsValid));
        // A value set by code is shown even above the limit.
        number.Value = 50;
        Assert.Equal("50", box.Field.Text);
    }

    // typed text, the number after it, the text after leaving
    [Theory]
    [InlineData("6abc", 8, "8")]
    [InlineData("", 8, "8")]
    [InlineData("6", 6, "6")]
    [InlineData("60", 6, "60")] // a number, but too large: it stays visible, and the 6 typed first counts
    public void Leaving_a_number_box_restores_the_number_if_the_text_is_not_one(string typed, float value, string text)
    {
        var box = Page.Add(View<InputBox>());
        box.AddValidator<RangeValidator>().limit = 10;
        var number = new PropertyBinding<float>(value: 8);
        number.BindProperty(box.AsFloat());

        // While "6abc" is typed, the "a" makes the text no number at all, and the value falls back
        // to 8. "60" remains a number, so the 6 is kept.
        for (var time = 0; time < 2; time++) // the second time, in a box that has been edited before
        {
            User.Fill(box, typed);
            Assert.Equal((value, typed), (number.Value, box.Field.Text));
            User.Press(KeyCode.Escape);
            Assert.Equal((value, text), (number.Value, box.Field.Text));
        }
    }

    [Fact]
    public void A_number_that_is_typed_and_deleted_again_changes_nothing()
    {
        var box = Page.Add(View<InputBox>());
        var number = new PropertyBinding<float>(value: 8);
        number.BindProperty(box.AsFloat());

        // The box passes through "1", "12", "1" and an empty text, which must give back the 8 from
        // before the edit.
        User.Fill(box, "12");
        User.Press(KeyCode.Backspace);
        User.Press(KeyCode.Backspace);
        User.Press(KeyCode.Escape);
        Assert.Equal((8, "8"), (number.Value, box.Field.Text));
    }

    [Fact]
    public void Destroying_the_owner_of_a_property_ends_its_updates()
    {
        var source = new PropertyBinding<int>();
        var owner = new SceneObject("Screen");
        var writes = 0;
        new PropertyBinding<int>(setter: _ => writes++).DependsOn(source, owner);

        source.Value = 1;
        EngineObject.DestroyNow(owner);
        source.Value = 2;
        // Binding alone writes nothing. The first change writes once, and the one after the
        // owner's end is not passed on.
        Assert.Equal(1, writes);
    }
}
