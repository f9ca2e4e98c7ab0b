/*
 * Checks which object receives a pointer, keyboard or selection event, and in which order. AddBox
 * places boxes that write the events they handle to a shared log, and TakeLog returns and empties
 * it. Send and Click feed pointer input directly to the event system, which handles it at once,
 * whereas input through Mouse and Keyboard takes effect in the next host step. Tests of hovering
 * and of several inputs within one frame therefore depend on where the steps are.
 */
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
    /// <summary>
    /// Created after the host, since field initializers run in the order in which they are written.
    /// </summary>
    private readonly Canvas canvas = Canvas.Create("Canvas");
    private readonly List<string> log = [];

    public void Dispose() => host.Dispose();

    /// <summary>Adds a box of 100 by 100 that logs the given kinds of events.</summary>
    private SceneObject AddBox(string name, float x, Transform? parent, params UiEventKind[] kinds)
    {
        // A box covers x to x + 100 and 0 to 100 in height, so a pointer at the default height of
        // 50 hits it.
        var box = SceneObject.WithRect(name, parent ?? canvas.Transform);
        ((RectTransform)box.Transform).Pin(Vector2.Zero, new Vector2(x, 0), new Vector2(100, 100));
        box.AddComponent<Shape>();
        var trigger = box.AddComponent<EventTrigger>();
        foreach (var kind in kinds)
        {
            var entry = new EventTrigger.Entry(kind);
            entry.Callbacks.Add(data =>
            {
                // The count is added from the second quick click on, as in "Thing PointerClick2".
                // Other events are logged without a number.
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
        // Emptying the log lets the next check see only what happened since this one.
        log.Clear();
        return text;
    }

    [Fact]
    public void An_event_goes_to_the_object_or_its_nearest_parent_that_handles_it()
    {
        var outer = AddBox("Outer", 0, null, UiEventKind.PointerClick, UiEventKind.Scroll);
        // Both boxes cover the same area and the inner one lies on top. It handles clicks itself,
        // but has no entry for scrolling, so that goes up to the outer box.
        var inner = AddBox("Inner", 0, outer.Transform, UiEventKind.PointerClick);
        Click(50);
        EventSystem.Feed(new PointerInput(PointerAction.Scroll, new Vector2(50, 50), Scroll: new Vector2(0, 1)));
        Assert.Equal("Inner PointerClick, Outer Scroll", TakeLog());

        // Synthetic events reach the object itself only.
        Assert.True(EventSystem.Execute<IPointerClickHandler>(inner, to => to.OnPointerClick(new PointerEvent())));
        Assert.False(EventSystem.Execute<IScrollHandler>(inner, to => to.OnScroll(new PointerEvent())));
        Assert.Equal("Inner PointerClick", TakeLog());
    }

    [Fact]
    public void A_drop_comes_before_the_end_of_the_drag_and_is_no_click()
    {
        AddBox("Thing", 0, null, UiEventKind.PointerDown, UiEventKind.PointerClick, UiEventKind.BeginDrag, UiEventKind.Drag,
            UiEventKind.EndDrag);
        AddBox("Place", 200, null, UiEventKind.Drop);
        Send(PointerAction.Press, 50);
        // Moving by 5 is too little to begin a drag. The move to 250 begins it and also counts as
        // its first step, so BeginDrag and Drag are logged together.
        Send(PointerAction.Move, 55);
        Assert.Equal("Thing PointerDown", TakeLog());
        Send(PointerAction.Move, 250);
        Send(PointerAction.Release, 250);
        Assert.Equal("Thing BeginDrag, Thing Drag, Place Drop, Thing EndDrag", TakeLog());
    }

    [Fact]
    public void Presses_and_releases_within_one_frame_count_where_they_happened()
    {
        AddBox("Thing", 0, null, UiEventKind.PointerClick, UiEventKind.Drag);
        AddBox("Place", 500, null, UiEventKind.Drop);
        var (thing, place) = (new Vector2(50, 50), new Vector2(550, 50));

        // The right button is released and the left pressed within one frame.
        Mouse.MoveTo(place);
        // The right button goes down over Place. In the next frame it is released there, before
        // the pointer moves to Thing and the left button goes down. The left press must count at
        // Thing although both happen in one frame.
        Mouse.Press(MouseButton.Right);
        host.Step();
        Mouse.Release(MouseButton.Right);
        Mouse.MoveTo(thing);
        Mouse.Press(MouseButton.Left);
        host.Step();

        // The left button is released before the pointer moves.
        Mouse.Release(MouseButton.Left);
        // At the end of the frame the pointer is over Place, but the button was released over
        // Thing. Judged by the last position alone, this would be a drop instead of a click.
        Mouse.MoveTo(place);
        host.Step(1);
        Assert.Equal("Thing PointerClick", TakeLog());

        // Now the pointer moves before the release.
        Mouse.MoveTo(thing);
        Mouse.Press(MouseButton.Left);
        Mouse.MoveTo(place);
        Mouse.Release(MouseButton.Left);
        // The pointer is back over Thing when the frame ends. Only the order of the inputs tells
        // that it was dragged to Place and released there.
        Mouse.MoveTo(thing);
        host.Step();
        Assert.Equal("Thing Drag, Place Drop", TakeLog());
    }

    [Fact]
    public void Quick_clicks_are_counted()
    {
        AddBox("Thing", 0, null, UiEventKind.PointerClick);
        Click(50);
        Click(50);
        // After this pause the next click counts as a first one again, so it is logged without a
        // number.
        host.Step(0.5f);
        Click(50);
        Assert.Equal("Thing PointerClick, Thing PointerClick2, Thing PointerClick", TakeLog());
    }

    [Fact]
    public void Objects_that_appear_under_a_resting_pointer_are_entered()
    {
        AddBox("Below", 0, null, UiEventKind.PointerEnter, UiEventKind.PointerExit);
        Send(PointerAction.Move, 50);
        var above = AddBox("Above", 0, null, UiEventKind.PointerEnter, UiEventKind.PointerExit);
        // No pointer input arrives here. The step itself has to notice that another object now
        // lies under the pointer.
        host.Step();
        above.Active = false;
        host.Step();

        // Inactive objects get no events.
        Assert.Equal("Below PointerEnter, Below PointerExit, Above PointerEnter, Below PointerEnter", TakeLog());
    }

    [Fact]
    public void Moving_the_mouse_ends_keyboard_navigation_but_unlocking_it_does_not()
    {
        Mouse.MoveTo(new Vector2(50, 50));
        host.Step();
        // Locking and unlocking happen without any movement of the mouse by the user, so neither
        // may be taken for one.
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
    public void Masks_groups_and_the_sorting_order_decide_what_is_clicked()
    {
        var mask = AddBox("Mask", 0, null);
        mask.AddComponent<Mask>();
        // Cut reaches from 60 to 160. A click at 130 hits the box but lies outside the mask, while
        // 80 lies within both.
        AddBox("Cut", 60, mask.Transform, UiEventKind.PointerClick);

        // The mask cuts the box off at 100.
        Click(130);
        Assert.Equal("", TakeLog());
        Click(80);
        Assert.Equal("Cut PointerClick", TakeLog());

        var dialog = Canvas.Create("Dialog", 5);
        AddBox("Dialog", 0, dialog.Transform, UiEventKind.PointerClick);
        Click(80);
        // The dialog still lies above, but lets the pointer through to Cut. No time passes between
        // the clicks, yet this one has no number, because the dialog was clicked in between.
        dialog.SceneObject.AddComponent<CanvasGroup>().BlocksRaycasts = false;
        Click(80);
        Assert.Equal("Dialog PointerClick, Cut PointerClick", TakeLog());
    }

    [Fact]
    public void Only_one_object_is_selected_at_a_time()
    {
        var first = AddBox("First", 0, null, UiEventKind.Select, UiEventKind.Deselect, UiEventKind.Submit);
        var second = AddBox("Second", 100, null, UiEventKind.Select, UiEventKind.Deselect);
        EventSystem.Select(first);
        // Enter goes to the selected object in the next step. The selection then changes at once,
        // and the old object is told before the new one.
        Keyboard.Press(KeyCode.Enter);
        host.Step();
        EventSystem.Select(second);
        Assert.Equal("First Select, First Submit, First Deselect, Second Select", TakeLog());

        // Nothing lies at 500, and a click on an empty place clears the selection. Destroying the
        // selected object must clear it as well.
        Click(500);
        Assert.Null(EventSystem.Selected);
        EventSystem.Select(first);
        EngineObject.DestroyNow(first);
        Assert.Null(EventSystem.Selected);
    }

    [Fact]
    public void A_disabled_group_disables_its_controls()
    {
        var group = AddBox("Group", 0, null);
        var control = AddBox("Control", 0, group.Transform).AddComponent<Selectable>();
        Send(PointerAction.Press, 50);
        Assert.Equal(SelectableState.Pressed, control.State);
        // The pointer still rests on the control after the release, so it stays highlighted.
        // Disabling the group overrides that without a further step.
        Send(PointerAction.Release, 50);
        Assert.Equal(SelectableState.Highlighted, control.State);
        group.AddComponent<CanvasGroup>().Interactable = false;
        Assert.Equal(SelectableState.Disabled, control.State);
    }
}
