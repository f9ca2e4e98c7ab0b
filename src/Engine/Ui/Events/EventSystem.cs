using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>Passes the input from pointers and keys to the interface, and knows the one object that is selected.</summary>
public static class EventSystem
{
    private static readonly List<PointerTracker> pointers = [];
    private static readonly UiEvent updateEvent = new();
    private static bool isSelecting;

    /// <summary>The <see cref="Canvases.Version"/> at which the pointers' targets were last looked up.</summary>
    private static long seenVersion = -1;

    /// <summary>
    /// Raised for Tab (true for Shift+Tab), in order with the other keys, so that letters typed after Tab reach the next field.
    /// </summary>
    public static event Action<bool>? Tabbed;

    /// <summary>
    /// Raised when a key is pressed or repeats, unless a text field has used it. Keys are handled one by one, so that Enter after an arrow
    /// key presses the control that the arrow key has selected.
    /// </summary>
    public static event Action<KeyEvent>? KeyPressed;

    /// <summary>The object that gets the keys, or null.</summary>
    public static SceneObject? Selected
    {
        get => field is { IsAlive: true } ? field : null;
        private set;
    }

    /// <summary>Whether keys or a gamepad were used last, so that the selected element has to be highlighted.</summary>
    public static bool Navigating
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Selected?.GetComponent<Selectable>()?.RefreshState();
        }
    }

    /// <summary>Whether the object was selected by a click. If so, Enter only presses it while <see cref="Navigating"/> is true.</summary>
    internal static bool SelectedByPointer { get; private set; }

    /// <summary>
    /// Whether the mouse, or the finger with this id, is over an element. Always true while a <see cref="FocusScope"/> or
    /// <see cref="KeyCapture"/> is active, because the game must not react to pointers then.
    /// </summary>
    public static bool IsPointerOverInterface(int pointerId = -1) =>
        FindPointer(pointerId) is { IsOver: true } || FocusScope.Top is not null || KeyCapture.IsActive;

    /// <summary>The object that a pointer would hit at this position in the window, or null.</summary>
    public static SceneObject? Raycast(Maths.Vector2 position)
    {
        if (KeyCapture.IsActive) return null;
        var hit = Canvases.HitTest(position)?.SceneObject;
        return hit is not null && FocusScope.FindCovering(hit) is null ? hit : null;
    }

    /// <summary>Selects an object. If a dialog covers the object, it's selected when the dialog closes.</summary>
    public static void Select(SceneObject? target) => Select(target, byPointer: false);

    /// <summary>
    /// Does what Escape and a gamepad's back button do: calls the nearest cancel handler upwards from the selected object, or from the
    /// topmost dialog or pop-up if nothing is selected. Returns false if there is none.
    /// </summary>
    public static bool Cancel()
    {
        var start = Selected ?? FocusScope.Top?.SceneObject;
        return ExecuteUpwards<ICancelHandler, UiEvent>(start, new UiEvent(), static (handler, data) => handler.OnCancel(data)) is not null;
    }

    /// <summary>Gives an object the focus. If a dialog covers the object, it gets the focus when the dialog closes.</summary>
    internal static void Select(SceneObject? target, bool byPointer)
    {
        if (target is { IsAlive: false }) target = null;
        if (target is not null && FocusScope.FindCovering(target) is { } scope)
        {
            scope.RememberFocus(target, byPointer);
            return;
        }

        SelectedByPointer = byPointer;

        // A handler of the events below may not change the selection again while it changes.
        if (isSelecting || ReferenceEquals(target, Selected)) return;
        isSelecting = true;
        try
        {
            var previous = Selected;
            Selected = target;
            Execute<IDeselectHandler, UiEvent>(previous, new UiEvent(), static (handler, data) => handler.OnDeselect(data));
            Execute<ISelectHandler, UiEvent>(target, new UiEvent(), static (handler, data) => handler.OnSelect(data));
        }
        finally
        {
            isSelecting = false;
        }
    }

    /// <summary>Calls the object's handlers, but not those of its parents. Returns false if there are none.</summary>
    public static bool Execute<T>(SceneObject? target, Action<T> call) where T : class =>
        Execute<T, Action<T>>(target, call, static (handler, action) => action(handler));

    /// <summary>Returns the object itself or the nearest parent that has a handler of this type. Null if there is none.</summary>
    public static SceneObject? FindHandler<T>(SceneObject? from) where T : class
    {
        if (from is not { IsAlive: true }) return null;
        for (var current = from.Transform; current is not null; current = current.Parent)
            if (HasHandler<T>(current.SceneObject)) return current.SceneObject;
        return null;
    }

    /// <summary>Calls the object's handlers, but not those of its parents. Returns false if there are none.</summary>
    /// <param name="data">Passed to <paramref name="call"/>, which can then be a static lambda. That saves an allocation.</param>
    internal static bool Execute<T, TData>(SceneObject? target, TData data, Action<T, TData> call) where T : class
    {
        if (target is not { IsAlive: true }) return false;
        var hasHandler = false;
        for (var i = 0; i < target.Components.Count; i++)
        {
            if (!IsHandler<T>(target.Components[i])) continue;
            hasHandler = true;
            try
            {
                call((T)(object)target.Components[i], data);
            }
            catch (Exception error)
            {
                EngineLog.Exception(error, target);
            }
        }

        return hasHandler;
    }

    /// <summary>Calls the handlers of the object that <see cref="FindHandler{T}"/> returns, and returns that object.</summary>
    internal static SceneObject? ExecuteUpwards<T, TData>(SceneObject? from, TData data, Action<T, TData> call) where T : class
    {
        var handler = FindHandler<T>(from);
        if (handler is not null) Execute(handler, data, call);
        return handler;
    }

    private static bool HasHandler<T>(SceneObject item) where T : class
    {
        for (var i = 0; i < item.Components.Count; i++)
            if (IsHandler<T>(item.Components[i])) return true;
        return false;
    }

    private static bool IsHandler<T>(Component component) where T : class =>
        component is T && component.Running && (component is not EventTrigger trigger || trigger.HasListeners(typeof(T)));

    /// <summary>Handles the input of a pointer. All resulting events are raised before this returns.</summary>
    internal static void Feed(PointerInput input)
    {
        Layout.ArrangeNow();
        var pointer = FindPointer(input.Id) ?? AddPointer(input.Id);
        if (input.Action == PointerAction.Leave)
        {
            pointer.Leave();
            return;
        }

        // An unlocked cursor reappears in the middle of the window; the user hasn't moved it there.
        var reappears = pointer.IsAway && input.Action == PointerAction.Move;
        if (pointer.Position != input.Position && !reappears) Navigating = false;
        if (input.Action == PointerAction.Move) MoveOtherMousePointers(input);
        pointer.MoveTo(input.Position);
        switch (input.Action)
        {
            case PointerAction.Press:
                pointer.Press();
                break;
            case PointerAction.Release:
                pointer.Release();
                var isFinger = input.Id >= 0;
                if (isFinger) pointer.Leave();
                break;
            case PointerAction.Scroll:
                pointer.Scroll(input.Scroll);
                break;
        }
    }

    /// <summary>Handles a key press, the repeat of a held key, or text input.</summary>
    internal static void Feed(in KeyEvent key)
    {
        if (!key.Down || KeyCapture.IsActive) return;

        // This key may be meant for a page that was opened by another key in the same frame, and has no layout yet.
        Layout.ArrangeNow();
        if (key.Key == KeyCode.Tab)
        {
            Navigating = true;
            Tabbed.NotifyAll(key.Modifiers.HasFlag(KeyModifiers.Shift));
            return;
        }

        var selected = Selected;
        if (selected?.GetComponent<TextField>() is { Running: true } field && field.HandleKey(key)) return;
        KeyPressed.NotifyAll(key);
        if (key.Repeated) return;
        if (key.Key == KeyCode.Escape && Cancel()) Keyboard.Keys.UseUp((int)key.Key);
        if (key.Key is KeyCode.Enter or KeyCode.NumpadEnter && selected is not null && MaySubmit(selected))
            Execute<ISubmitHandler, UiEvent>(selected, new UiEvent(), static (handler, data) => handler.OnSubmit(data));
    }

    private static bool MaySubmit(SceneObject selected) =>
        selected.IsAlive && (Navigating || !SelectedByPointer) && FocusScope.Reaches(selected) && !IsCovered(selected);

    /// <summary>Whether a page that fills the window covers the element, even if that page has no <see cref="FocusScope"/>.</summary>
    private static bool IsCovered(SceneObject element)
    {
        if (element.Transform is not RectTransform rect || element.GetComponentInParent<Canvas>() is not { } canvas) return false;
        if (Canvases.HitTest(Neighbours.PixelAreaOf(rect).Center) is not { Canvas: { } hitCanvas } hit) return false;
        if (!Canvases.IsAbove(hitCanvas.Root, canvas.Root)) return false;

        // Because of rounding, a page that fills the window can be a pixel smaller.
        var hitArea = Neighbours.PixelAreaOf(hit.Rect);
        return hitArea.width >= Screen.Width - 1 && hitArea.height >= Screen.Height - 1;
    }

    /// <summary>Each mouse button has a pointer of its own. This moves those of the other buttons to the same position.</summary>
    private static void MoveOtherMousePointers(PointerInput input)
    {
        if (input.Id >= 0) return;
        for (var i = 0; i < pointers.Count; i++)
            if (pointers[i].Id < 0 && pointers[i].Id != input.Id) pointers[i].MoveTo(input.Position);
    }

    /// <summary>Reads the devices and raises the events that follow from them. To be called once a frame.</summary>
    internal static void Update()
    {
        var selectedBefore = Selected;
        DeviceReader.Read();

        // Elements can move under a pointer that stays in place.
        if (seenVersion != Canvases.Version)
        {
            seenVersion = Canvases.Version;
            for (var i = 0; i < pointers.Count; i++) pointers[i].UpdateTarget();
        }

        updateEvent.Used = false;

        // An object that gets the focus back from a dialog must not react to the Enter that closed the dialog.
        if (Selected is { } selected && ReferenceEquals(selected, selectedBefore))
            Execute<IUpdateSelectedHandler, UiEvent>(selected, updateEvent, static (handler, data) => handler.OnUpdateSelected(data));
    }

    private static PointerTracker? FindPointer(int id)
    {
        foreach (var pointer in pointers)
            if (pointer.Id == id) return pointer;
        return null;
    }

    private static PointerTracker AddPointer(int id)
    {
        var pointer = new PointerTracker(id);
        pointers.Add(pointer);
        return pointer;
    }

    internal static void Clear()
    {
        DeviceReader.Clear();
        pointers.Clear();
        Selected = null;
        isSelecting = false;
        SelectedByPointer = false;
        Navigating = false;
    }
}
