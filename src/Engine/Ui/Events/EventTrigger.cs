/*
 * Routes each interface event to a list of callbacks chosen by the kind of the event. The handler
 * methods at the end only add their UiEventKind and pass the event on to Call, which runs the
 * callbacks of the matching entries. HasListeners answers beforehand, for a handler interface,
 * whether such an entry exists, using the static table that maps interfaces to kinds. Both read
 * Entries afresh each time, so changes to the list take effect without any registration.
 */
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Calls listeners for interface events of its object. It only handles the kinds of events that have listeners. All others go to the
/// object's parents.
/// </summary>
public sealed class EventTrigger : Component,
    IPointerEnterHandler, IPointerExitHandler, IPointerDownHandler, IPointerUpHandler, IPointerClickHandler,
    IInitializePotentialDragHandler, IBeginDragHandler, IDragHandler, IEndDragHandler, IDropHandler, IScrollHandler,
    ISelectHandler, IDeselectHandler, IUpdateSelectedHandler, IMoveHandler, ISubmitHandler, ICancelHandler
{
    /// <summary>Listeners for one kind of event.</summary>
    public sealed class Entry(UiEventKind kind)
    {
        /// <summary>
        /// Several entries may share a kind; Call then runs them all, in list order.
        /// </summary>
        public UiEventKind Kind { get; } = kind;

        public List<Action<UiEvent>> Callbacks { get; } = [];
    }

    /// <summary>
    /// Must agree with the interfaces that the class implements: without a row here, HasListeners
    /// returns false for an interface even if Entries has an entry for its kind.
    /// </summary>
    private static readonly Dictionary<Type, UiEventKind> kinds = new()
    {
        [typeof(IPointerEnterHandler)] = UiEventKind.PointerEnter,
        [typeof(IPointerExitHandler)] = UiEventKind.PointerExit,
        [typeof(IPointerDownHandler)] = UiEventKind.PointerDown,
        [typeof(IPointerUpHandler)] = UiEventKind.PointerUp,
        [typeof(IPointerClickHandler)] = UiEventKind.PointerClick,
        [typeof(IInitializePotentialDragHandler)] = UiEventKind.InitializePotentialDrag,
        [typeof(IBeginDragHandler)] = UiEventKind.BeginDrag,
        [typeof(IDragHandler)] = UiEventKind.Drag,
        [typeof(IEndDragHandler)] = UiEventKind.EndDrag,
        [typeof(IDropHandler)] = UiEventKind.Drop,
        [typeof(IScrollHandler)] = UiEventKind.Scroll,
        [typeof(ISelectHandler)] = UiEventKind.Select,
        [typeof(IDeselectHandler)] = UiEventKind.Deselect,
        [typeof(IUpdateSelectedHandler)] = UiEventKind.UpdateSelected,
        [typeof(IMoveHandler)] = UiEventKind.Move,
        [typeof(ISubmitHandler)] = UiEventKind.Submit,
        [typeof(ICancelHandler)] = UiEventKind.Cancel,
    };

    /// <summary>In the order in which they are called.</summary>
    [NotStored] public readonly List<Entry> Entries = [];

    /// <summary>
    /// The entry itself counts, not its callbacks: one with an empty Callbacks list still gives
    /// true.
    /// </summary>
    internal bool HasListeners(Type handler)
    {
        // The lookup needs the exact interface type, such as typeof(IDropHandler); a class that
        // implements it isn't found.
        if (!kinds.TryGetValue(handler, out var kind)) return false;
        foreach (var entry in Entries)
            if (entry.Kind == kind) return true;
        return false;
    }

    private void Call(UiEventKind kind, UiEvent data)
    {
        // Callbacks may change Entries, which would make a foreach over the list itself throw. An
        // entry added meanwhile is first called at the next event.
        foreach (var entry in Entries.ToArray())
        {
            if (entry.Kind != kind) continue;
            // Copied only when its entry's turn comes, so a callback that an earlier entry adds
            // here still runs for this event. Used isn't checked between callbacks.
            foreach (var callback in entry.Callbacks.ToArray()) callback(data);
        }
    }

    public void OnPointerEnter(PointerEvent pointer) => Call(UiEventKind.PointerEnter, pointer);
    public void OnPointerExit(PointerEvent pointer) => Call(UiEventKind.PointerExit, pointer);
    public void OnPointerDown(PointerEvent pointer) => Call(UiEventKind.PointerDown, pointer);
    public void OnPointerUp(PointerEvent pointer) => Call(UiEventKind.PointerUp, pointer);
    public void OnPointerClick(PointerEvent pointer) => Call(UiEventKind.PointerClick, pointer);
    public void OnInitializePotentialDrag(PointerEvent pointer) => Call(UiEventKind.InitializePotentialDrag, pointer);
    public void OnBeginDrag(PointerEvent pointer) => Call(UiEventKind.BeginDrag, pointer);
    public void OnDrag(PointerEvent pointer) => Call(UiEventKind.Drag, pointer);
    public void OnEndDrag(PointerEvent pointer) => Call(UiEventKind.EndDrag, pointer);
    public void OnDrop(PointerEvent pointer) => Call(UiEventKind.Drop, pointer);
    public void OnScroll(PointerEvent pointer) => Call(UiEventKind.Scroll, pointer);
    public void OnSelect(UiEvent data) => Call(UiEventKind.Select, data);
    public void OnDeselect(UiEvent data) => Call(UiEventKind.Deselect, data);
    public void OnUpdateSelected(UiEvent data) => Call(UiEventKind.UpdateSelected, data);
    /// <summary>
    /// Callbacks get the MoveEvent itself, so they can cast to it to read Direction, or set Used to
    /// keep the focus from moving on.
    /// </summary>
    public void OnMove(MoveEvent data) => Call(UiEventKind.Move, data);
    public void OnSubmit(UiEvent data) => Call(UiEventKind.Submit, data);
    public void OnCancel(UiEvent data) => Call(UiEventKind.Cancel, data);
}
