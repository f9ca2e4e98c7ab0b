using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

public enum SelectableState
{
    Normal,

    /// <summary>Under the pointer, or chosen with keys or a gamepad.</summary>
    Highlighted,
    Pressed,
    Disabled,
}

/// <summary>A control: it can be selected, and has a state that decides how it looks.</summary>
public class Selectable : Component,
    IPointerEnterHandler, IPointerExitHandler, IPointerDownHandler, IPointerUpHandler, ISelectHandler, IDeselectHandler
{
    private static readonly List<Selectable> all = [];

    private bool hovered;
    private bool pressed;
    private bool focused;

    /// <summary>Raised when the control has to look different.</summary>
    public event Action? StateChanged;

    /// <summary>All enabled controls, in the order in which they were enabled.</summary>
    public static IReadOnlyList<Selectable> All => all;

    [field: Stored]
    public bool Interactable
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            RefreshState();
        }
    } = true;

    /// <summary>Whether keys and gamepads can select the control. False for the parts of a control that is selected as a whole.</summary>
    [field: Stored]
    public bool Navigable { get; set; } = true;

    public SelectableState State { get; private set; }

    /// <summary>Whether the control is selected while keys or a gamepad are in use, so that it has to be highlighted.</summary>
    public bool HasFocus => EventSystem.Navigating && ReferenceEquals(EventSystem.Selected, SceneObject);

    /// <summary>Whether the control and all groups around it are interactable.</summary>
    public bool IsInteractable
    {
        get
        {
            if (!Interactable) return false;
            for (var current = Transform; current is not null; current = current.Parent)
                if (current.SceneObject.GetComponent<CanvasGroup>() is { Running: true, Interactable: false }) return false;
            return true;
        }
    }

    /// <summary>Whether keys and gamepads can select the control now.</summary>
    public bool CanTakeFocus => Running && Navigable && IsInteractable && FocusScope.Reaches(SceneObject);

    public void Select() => EventSystem.Select(SceneObject);

    protected override void OnEnable()
    {
        all.Add(this);
        RefreshState();
    }

    protected override void OnDisable()
    {
        all.Remove(this);
        hovered = false;
        pressed = false;
        if (ReferenceEquals(EventSystem.Selected, SceneObject)) EventSystem.Select(null);
    }

    public virtual void OnPointerEnter(PointerEvent pointer) => Set(ref hovered, true);

    public virtual void OnPointerExit(PointerEvent pointer) => Set(ref hovered, false);

    public virtual void OnPointerDown(PointerEvent pointer)
    {
        if (!pointer.IsPrimary) return;
        if (IsInteractable) EventSystem.Select(SceneObject, byPointer: true);
        Set(ref pressed, true);
    }

    public virtual void OnPointerUp(PointerEvent pointer)
    {
        if (pointer.IsPrimary) Set(ref pressed, false);
    }

    public virtual void OnSelect(UiEvent data) => RefreshState();

    public virtual void OnDeselect(UiEvent data) => RefreshState();

    private void Set(ref bool field, bool value)
    {
        field = value;
        RefreshState();
    }

    /// <summary>Updates the state and the focus, and raises <see cref="StateChanged"/> if one of them has changed.</summary>
    internal void RefreshState()
    {
        var before = (State, focused);
        focused = HasFocus;
        State = !IsInteractable ? SelectableState.Disabled
            : pressed ? SelectableState.Pressed
            : hovered || focused ? SelectableState.Highlighted
            : SelectableState.Normal;
        if (before != (State, focused)) StateChanged?.Invoke();
    }

    /// <summary>Refreshes all controls on an object and its children.</summary>
    internal static void RefreshStates(Transform root)
    {
        foreach (var control in root.SceneObject.GetComponentsInChildren<Selectable>()) control.RefreshState();
    }
}
