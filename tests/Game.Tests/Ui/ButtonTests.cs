/*
 * Drives buttons and toggles with simulated mouse and keyboard input and checks what they report,
 * how they look and when they take the focus. Input is only queued by the calls to Mouse and
 * Keyboard and takes effect when the host steps, so the tests step after it. Elements are placed
 * from the bottom left corner, so that Click can hit them by coordinates.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Ui;

public sealed class ButtonTests : IDisposable
{
    /// <summary>
    /// Field initialisers run from top to bottom, so the host exists before the canvas is created.
    /// </summary>
    private readonly HeadlessHost host = new();
    private readonly Canvas canvas = Canvas.Create("Canvas");

    public void Dispose() => host.Dispose();

    /// <summary>
    /// Presses and releases in separate steps, so that the button is held for a frame. A click
    /// therefore takes two steps in addition to the pauses of a test.
    /// </summary>
    private void Click(float x, float y)
    {
        Mouse.MoveTo(new Vector2(x, y));
        Mouse.Press(MouseButton.Left);
        host.Step();
        Mouse.Release(MouseButton.Left);
        host.Step();
    }

    // expected actions, pauses between the clicks (only clicks in the 0.45 s after the first one are ignored)
    [Theory]
    [InlineData(1, 0.1f)]
    [InlineData(1, 0.1f, 0.1f)]
    [InlineData(1, 0.4f)]
    [InlineData(4, 0.4f, 0.4f, 0.4f, 0.4f)] // all but the second
    [InlineData(5, 0.55f, 0.55f, 0.55f, 0.55f)]
    public void WhenClickedOnce_acts_only_once_for_a_double_click(int expected, params float[] pauses)
    {
        // With four pauses of 0.4, the clicks come at about 0, 0.4, 0.8, 1.2 and 1.6 s. The second
        // is ignored. The third counts but starts no new waiting time, or the fourth would be lost
        // too, so 4 of 5 remain.
        var created = 0;
        var steps = 0;
        canvas.Add(PushButton(null, "NEW")).At(Corner.BottomLeft, 0, 0, 200, 100).WhenClickedOnce(() => created++);
        // The plain button is the counterpart: it acts on each click, however fast, which is one
        // more than there are pauses.
        canvas.Add(PushButton(null, "+1")).At(Corner.BottomLeft, 200, 0, 200, 100).WhenClicked(() => steps++);
        foreach (var x in new[] { 50, 250 })
        {
            Click(x, 50);
            foreach (var pause in pauses)
            {
                host.Step(pause);
                Click(x, 50);
            }
        }

        Assert.Equal((expected, pauses.Length + 1), (created, steps));
    }

    [Fact]
    public void A_button_looks_pressed_while_held_but_is_only_clicked_if_released_on_it()
    {
        var button = canvas.Add(PushButton("\uE5CA", "OK")).At(Corner.BottomLeft, 0, 0, 200, 100);
        var log = new List<string>();
        button.OnClick += () => log.Add("click");
        button.OnClickEvent += pointer => log.Add($"event {pointer.ClickCount}");

        Mouse.MoveTo(new Vector2(50, 50));
        Mouse.Press(MouseButton.Left);
        host.Step(0.2f);
        Assert.Equal((button.BackgroundOn, button.Depth), (button.Face!.Color, button.Face.PressDepth));
        // The pointer leaves the button before the release. That brings back the normal look and
        // must not count as a click.
        Mouse.MoveTo(new Vector2(500, 500));
        Mouse.Release(MouseButton.Left);
        host.Step(0.2f);
        Assert.Equal((button.BackgroundOff, 0), (button.Face.Color, button.Face.PressDepth));
        Assert.Empty(log);

        Click(50, 50);
        Assert.Equal(["click", "event 1"], log);

        // Enter presses the button too, if the user navigates with keys. A disabled button does nothing.
        EventSystem.Navigating = true;
        // Nothing here selects the button, so Enter relies on the focus that the click has left on
        // it.
        Keyboard.Press(KeyCode.Enter);
        host.Step();
        button.Interactable = false;
        Click(50, 50);
        Assert.Equal(4, log.Count); // two lines each for the click and the key
    }

    [Fact]
    public void Buttons_hide_empty_labels_and_show_a_new_colour_at_once()
    {
        // Without an icon, its label is inactive and not just empty, so that it takes up no space.
        // Setting the icon or the text later has to switch the labels over.
        var button = canvas.Add(PushButton(null, "SAVE"));
        Assert.False(button.IconLabel!.SceneObject.Active);

        button.Icon = "\uE161";
        button.Text = "";
        Assert.True(button.IconLabel.SceneObject.Active);
        Assert.False(button.TextLabel!.SceneObject.Active);

        // No step follows, so the colour must be there at once and not be blended in over several
        // frames.
        button.BackgroundOff = Color.Rgb(0xFF0000);
        Assert.Equal(Color.Rgb(0xFF0000), button.Face!.Color);
    }

    [Fact]
    public void A_toggle_reports_clicks_but_no_changes_by_code()
    {
        var toggle = canvas.Add(Toggle("a", "b")).At(Corner.BottomLeft, 0, 0, 200, 100);
        var heard = new List<bool>();
        toggle.OnValueChanged += heard.Add;
        // Switches to the second icon, "b", without raising the event. The click then turns the
        // toggle off again, and false is the only value heard.
        toggle.Value = true;
        Assert.Equal(("b", 0), (toggle.Icon, heard.Count));
        Click(50, 50);
        Assert.Equal(("a", false), (toggle.Icon, Assert.Single(heard)));
    }

    [Fact]
    public void Preselected_elements_get_the_focus_when_they_appear()
    {
        var first = canvas.Add(PushButton(null, "A"));
        var second = canvas.Add(PushButton(null, "B"));
        UiNavElement.For(first).PreSelected = true;
        // PreSelected doesn't act at once. The focus is given in the next step.
        Assert.Null(EventSystem.Selected);
        host.Step();
        Assert.Equal(first.SceneObject, EventSystem.Selected);

        // A hidden element must not take the focus away from the visible one. It gets it as soon
        // as it's shown, this time without a step.
        second.SceneObject.Active = false;
        UiNavElement.For(second).PreSelected = true;
        host.Step();
        Assert.Equal(first.SceneObject, EventSystem.Selected);
        second.SceneObject.Active = true;
        Assert.Equal(second.SceneObject, EventSystem.Selected);
    }
}
