using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Ui;

public sealed class ListAndInputTests : ScreenTest
{
    [Fact]
    public void A_list_keeps_its_last_tick_and_remembers_a_choice_that_has_no_row_yet()
    {
        var list = Page.Add(View<ListView>()).As<string>();
        list.AllowMultiple = true;
        var ticked = new PropertyBinding<IEnumerable<string>>(value: ["b"]);
        ticked.BindProperty(list.Values);
        list.List.Value = ["a", "b", "c"];
        User.Click("B");
        Assert.Equal(["b"], ticked.Value);
        User.Click("A");
        Assert.Equal(["a", "b"], ticked.Value);

        list.List.Value = ["b"];
        list.List.Value = ["d", "a", "b"];
        Assert.Equal(["b"], list.Values.Value);
        Assert.Equal(["D", "A", "B"], User.Texts.Where(text => text[0] < 128));
        Assert.Throws<InvalidOperationException>(list.Backing.As<int>);
    }

    [Fact]
    public void A_choice_binds_an_enumeration()
    {
        var day = Page.Add(ListView.Choice()).EnumBind<DayOfWeek>();
        User.Click("FRIDAY");
        Assert.Equal(DayOfWeek.Friday, day.Value);
    }

    [Fact]
    public void A_refused_number_stays_on_the_screen_and_out_of_the_value()
    {
        var box = Page.Add(View<InputBox>());
        box.AddValidator<RangeValidator>().limit = 10;
        var number = new PropertyBinding<float>();
        number.BindProperty(box.AsFloat());
        User.Fill(box, "50");
        Assert.Equal((5, "50", false), (number.Value, box.Field.Text, box.IsValid));
        User.Press(KeyCode.Backspace);
        User.Type(".");
        Assert.Equal((5, "5.", true), (number.Value, box.Field.Text, box.IsValid));
        number.Value = 50;
        Assert.Equal("50", box.Field.Text);
    }

    [Theory]
    [InlineData("6abc", 8, "8")]
    [InlineData("", 8, "8")]
    [InlineData("6", 6, "6")]
    [InlineData("60", 6, "60")]
    public void A_text_that_is_no_number_changes_nothing_and_is_gone_when_the_box_is_left(string typed, float value, string text)
    {
        var box = Page.Add(View<InputBox>());
        box.AddValidator<RangeValidator>().limit = 10;
        var number = new PropertyBinding<float>(value: 8);
        number.BindProperty(box.AsFloat());
        for (var time = 0; time < 2; time++)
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
        User.Fill(box, "12");
        User.Press(KeyCode.Backspace);
        User.Press(KeyCode.Backspace);
        User.Press(KeyCode.Escape);
        Assert.Equal((8, "8"), (number.Value, box.Field.Text));
    }

    [Fact]
    public void A_dependent_property_ends_with_its_owner()
    {
        var source = new PropertyBinding<int>();
        var owner = new SceneObject("Screen");
        var writes = 0;
        new PropertyBinding<int>(setter: _ => writes++).DependsOn(source, owner);
        source.Value = 1;
        EngineObject.DestroyNow(owner);
        source.Value = 2;
        Assert.Equal(1, writes);
    }
}
