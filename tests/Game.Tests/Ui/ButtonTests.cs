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
    private readonly HeadlessHost host = new();
    private readonly Canvas canvas = Canvas.Create("Canvas");

    public void Dispose() => host.Dispose();

    private void Click(float x, float y)
    {
        Mouse.MoveTo(new Vector2(x, y));
        Mouse.Press(MouseButton.Left);
        host.Step();
        Mouse.Release(MouseButton.Left);
        host.Step();
    }

    [Theory]
    [InlineData(1, 0.1f)]
    [InlineData(1, 0.1f, 0.1f)]
    [InlineData(1, 0.4f)]
    [InlineData(4, 0.4f, 0.4f, 0.4f, 0.4f)]
    [InlineData(5, 0.55f, 0.55f, 0.55f, 0.55f)]
    public void A_double_click_makes_one_thing_and_more_clicks_make_more(int clicks, params float[] pauses)
    {
        var makings = 0;
        var steps = 0;
        canvas.Add(PushButton(null, "NEW")).At(Corner.BottomLeft, 0, 0, 200, 100).WhenClickedOnce(() => makings++);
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

        Assert.Equal((clicks, pauses.Length + 1), (makings, steps));
    }

    [Fact]
    public void Goes_down_and_clicks_where_it_was_pressed()
    {
        var button = canvas.Add(PushButton("\uE5CA", "OK")).At(Corner.BottomLeft, 0, 0, 200, 100);
        var log = new List<string>();
        button.OnClick += () => log.Add("click");
        button.OnClickEvent += pointer => log.Add($"event {pointer.ClickCount}");

        Mouse.MoveTo(new Vector2(50, 50));
        Mouse.Press(MouseButton.Left);
        host.Step(0.2f);
        Assert.Equal((button.BackgroundOn, button.Depth), (button.Face!.Color, button.Face.PressDepth));
        Mouse.MoveTo(new Vector2(500, 500));
        Mouse.Release(MouseButton.Left);
        host.Step(0.2f);
        Assert.Equal((button.BackgroundOff, 0), (button.Face.Color, button.Face.PressDepth));
        Assert.Empty(log);

        Click(50, 50);
        Assert.Equal(["click", "event 1"], log);

        // Keys press the button that has the focus too; a disabled one does nothing.
        EventSystem.Navigating = true;
        Keyboard.Press(KeyCode.Enter);
        host.Step();
        button.Interactable = false;
        Click(50, 50);
        Assert.Equal(4, log.Count);
    }

    [Fact]
    public void Hides_empty_labels_and_repaints_at_once()
    {
        var button = canvas.Add(PushButton(null, "SAVE"));
        Assert.False(button.IconLabel!.SceneObject.Active);
        button.Icon = "\uE161";
        button.Text = "";
        Assert.True(button.IconLabel.SceneObject.Active);
        Assert.False(button.TextLabel!.SceneObject.Active);
        button.BackgroundOff = Color.Rgb(0xFF0000);
        Assert.Equal(Color.Rgb(0xFF0000), button.Face!.Color);
    }

    [Fact]
    public void Toggles_by_click_only()
    {
        var toggle = canvas.Add(Toggle("a", "b")).At(Corner.BottomLeft, 0, 0, 200, 100);
        var heard = new List<bool>();
        toggle.OnValueChanged += heard.Add;
        toggle.Value = true;
        Assert.Equal(("b", 0), (toggle.Icon, heard.Count));
        Click(50, 50);
        Assert.Equal(("a", false), (toggle.Icon, Assert.Single(heard)));
    }

    [Fact]
    public void Preselected_elements_select_themselves()
    {
        var first = canvas.Add(PushButton(null, "A"));
        var second = canvas.Add(PushButton(null, "B"));
        UiNavElement.For(first).PreSelected = true;
        Assert.Null(EventSystem.Selected);
        host.Step();
        Assert.Equal(first.SceneObject, EventSystem.Selected);

        second.SceneObject.Active = false;
        UiNavElement.For(second).PreSelected = true;
        host.Step();
        Assert.Equal(first.SceneObject, EventSystem.Selected);
        second.SceneObject.Active = true;
        Assert.Equal(second.SceneObject, EventSystem.Selected);
    }
}
