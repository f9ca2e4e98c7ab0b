/*
 * Drives value widgets, a quick picker and a side panel through a simulated user, and checks what
 * they show and report. The tests put a new widget in place, change it by code, pointer, keys or
 * gamepad, and let frames pass with Host.Step or the waits inside User. Where reports matter, a
 * listener is attached before the first change, so that the asserts compare the whole sequence of
 * reports and not just the last value.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Ui;

public sealed class ValueWidgetTests : ScreenTest
{
    [Fact]
    public void A_slider_limits_a_value_set_by_code_and_reports_it_once()
    {
        var slider = Page.Add(View<BWSlider>());
        var heard = RecordChanges(slider);
        // 1.5 is cut to 1 and reported as 1. The second assignment then changes nothing, so the
        // list must hold a single entry.
        slider.Value = 1.5f;
        slider.Value = 1;
        Assert.Equal([1], heard);
        Assert.True(User.Sees("100 %"));
    }

    [Fact]
    public void A_slider_with_updateOnMouseUp_reports_a_drag_once()
    {
        var slider = Page.Add(View<BWSlider>());
        slider.updateOnMouseUp = true;
        var heard = RecordChanges(slider);
        var middle = User.ScrollIntoReach(slider);
        // A quarter of the width to the right of the middle gives 0.5 + 0.25 = 0.75. User.Drag
        // moves in eight steps, so a slider that reported while moving would leave more than one
        // entry.
        User.Drag(middle, middle + new Vector2(Neighbours.PixelAreaOf(slider.Rect()).width / 4, 30));
        Assert.Equal(0.75f, Assert.Single(heard), 0.01f);
        Assert.Equal(0.75f, slider.Bar.Fraction, 0.01f);
    }

    [Fact]
    public void Keys_and_gamepads_move_a_slider_in_steps_of_a_twentieth()
    {
        var slider = Page.Add(View<Slider>()).PreSelected();
        var heard = RecordChanges(slider);
        // The listener is already attached, yet 0.5 is missing from the expected list: this
        // assignment must not be reported here.
        slider.Value = 0.5f;
        Host.Step();

        User.Press(KeyCode.RightArrow);
        User.PressGamepad(GamepadElement.PadRight, GamepadElement.LowerButton, GamepadElement.PadLeft); // The button does nothing.

        Assert.Equal([0.55f, 0.6f, 0.55f], heard);
        Assert.True(User.Sees("0.55"));
    }

    [Fact]
    public void A_switch_moves_its_knob_and_reports_the_click_before_the_new_value()
    {
        var toggle = Page.Add(View<SwitchToggle>());
        List<string> heard = [];
        toggle.OnClick += () => heard.Add("click");
        // The binding brings the start value true to the switch. Its setter must not be called for
        // that, because the list below begins with the click.
        new PropertyBinding<bool>(setter: on => heard.Add($"{on}"), value: true).BindProperty(toggle, skipEquals: true);
        Host.Step();
        Assert.True(User.CenterOf(toggle.Button).x > User.CenterOf(toggle).x);

        Clock.Scale = 0; // The knob moves even in a pause.
        User.Click(toggle);
        Assert.Equal(["click", "False"], heard);
        Assert.True(User.CenterOf(toggle.Button).x < User.CenterOf(toggle).x);
    }

    [Fact]
    public void Displays_show_their_values()
    {
        Page.Add(View<AngleValue>()).Value = -12.7f;
        Page.Add(View<ProgressBar>()).Value = 2;
        Page.Add(View<TextBox>()).AsInt.Value = 7;
        var dial = Page.Add(View<DirectionUi>());
        dial.Direction = new Vector2(1, -0.5f);
        Host.Step(0.1f);

        // -12.7 is cut towards zero and not rounded to -13, and a progress of 2 shows as full.
        Assert.Equal(["-12°", "100 %", "7"], User.Texts.Distinct());
        // Half the enclosure's size stands for a direction of length 1 on an axis, so (1, -0.5)
        // puts the pointer at (0.5, -0.25) of the size.
        Assert.Equal(dial.Enclosure.Size * new Vector2(0.5f, -0.25f), (Vector2)dial.Pointer.LocalPosition);
    }

    [Fact]
    public void A_quick_picker_stays_in_the_window_and_closes_with_a_click_outside()
    {
        // Five pixels from the lower right corner there is no room for 400 pixels to the right, so
        // the picker has to shift its content to keep it visible.
        User.MoveTo(new Vector2(Screen.Width - 5, 5));
        var payload = Box(Color.White).At(Corner.Center, 0, 0, 400, 300);
        View<QuickPicker>().Show(payload.Transform);
        Host.Step();

        var area = Neighbours.PixelAreaOf(payload.Rect);
        Assert.InRange(area.XMax, Screen.Width - 20, Screen.Width);
        Assert.InRange(area.YMin, 0, 20);

        User.ClickBackground();
        Assert.False(payload.IsAlive);
    }

    [Theory]
    [InlineData(3, false)]
    [InlineData(300, true)]
    public void A_side_panel_scrolls_only_a_long_text(int words, bool scrolls)
    {
        var panel = Page.Add(View<SidePanel>());
        var text = string.Join(" ", Enumerable.Repeat("marble", words));
        panel.SetContent(text);
        Assert.Equal(scrolls, User.Find(text).GetComponentInParent<ScrollView>() is not null);
        User.Click(GoogleIcons.info_outline);
        Assert.False(User.Sees(text));
    }

    /// <summary>
    /// The returned list stays connected to the control and grows with later reports. Call this
    /// before the change under test.
    /// </summary>
    private static List<T> RecordChanges<T>(IUiBinding<T> control)
    {
        List<T> heard = [];
        control.OnValueChanged += heard.Add;
        return heard;
    }
}
