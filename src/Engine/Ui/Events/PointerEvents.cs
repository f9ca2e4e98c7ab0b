using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

public enum UiEventKind
{
    PointerEnter, PointerExit, PointerDown, PointerUp, PointerClick, Drag, Drop, Scroll, UpdateSelected, Select, Deselect, Move,
    InitializePotentialDrag, BeginDrag, EndDrag, Submit, Cancel,
}

/// <summary>The data of an interface event. Most events go to the object itself or to its nearest parent that handles them.</summary>
public class UiEvent
{
    public bool Used { get; set; }
}

public sealed class PointerEvent : UiEvent
{
    /// <summary>-1 is the mouse's primary button, -2 the secondary, -3 the middle one; touches count from 0.</summary>
    public int PointerId { get; set; } = -1;

    /// <summary>The mouse's primary button or a finger.</summary>
    public bool IsPrimary => PointerId >= -1;

    /// <summary>In pixels of the window from its lower left corner.</summary>
    public Vector2 Position { get; set; }
    public Vector2 PressPosition { get; set; }
    public Vector2 Delta { get; set; }
    public Vector2 ScrollDelta { get; set; }
    public int ClickCount { get; set; }

    /// <summary>Whether this is the second half of a double click whose first half hit another object at this place.</summary>
    public bool IsSlip { get; set; }

    /// <summary>Whether this click follows another one so quickly, and so near to it, that the user may have meant only one.</summary>
    public bool IsQuickRepeat { get; set; }
    public bool Dragging { get; set; }

    /// <summary>If an <see cref="IInitializePotentialDragHandler"/> sets this to false, even the smallest movement begins a drag.</summary>
    public bool UseDragThreshold { get; set; } = true;

    /// <summary>The object under the pointer, the one that was pressed, and the one that is dragged.</summary>
    public SceneObject? Target { get; set; }
    public SceneObject? Pressed { get; set; }
    public SceneObject? Dragged { get; set; }
}

public enum MoveDirection { None, Left, Up, Right, Down }

/// <summary>
/// An arrow key was pressed, or a gamepad's stick or D-pad was pushed. Unless the selected control marks the event as used, its neighbour
/// gets the focus.
/// </summary>
public sealed class MoveEvent : UiEvent
{
    public MoveDirection Direction { get; init; }
}

public interface IPointerEnterHandler { void OnPointerEnter(PointerEvent pointer); }
public interface IPointerExitHandler { void OnPointerExit(PointerEvent pointer); }
public interface IPointerDownHandler { void OnPointerDown(PointerEvent pointer); }
public interface IPointerUpHandler { void OnPointerUp(PointerEvent pointer); }
public interface IPointerClickHandler { void OnPointerClick(PointerEvent pointer); }
public interface IInitializePotentialDragHandler { void OnInitializePotentialDrag(PointerEvent pointer); }
public interface IBeginDragHandler { void OnBeginDrag(PointerEvent pointer); }
public interface IDragHandler { void OnDrag(PointerEvent pointer); }
public interface IEndDragHandler { void OnEndDrag(PointerEvent pointer); }
public interface IDropHandler { void OnDrop(PointerEvent pointer); }
public interface IScrollHandler { void OnScroll(PointerEvent pointer); }
public interface ISelectHandler { void OnSelect(UiEvent data); }
public interface IDeselectHandler { void OnDeselect(UiEvent data); }
public interface IUpdateSelectedHandler { void OnUpdateSelected(UiEvent data); }
public interface IMoveHandler { void OnMove(MoveEvent data); }
public interface ISubmitHandler { void OnSubmit(UiEvent data); }
public interface ICancelHandler { void OnCancel(UiEvent data); }
