using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>Follows one mouse button or finger and turns its movements into events.</summary>
internal sealed class PointerTracker(int id)
{
    /// <summary>In pixels. Smaller movements don't begin a drag, because hands tremble when they click.</summary>
    private const float DragThreshold = 10;
    private const float FingerThreshold = 32;

    /// <summary>In seconds: the longest pause between the two clicks of a double click.</summary>
    private const double ClickPause = 0.3;

    /// <summary>
    /// In seconds. Within this time, a click may be the second half of a double click that was meant for what lay here before. Operating
    /// systems allow half a second.
    /// </summary>
    private const double SlipPause = 0.6;

    /// <summary>
    /// The same for <see cref="PointerEvent.IsSecond"/>. It's shorter, because buttons such as "Add" are often clicked several times in a
    /// row, and no intended click should be lost.
    /// </summary>
    private const double PairPause = 0.45;

    private readonly PointerEvent data = new() { PointerId = id };
    private readonly List<SceneObject> hovered = [];
    private readonly List<SceneObject> entered = [];
    private SceneObject? clickable;
    private SceneObject? lastClicked;

    /// <summary>What the first click of a quick series hit, and the dialog that was open then.</summary>
    private SceneObject? firstClicked;
    private FocusScope? firstScope;
    private double lastPress = double.NegativeInfinity;

    /// <summary>When a quick series of clicks at one place began. Clicks that go on for longer than a double click are intended.</summary>
    private double firstPress = double.NegativeInfinity;
    private bool down;

    public int Id => data.PointerId;

    public Vector2 Position => data.Position;

    /// <summary>Whether the finger was lifted or the cursor is locked. The pointer hits nothing until it's back.</summary>
    public bool IsAway { get; private set; }

    /// <summary>Whether the pointer is on an element of the interface.</summary>
    public bool IsOver => data.Target is { IsAlive: true };

    /// <summary>
    /// Whether a dialog has opened or closed since the first click of a quick series. The next click isn't meant for what lies there now.
    /// </summary>
    private bool DialogCameOrWent =>
        firstScope is { Modal: true, Running: false } || (FocusScope.Top is { Modal: true } top && !ReferenceEquals(top, firstScope));

    private bool MayFollow => IsWithin(SlipPause, lastPress);

    public void MoveTo(Vector2 position)
    {
        IsAway = false;
        data.Delta = position - data.Position;
        data.Position = position;
        Look();
        if (down && data.Delta.LengthSquared > 0) Drag();
    }

    /// <summary>Finds out what lies under the pointer now, since elements can also move while the pointer rests.</summary>
    public void Look()
    {
        // It's too late for a second click, and these references may keep objects of a closed scene in memory.
        if (!MayFollow) (lastClicked, firstClicked, firstScope) = (null, null, null);
        if (IsAway) return;
        data.Target = EventSystem.Raycast(data.Position);

        // Each mouse button has a tracker of its own, but only that of the primary button reports what the mouse hovers over.
        if (Id >= -1) Hover(data.Target);
    }

    public void Leave()
    {
        IsAway = true;
        data.Target = null;
        Hover(null);
    }

    public void Press()
    {
        var pause = Clock.RealTime - lastPress;
        var isThere = IsNear(data.PressPosition, Id < 0 ? DragThreshold : FingerThreshold);
        var follows = isThere && MayFollow;
        var goesOn = isThere && IsWithin(PairPause, lastPress);
        data.IsSecond = goesOn && IsWithin(PairPause, firstPress);
        lastPress = Clock.RealTime;
        if (!goesOn) firstPress = lastPress;
        data.PressPosition = data.Position;
        if (!follows) firstScope = FocusScope.Top;
        if (DialogCameOrWent) return;

        down = true;
        data.Delta = default;
        data.Dragging = false;
        data.UseDragThreshold = true;
        data.Used = false;
        if (data.IsPrimary && TakesFocusAway()) EventSystem.Select(null);

        clickable = EventSystem.FindHandler<IPointerClickHandler>(data.Target);
        data.Pressed = SendUpwards<IPointerDownHandler>(static (to, what) => to.OnPointerDown(what)) ?? clickable;
        var again = data.Pressed is not null && data.Pressed == lastClicked && pause < ClickPause;
        data.ClickCount = again ? data.ClickCount + 1 : 1;
        lastClicked = data.Pressed;
        if (!follows) firstClicked = data.Pressed;
        data.IsSlip = data.Pressed != firstClicked;

        data.Dragged = EventSystem.FindHandler<IDragHandler>(data.Target);
        if (data.Dragged is not null)
            Send<IInitializePotentialDragHandler>(data.Dragged, static (to, what) => to.OnInitializePotentialDrag(what));
    }

    /// <summary>
    /// Whether a click takes the focus from the selected control. In a dialog, a click beside the controls takes it only from a text field,
    /// so that Enter still confirms the dialog.
    /// </summary>
    private bool TakesFocusAway()
    {
        var control = EventSystem.FindHandler<ISelectHandler>(data.Target);
        if (control is not null || FocusScope.Top is not { Modal: true }) return control != EventSystem.Selected;
        return EventSystem.Selected?.GetComponent<TextField>() is not null;
    }

    private void Drag()
    {
        if (data.Dragged is null) return;
        if (!data.Dragging)
        {
            if (data.UseDragThreshold && IsNear(data.PressPosition, DragThreshold)) return;
            data.Dragging = true;
            Send<IBeginDragHandler>(data.Dragged, static (to, what) => to.OnBeginDrag(what));

            // Releases what was pressed, so that a button in a list doesn't stay down while the list is dragged.
            clickable = null;
            if (data.Pressed != data.Dragged) LetGo();
        }

        Send<IDragHandler>(data.Dragged, static (to, what) => to.OnDrag(what));
    }

    public void Release()
    {
        if (!down) return;
        down = false;
        var click = clickable is not null && EventSystem.FindHandler<IPointerClickHandler>(data.Target) == clickable ? clickable : null;
        LetGo();
        if (click is not null) Send<IPointerClickHandler>(click, static (to, what) => to.OnPointerClick(what));

        if (data.Dragging)
        {
            SendUpwards<IDropHandler>(static (to, what) => to.OnDrop(what));
            Send<IEndDragHandler>(data.Dragged, static (to, what) => to.OnEndDrag(what));
        }

        data.Dragging = false;
        data.Dragged = null;
        clickable = null;
    }

    public void Scroll(Vector2 delta)
    {
        data.ScrollDelta = delta;
        SendUpwards<IScrollHandler>(static (to, what) => to.OnScroll(what));
        data.ScrollDelta = default;
    }

    /// <summary>The frame's length is subtracted, because a click made during a long frame is only noticed at its end.</summary>
    private static bool IsWithin(double pause, double press) => Clock.RealTime - Clock.RealDelta - press < pause;

    private bool IsNear(Vector2 place, float reach) => (data.Position - place).LengthSquared < reach * reach;

    private void LetGo()
    {
        var pressed = data.Pressed;
        data.Pressed = null;
        Send<IPointerUpHandler>(pressed, static (to, what) => to.OnPointerUp(what));
    }

    /// <summary>Raises the enter and exit events. The object under the pointer counts as entered, and so do all objects above it.</summary>
    private void Hover(SceneObject? target)
    {
        entered.Clear();
        for (var at = target?.Transform; at is not null; at = at.Parent) entered.Add(at.SceneObject);
        for (var i = 0; i < hovered.Count; i++)
        {
            var left = hovered[i];
            if (!entered.Contains(left)) Send<IPointerExitHandler>(left, static (to, what) => to.OnPointerExit(what));
        }

        for (var i = entered.Count - 1; i >= 0; i--)
            if (!hovered.Contains(entered[i])) Send<IPointerEnterHandler>(entered[i], static (to, what) => to.OnPointerEnter(what));
        hovered.Clear();
        hovered.AddRange(entered);
    }

    private void Send<T>(SceneObject? to, Action<T, PointerEvent> call) where T : class => EventSystem.Execute(to, data, call);

    private SceneObject? SendUpwards<T>(Action<T, PointerEvent> call) where T : class =>
        EventSystem.ExecuteUpwards(data.Target, data, call);
}
