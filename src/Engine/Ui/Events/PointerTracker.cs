using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Follows one mouse button or finger and turns its movements into events. Quick clicks at the same place form a series: if the first one
/// opens or replaces something, the next ones were probably not meant for the new element.
/// </summary>
internal sealed class PointerTracker(int id)
{
    /// <summary>In pixels. Smaller movements don't begin a drag, because hands tremble when they click.</summary>
    private const float DragThreshold = 10;

    /// <summary>In pixels. Taps of a finger that are nearer to each other count as taps at the same place.</summary>
    private const float FingerThreshold = 32;

    /// <summary>In seconds: the longest pause between the two clicks of a double click.</summary>
    private const double DoubleClickPause = 0.3;

    /// <summary>
    /// In seconds: the longest pause between two clicks of a series. A bit longer than the half second that operating systems allow for a
    /// double click.
    /// </summary>
    private const double SeriesPause = 0.6;

    /// <summary>
    /// In seconds: the longest pause before a click that may be accidental (see <see cref="PointerEvent.IsQuickRepeat"/>). Shorter than
    /// <see cref="SeriesPause"/>, because buttons such as "Add" ignore these clicks, but are often clicked several times on purpose.
    /// </summary>
    private const double RepeatPause = 0.45;

    private readonly PointerEvent data = new() { PointerId = id };

    /// <summary>The object under the pointer and all its parents.</summary>
    private readonly List<SceneObject> hovered = [];

    /// <summary>Buffer for <see cref="Hover"/>, which compares it with <see cref="hovered"/>.</summary>
    private readonly List<SceneObject> newHovered = [];

    /// <summary>The object that is clicked if the pointer is released over it.</summary>
    private SceneObject? clickable;
    private SceneObject? lastPressed;

    /// <summary>The object that the first click of the series hit, and the dialog that was open at that time.</summary>
    private SceneObject? firstPressed;
    private FocusScope? firstScope;
    private double lastPressTime = double.NegativeInfinity;

    /// <summary>Time of the first of several clicks that followed each other within <see cref="RepeatPause"/>.</summary>
    private double firstPressTime = double.NegativeInfinity;
    private bool isDown;

    public int Id => data.PointerId;

    public Vector2 Position => data.Position;

    /// <summary>Whether the finger was lifted or the cursor is locked. The pointer hits nothing until it's back.</summary>
    public bool IsAway { get; private set; }

    /// <summary>Whether the pointer is on an element of the interface.</summary>
    public bool IsOver => data.Target is { IsAlive: true };

    /// <summary>Whether a dialog has opened or closed since the first click of the series.</summary>
    private bool HasDialogChanged
    {
        get
        {
            var hasClosed = firstScope is { Modal: true, Running: false };
            return hasClosed || (FocusScope.Top is { Modal: true } top && !ReferenceEquals(top, firstScope));
        }
    }

    /// <summary>Whether a click at this moment could still belong to the same series as the last one.</summary>
    private bool CanSeriesContinue => IsWithin(SeriesPause, lastPressTime);

    public void MoveTo(Vector2 position)
    {
        IsAway = false;
        data.Delta = position - data.Position;
        data.Position = position;
        UpdateTarget();
        if (isDown && data.Delta.LengthSquared > 0) Drag();
    }

    /// <summary>Finds the object under the pointer. Also called when the pointer rests, because the elements below it can move.</summary>
    public void UpdateTarget()
    {
        // When a series of clicks is over, release its objects, so that they aren't kept in memory after their scene was closed.
        if (!CanSeriesContinue) (lastPressed, firstPressed, firstScope) = (null, null, null);
        if (IsAway) return;
        data.Target = EventSystem.Raycast(data.Position);

        // Each mouse button has a tracker of its own, but only that of the primary button reports what the mouse hovers over.
        if (data.IsPrimary) Hover(data.Target);
    }

    public void Leave()
    {
        IsAway = true;
        data.Target = null;
        Hover(null);
    }

    /// <summary>Begins a click, and maybe a drag.</summary>
    public void Press()
    {
        // RecordPress() overwrites the time of the last press.
        var pause = Clock.RealTime - lastPressTime;
        var continuesSeries = RecordPress();
        if (!continuesSeries) firstScope = FocusScope.Top;

        // The click was meant for what was here before the dialog opened or closed.
        if (HasDialogChanged) return;

        isDown = true;
        data.Delta = default;
        data.Dragging = false;
        data.UseDragThreshold = true;
        data.Used = false;
        if (data.IsPrimary && TakesFocusAway()) EventSystem.Select(null);

        clickable = EventSystem.FindHandler<IPointerClickHandler>(data.Target);
        data.Pressed = SendUpwards<IPointerDownHandler>(static (handler, data) => handler.OnPointerDown(data)) ?? clickable;
        var isDoubleClick = data.Pressed is not null && data.Pressed == lastPressed && pause < DoubleClickPause;
        data.ClickCount = isDoubleClick ? data.ClickCount + 1 : 1;
        lastPressed = data.Pressed;
        if (!continuesSeries) firstPressed = data.Pressed;
        data.IsSlip = data.Pressed != firstPressed;

        data.Dragged = EventSystem.FindHandler<IDragHandler>(data.Target);
        if (data.Dragged is not null)
            Send<IInitializePotentialDragHandler>(data.Dragged, static (handler, data) => handler.OnInitializePotentialDrag(data));
    }

    /// <summary>Stores the time and position of a press. Returns whether it continues the series of the last one.</summary>
    private bool RecordPress()
    {
        var isFinger = Id >= 0;
        var isSamePosition = IsNear(data.PressPosition, isFinger ? FingerThreshold : DragThreshold);
        var continuesSeries = isSamePosition && CanSeriesContinue;
        var isRepeat = isSamePosition && IsWithin(RepeatPause, lastPressTime);

        // A repeated click may be accidental. But if the user keeps clicking for longer than RepeatPause, it's on purpose.
        data.IsQuickRepeat = isRepeat && IsWithin(RepeatPause, firstPressTime);
        data.PressPosition = data.Position;
        lastPressTime = Clock.RealTime;
        if (!isRepeat) firstPressTime = lastPressTime;
        return continuesSeries;
    }

    /// <summary>
    /// Whether a click takes the focus from the selected control. In a dialog, a click beside the controls takes it only from a text field,
    /// so that Enter still confirms the dialog.
    /// </summary>
    private bool TakesFocusAway()
    {
        var clickedControl = EventSystem.FindHandler<ISelectHandler>(data.Target);
        var isBesideControls = clickedControl is null && FocusScope.Top is { Modal: true };
        return isBesideControls
            ? EventSystem.Selected?.GetComponent<TextField>() is not null
            : clickedControl != EventSystem.Selected;
    }

    /// <summary>Begins the drag once the pointer has moved far enough, and then reports each movement.</summary>
    private void Drag()
    {
        if (data.Dragged is null) return;
        if (!data.Dragging)
        {
            if (data.UseDragThreshold && IsNear(data.PressPosition, DragThreshold)) return;
            data.Dragging = true;
            Send<IBeginDragHandler>(data.Dragged, static (handler, data) => handler.OnBeginDrag(data));

            // Releases what was pressed, so that a button in a list doesn't stay down while the list is dragged.
            clickable = null;
            if (data.Pressed != data.Dragged) ReleasePressed();
        }

        Send<IDragHandler>(data.Dragged, static (handler, data) => handler.OnDrag(data));
    }

    /// <summary>Completes a click if the pointer is still on what was pressed, or ends a drag.</summary>
    public void Release()
    {
        if (!isDown) return;
        isDown = false;

        // This is checked before OnPointerUp() is called, which may change what is under the pointer.
        var isClick = clickable is not null && EventSystem.FindHandler<IPointerClickHandler>(data.Target) == clickable;
        var clicked = isClick ? clickable : null;
        ReleasePressed();
        if (clicked is not null) Send<IPointerClickHandler>(clicked, static (handler, data) => handler.OnPointerClick(data));

        if (data.Dragging)
        {
            SendUpwards<IDropHandler>(static (handler, data) => handler.OnDrop(data));
            Send<IEndDragHandler>(data.Dragged, static (handler, data) => handler.OnEndDrag(data));
        }

        data.Dragging = false;
        data.Dragged = null;
        clickable = null;
    }

    public void Scroll(Vector2 delta)
    {
        data.ScrollDelta = delta;
        SendUpwards<IScrollHandler>(static (handler, data) => handler.OnScroll(data));
        data.ScrollDelta = default;
    }

    /// <summary>
    /// Whether a press was less than <c>pause</c> seconds before the current frame. The frame itself doesn't count, because a click during
    /// a long frame is only noticed at its end.
    /// </summary>
    private static bool IsWithin(double pause, double pressTime) => Clock.RealTime - Clock.RealDelta - pressTime < pause;

    private bool IsNear(Vector2 position, float threshold) => (data.Position - position).LengthSquared < threshold * threshold;

    private void ReleasePressed()
    {
        var pressed = data.Pressed;
        data.Pressed = null;
        Send<IPointerUpHandler>(pressed, static (handler, data) => handler.OnPointerUp(data));
    }

    /// <summary>Raises the enter and exit events. The pointer enters the object under it and all parents of that object.</summary>
    private void Hover(SceneObject? target)
    {
        newHovered.Clear();
        for (var current = target?.Transform; current is not null; current = current.Parent) newHovered.Add(current.SceneObject);
        for (var i = 0; i < hovered.Count; i++)
        {
            var item = hovered[i];
            if (!newHovered.Contains(item)) Send<IPointerExitHandler>(item, static (handler, data) => handler.OnPointerExit(data));
        }

        for (var i = newHovered.Count - 1; i >= 0; i--)
        {
            var item = newHovered[i];
            if (!hovered.Contains(item)) Send<IPointerEnterHandler>(item, static (handler, data) => handler.OnPointerEnter(data));
        }

        hovered.Clear();
        hovered.AddRange(newHovered);
    }

    private void Send<T>(SceneObject? target, Action<T, PointerEvent> call) where T : class => EventSystem.Execute(target, data, call);

    private SceneObject? SendUpwards<T>(Action<T, PointerEvent> call) where T : class =>
        EventSystem.ExecuteUpwards(data.Target, data, call);
}
