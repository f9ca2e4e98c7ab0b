using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>Brings pointers and keys to the interface, and knows the one object that is selected.</summary>
public static class EventSystem
{
    private static readonly List<PointerTracker> pointers = [];
    private static readonly UiEvent update = new();
    private static bool selecting;
    private static long seenVersion = -1;

    /// <summary>Told in its turn among the keys, so that letters typed after it reach the next field. True for Shift+Tab.</summary>
    public static event Action<bool>? Tabbed;

    /// <summary>
    /// A key that no text field took went down or repeats. Told in its turn too, so that an Enter after an arrow presses what that led to.
    /// </summary>
    public static event Action<KeyEvent>? KeyPressed;

    /// <summary>It gets the keyboard; null when there is none.</summary>
    public static SceneObject? Selected
    {
        get => field is { IsAlive: true } ? field : null;
        private set;
    }

    /// <summary>Whether keys or a gamepad were used last, so that the selected element has to be seen.</summary>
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

    /// <summary>The selection is only what was clicked last; nobody expects Enter to press it again.</summary>
    internal static bool SelectedByPointer { get; private set; }

    /// <summary>Whether the mouse, or a finger by its number, is on some element, or kept from the world by a dialog.</summary>
    public static bool IsPointerOverInterface(int pointerId = -1) =>
        Find(pointerId) is { IsOver: true } || FocusScope.Top is not null || KeyCapture.IsActive;

    /// <summary>What a pointer meets at a place in the window; null for nothing.</summary>
    public static SceneObject? Raycast(Maths.Vector2 position) =>
        !KeyCapture.IsActive && Canvases.HitTest(position)?.SceneObject is { } found && FocusScope.Over(found) is null ? found : null;

    /// <summary>What lies under a dialog is selected when that has gone.</summary>
    public static void Select(SceneObject? target) => Select(target, byPointer: false);

    /// <summary>What Escape and a gamepad's back button do: the topmost dialog or pop-up hears of it. False when nobody did.</summary>
    public static bool Cancel() => ExecuteUpwards<ICancelHandler, UiEvent>(
        Selected ?? FocusScope.Top?.SceneObject, new UiEvent(), static (to, what) => to.OnCancel(what)) is not null;

    internal static void Select(SceneObject? target, bool byPointer)
    {
        if (target is { IsAlive: false }) target = null;
        if (target is not null && FocusScope.Over(target) is { } cover)
        {
            cover.GiveBackTo(target, byPointer);
            return;
        }

        SelectedByPointer = byPointer;

        // A handler of the events below may not change the selection again while it changes.
        if (selecting || ReferenceEquals(target, Selected)) return;
        selecting = true;
        try
        {
            var before = Selected;
            Selected = target;
            Execute<IDeselectHandler, UiEvent>(before, new UiEvent(), static (to, what) => to.OnDeselect(what));
            Execute<ISelectHandler, UiEvent>(target, new UiEvent(), static (to, what) => to.OnSelect(what));
        }
        finally
        {
            selecting = false;
        }
    }

    /// <summary>Calls the handlers on the object itself; false when there are none.</summary>
    public static bool Execute<T>(SceneObject? target, Action<T> call) where T : class =>
        Execute<T, Action<T>>(target, call, static (to, what) => what(to));

    /// <summary>The object or the nearest one above it that handles such events.</summary>
    public static SceneObject? FindHandler<T>(SceneObject? from) where T : class
    {
        for (var at = from is { IsAlive: true } ? from.Transform : null; at is not null; at = at.Parent)
            if (Handles<T>(at.SceneObject)) return at.SceneObject;
        return null;
    }

    internal static bool Execute<T, TData>(SceneObject? target, TData data, Action<T, TData> call) where T : class
    {
        if (target is not { IsAlive: true }) return false;
        var found = false;
        for (var i = 0; i < target.Components.Count; i++)
        {
            if (!Takes<T>(target.Components[i])) continue;
            found = true;
            try
            {
                call((T)(object)target.Components[i], data);
            }
            catch (Exception error)
            {
                EngineLog.Exception(error, target);
            }
        }

        return found;
    }

    /// <summary>Calls the handlers on the object or the nearest one above it that has some, and returns that one.</summary>
    internal static SceneObject? ExecuteUpwards<T, TData>(SceneObject? from, TData data, Action<T, TData> call) where T : class
    {
        var handler = FindHandler<T>(from);
        if (handler is not null) Execute(handler, data, call);
        return handler;
    }

    private static bool Handles<T>(SceneObject item) where T : class
    {
        for (var i = 0; i < item.Components.Count; i++)
            if (Takes<T>(item.Components[i])) return true;
        return false;
    }

    private static bool Takes<T>(Component component) where T : class =>
        component is T && component.Running && (component is not EventTrigger trigger || trigger.Takes(typeof(T)));

    /// <summary>Takes what a pointer did; the events are handled before it returns.</summary>
    internal static void Feed(PointerInput input)
    {
        Layout.Settle();
        var pointer = Find(input.Id) ?? Add(input.Id);
        if (input.Action == PointerAction.Leave)
        {
            pointer.Leave();
            return;
        }

        // A cursor that comes free appears in the middle, and no hand has moved it there.
        var appears = pointer.IsAway && input.Action == PointerAction.Move;
        if (pointer.Position != input.Position && !appears) Navigating = false;
        if (input.Action == PointerAction.Move) MoveMouse(input);
        pointer.MoveTo(input.Position);
        switch (input.Action)
        {
            case PointerAction.Press:
                pointer.Press();
                break;
            case PointerAction.Release:
                pointer.Release();
                if (input.Id >= 0) pointer.Leave();
                break;
            case PointerAction.Scroll:
                pointer.Scroll(input.Scroll);
                break;
        }
    }

    /// <summary>Takes a key that went down or goes on repeating, or typed text.</summary>
    internal static void Feed(in KeyEvent key)
    {
        if (!key.Down || KeyCapture.IsActive) return;

        // An Enter in the same frame may have opened what this key leads to.
        Layout.Settle();
        if (key.Key == KeyCode.Tab)
        {
            Navigating = true;
            Tabbed.Tell(key.Modifiers.HasFlag(KeyModifiers.Shift));
            return;
        }

        var selected = Selected;
        if (selected?.GetComponent<TextField>() is { Running: true } field && field.Take(key)) return;
        KeyPressed.Tell(key);
        if (key.Repeated) return;
        if (key.Key == KeyCode.Escape && Cancel()) Keyboard.Keys.UseUp((int)key.Key);
        if (key.Key is KeyCode.Enter or KeyCode.NumpadEnter && selected is not null && MaySubmit(selected))
            Execute<ISubmitHandler, UiEvent>(selected, new UiEvent(), static (to, what) => to.OnSubmit(what));
    }

    private static bool MaySubmit(SceneObject selected) =>
        selected.IsAlive && (Navigating || !SelectedByPointer) && FocusScope.Reaches(selected) && !IsCovered(selected);

    /// <summary>By a page that fills the window, though it is no scope.</summary>
    private static bool IsCovered(SceneObject element) =>
        element.Transform is RectTransform rect && element.GetComponentInParent<Canvas>() is { } ground
        && Canvases.HitTest(Neighbours.AreaOf(rect).Center) is { Canvas: { } over } hit && Canvases.Above(over.Root, ground.Root)
        && Neighbours.AreaOf(hit.Rect) is var area && area.width >= Screen.Width - 1 && area.height >= Screen.Height - 1;

    /// <summary>The mouse's buttons share one place, but for those where each was pressed and let go.</summary>
    private static void MoveMouse(PointerInput input)
    {
        if (input.Id >= 0) return;
        for (var i = 0; i < pointers.Count; i++)
            if (pointers[i].Id < 0 && pointers[i].Id != input.Id) pointers[i].MoveTo(input.Position);
    }

    /// <summary>Once a frame, after the devices were read.</summary>
    internal static void Update()
    {
        var before = Selected;
        DeviceReader.Read();

        // Things may have come to lie under a resting pointer.
        if (seenVersion != Canvases.Version)
        {
            seenVersion = Canvases.Version;
            for (var i = 0; i < pointers.Count; i++) pointers[i].Look();
        }

        update.Used = false;

        // Who gets the focus back from a dialog doesn't hear the Enter that ended it.
        if (Selected is { } selected && ReferenceEquals(selected, before))
            Execute<IUpdateSelectedHandler, UiEvent>(selected, update, static (to, what) => to.OnUpdateSelected(what));
    }

    private static PointerTracker? Find(int id)
    {
        foreach (var pointer in pointers)
            if (pointer.Id == id) return pointer;
        return null;
    }

    private static PointerTracker Add(int id)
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
        selecting = false;
        SelectedByPointer = false;
        Navigating = false;
    }
}
