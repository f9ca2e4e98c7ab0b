/*
 * Walks through the widget gallery with gamepad and keyboard, to prove that its controls and
 * dialogs can be used without a pointer. The constructor opens a gallery, and as xUnit creates an
 * instance for each test case, no case inherits focus or open dialogs through it. The tests set
 * the focus, press something and read where the focus went from EventSystem or FocusScope.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using Rollendra.Tools.Galleries;
using Xunit;
using static Rollendra.Engine.Input.GamepadElement;

namespace Rollendra.Game.Tests.Ui;

public sealed class WidgetGalleryTests : ScreenTest
{
    private readonly WidgetGallery gallery;

    public WidgetGalleryTests() => gallery = Widgets.View<WidgetGallery>();

    [Theory]
    [InlineData("PLAY")]
    [InlineData("WORK")]
    [InlineData("PAPER")]
    public void A_gamepad_reaches_every_control(string sheet)
    {
        User.Click(sheet);
        var controls = Selectable.All.Where(control => control.CanTakeFocus).ToList();
        List<Selectable> reached = [controls[0]];
        // A breadth-first search: the list grows while the loop walks it, and ends once no
        // direction leads to a control that isn't in it yet.
        for (var i = 0; i < reached.Count; i++)
        {
            foreach (var direction in new[] { PadUp, PadDown, PadLeft, PadRight })
            {
                // The previous press may have moved the focus away, so it's put back before each
                // direction is tried.
                UiNavManager.Focus(reached[i]);
                User.PressGamepad(direction);
                var now = EventSystem.Selected!.GetComponent<Selectable>()!;
                if (!reached.Contains(now)) reached.Add(now);
            }
        }

        Assert.Empty(controls.Except(reached));
    }

    [Fact]
    public void A_gamepad_can_open_and_answer_every_dialog()
    {
        LoggedErrors.Expect("outer"); // by the button "LogError"
        User.Click("DIALOGS");

        // Leaves out the buttons that open a link or a folder, because they would start other programs.
        var openers = gallery.GetComponentsInChildren<OldButton>()
            .Where(button => button.Text is not ("" or "Open a link" or "Open a folder"));
        foreach (var opener in openers)
        {
            UiNavManager.Focus(opener);
            User.PressGamepad(LowerButton);

            // Some open up to four dialogs in turn. "EmptyBuilderDialog" has no buttons, but can be closed.
            for (var tries = 0; tries < 4 && FocusScope.Top is not null; tries++)
            {
                // Gives the dialog time to appear before the keys are sent. PadDown comes first,
                // to move the focus before the button is pressed.
                Host.Step(0.4f);
                User.PressGamepad(PadDown, opener.Text == "EmptyBuilderDialog" ? RightButton : LowerButton);
            }

            // Closing the last dialog must also give the focus back to the button that opened it,
            // or a gamepad user would lose their place. The button's text tells which dialog
            // failed.
            Assert.True(FocusScope.Top is null && EventSystem.Selected == opener.SceneObject, opener.Text);
        }
    }

    [Fact]
    public void Tab_leads_through_a_long_dialog_to_its_buttons()
    {
        var fields = Enumerable.Range(0, 40).Select(_ => Widgets.View<InputBox>()).ToArray();
        var answer = Dialogs.BuilderBodyAsync(body: Widgets.Column(fields).Transform, yesMessage: "save", noMessage: "cancel");
        Host.Step(0.5f);
        fields[0].Field.Select();
        // Of the 40 presses of Tab, 39 lead from field to field and the last one leaves the
        // fields, so that Enter answers the dialog with yes.
        foreach (var field in fields)
        {
            Assert.True(field.Field.HasKeyboard);
            User.Press(KeyCode.Tab);
        }

        User.Press(KeyCode.Enter);
        Assert.True(AwaitAnswer(answer));
    }

    [Fact]
    public void A_button_pressed_and_released_in_one_frame_does_not_stay_down()
    {
        var button = User.Find("RESUME").GetComponentInParent<OldButton>()!;
        // Calls the handlers directly, because User.Click lets a frame pass between press and
        // release, which would miss this case.
        button.OnPointerDown(new PointerEvent());
        button.OnPointerUp(new PointerEvent());
        Host.Step(0.5f);
        Assert.Equal(0, button.Face!.PressDepth);
    }
}
