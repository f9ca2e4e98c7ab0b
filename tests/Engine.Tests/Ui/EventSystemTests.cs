using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Xunit;

namespace Rollendra.Engine.Tests.Ui;

public sealed class EventSystemTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly Canvas canvas = Canvas.Create("Canvas");
    private readonly List<string> log = [];

    public void Dispose() => host.Dispose();

    /// <summary>A box that logs the given kinds of events.</summary>
    private SceneObject Box(string name, float x, Transform? parent, params UiEventKind[] kinds)
    {
        var box = SceneObject.WithRect(name, parent ?? canvas.Transform);
        ((RectTransform)box.Transform).Pin(Vector2.Zero, new Vector2(x, 0), new Vector2(100, 100));
        box.AddComponent<Shape>();
        var trigger = box.AddComponent<EventTrigger>();
        foreach (var kind in kinds)
        {
            var entry = new EventTrigger.Entry(kind);
            entry.Callbacks.Add(data =>
            {
                var count = data is PointerEvent { ClickCount: > 1 } click ? $"{click.ClickCount}" : "";
                log.Add($"{name} {kind}{count}");
            });
            trigger.Entries.Add(entry);
        }

        return box;
    }

    private void Send(PointerAction action, float x, float y = 50, int id = -1) =>
        EventSystem.Feed(new PointerInput(action, new Vector2(x, y), id));

    private void Click(float x)
    {
        Send(PointerAction.Press, x);
        Send(PointerAction.Release, x);
    }

    private string TakeLog()
    {
        var text = string.Join(", ", log);
        log.Clear();
        return text;
    }

    [Fact]
    public void Nearest_handler_upwards_takes_the_event()
    {
        var outer = Box("Outer", 0, null, UiEventKind.PointerClick, UiEventKind.Scroll);
        var inner = Box("Inner", 0, outer.Transform, UiEventKind.PointerClick);
        Click(50);
        EventSystem.Feed(new PointerInput(PointerAction.Scroll, new Vector2(50, 50), Scroll: new Vector2(0, 1)));
        Assert.Equal("Inner PointerClick, Outer Scroll", TakeLog());

        // Synthetic events reach the object itself only.
        Assert.True(EventSystem.Execute<IPointerClickHandler>(inner, to => to.OnPointerClick(new PointerEvent())));
        Assert.False(EventSystem.Execute<IScrollHandler>(inner, to => to.OnScroll(new PointerEvent())));
        Assert.Equal("Inner PointerClick", TakeLog());
    }

    [Fact]
    public void Drops_before_the_drag_ends_and_clicks_nothing()
    {
        Box("Thing", 0, null, UiEventKind.PointerDown, UiEventKind.PointerClick, UiEventKind.BeginDrag, UiEventKind.Drag,
            UiEventKind.EndDrag);
        Box("Place", 200, null, UiEventKind.Drop);
        Send(PointerAction.Press, 50);
        Send(PointerAction.Move, 55);
        Assert.Equal("Thing PointerDown", TakeLog());
        Send(PointerAction.Move, 250);
        Send(PointerAction.Release, 250);
        Assert.Equal("Thing BeginDrag, Thing Drag, Place Drop, Thing EndDrag", TakeLog());
    }

    [Fact]
    public void In_a_long_frame_each_press_and_release_counts_where_it_was()
    {
        Box("Thing", 0, null, UiEventKind.PointerClick, UiEventKind.Drag);
        Box("Place", 500, null, UiEventKind.Drop);
        var (thing, position) = (new Vector2(50, 50), new Vector2(550, 50));
        Mouse.MoveTo(position);
        Mouse.Press(MouseButton.Right);
        host.Step();
        Mouse.Release(MouseButton.Right);
        Mouse.MoveTo(thing);
        Mouse.Press(MouseButton.Left);
        host.Step();
        Mouse.Release(MouseButton.Left);
        Mouse.MoveTo(position);
        host.Step(1);
        Assert.Equal("Thing PointerClick", TakeLog());

        Mouse.MoveTo(thing);
        Mouse.Press(MouseButton.Left);
        Mouse.MoveTo(position);
        Mouse.Release(MouseButton.Left);
        Mouse.MoveTo(thing);
        host.Step();
        Assert.Equal("Thing Drag, Place Drop", TakeLog());
    }

    [Fact]
    public void Counts_clicks_that_follow_fast()
    {
        Box("Thing", 0, null, UiEventKind.PointerClick);
        Click(50);
        Click(50);
        host.Step(0.5f);
        Click(50);
        Assert.Equal("Thing PointerClick, Thing PointerClick2, Thing PointerClick", TakeLog());
    }

    [Fact]
    public void Enters_what_comes_to_lie_under_a_resting_pointer()
    {
        Box("Below", 0, null, UiEventKind.PointerEnter, UiEventKind.PointerExit);
        Send(PointerAction.Move, 50);
        var above = Box("Above", 0, null, UiEventKind.PointerEnter, UiEventKind.PointerExit);
        host.Step();
        above.Active = false;
        host.Step();
        Assert.Equal("Below PointerEnter, Below PointerExit, Above PointerEnter, Below PointerEnter", TakeLog());
    }

    [Fact]
    public void A_hand_on_the_mouse_takes_the_mark_away_but_a_cursor_that_comes_free_does_not()
    {
        Mouse.MoveTo(new Vector2(50, 50));
        host.Step();
        Cursor.Locked = true;
        host.Step();
        EventSystem.Navigating = true;
        Cursor.Locked = false;
        host.Step();
        Assert.True(EventSystem.Navigating);

        Mouse.MoveTo(Mouse.Position + new Vector2(1, 0));
        host.Step();
        Assert.False(EventSystem.Navigating);
    }

    [Fact]
    public void Masks_groups_and_sorting_order_decide_what_is_hit()
    {
        var mask = Box("Mask", 0, null);
        mask.AddComponent<Mask>();
        Box("Cut", 60, mask.Transform, UiEventKind.PointerClick);
        Click(130);
        Assert.Equal("", TakeLog());
        Click(80);
        Assert.Equal("Cut PointerClick", TakeLog());

        var dialog = Canvas.Create("Dialog", 5);
        Box("Dialog", 0, dialog.Transform, UiEventKind.PointerClick);
        Click(80);
        dialog.SceneObject.AddComponent<CanvasGroup>().BlocksRaycasts = false;
        Click(80);
        Assert.Equal("Dialog PointerClick, Cut PointerClick", TakeLog());
    }

    [Fact]
    public void One_object_is_selected()
    {
        var first = Box("First", 0, null, UiEventKind.Select, UiEventKind.Deselect, UiEventKind.Submit);
        var second = Box("Second", 100, null, UiEventKind.Select, UiEventKind.Deselect);
        EventSystem.Select(first);
        Keyboard.Press(KeyCode.Enter);
        host.Step();
        EventSystem.Select(second);
        Assert.Equal("First Select, First Submit, First Deselect, Second Select", TakeLog());

        Click(500);
        Assert.Null(EventSystem.Selected);
        EventSystem.Select(first);
        EngineObject.DestroyNow(first);
        Assert.Null(EventSystem.Selected);
    }

    [Fact]
    public void Disabled_group_disables_its_controls()
    {
        var group = Box("Group", 0, null);
        var control = Box("Control", 0, group.Transform).AddComponent<Selectable>();
        Send(PointerAction.Press, 50);
        Assert.Equal(SelectableState.Pressed, control.State);
        Send(PointerAction.Release, 50);
        Assert.Equal(SelectableState.Highlighted, control.State);
        group.AddComponent<CanvasGroup>().Interactable = false;
        Assert.Equal(SelectableState.Disabled, control.State);
    }
}
