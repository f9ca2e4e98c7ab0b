using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;

namespace Rollendra.Engine.Editing;

/// <summary>What the mouse does in the editor's view: left selects and drags handles, right orbits, middle pans, the wheel zooms.</summary>
internal sealed class ViewPointers : Component, IPointerEnterHandler, IPointerExitHandler, IPointerDownHandler, IPointerUpHandler,
    IInitializePotentialDragHandler, IDragHandler, IScrollHandler
{
    /// <summary>The ids that a <see cref="PointerEvent"/> has for the mouse's right and middle button.</summary>
    private const int Secondary = -2;
    private const int Middle = -3;

    /// <summary>In handle units (see <see cref="ScreenView.Unit"/>). A press that moves less than this still counts as a click.</summary>
    private const float DragThreshold = 4;

    /// <summary>Ids of the pointers that have moved beyond the drag threshold since they were pressed.</summary>
    private readonly HashSet<int> dragged = [];
    private bool pointerInside;
    private bool isPressOnHandle;
    private float panDepth;

    public EditorTools Tools { get; set; } = null!;

    /// <summary>The mouse position in the view; null while the mouse is outside or dragging.</summary>
    public Vector2? Hover => pointerInside && dragged.Count == 0 ? Mouse.Position : null;

    public void OnPointerEnter(PointerEvent pointer) => pointerInside = true;

    public void OnPointerExit(PointerEvent pointer) => pointerInside = false;

    public void OnInitializePotentialDrag(PointerEvent pointer) => pointer.UseDragThreshold = false;

    public void OnPointerDown(PointerEvent pointer)
    {
        // Otherwise Tab would go back to the text field that was used last, and keys meant for blocks would end up in its text.
        TextField.LastFocused = null;
        dragged.Remove(pointer.PointerId);
        if (pointer.IsPrimary) isPressOnHandle = Tools.BeginDrag(pointer.Position);
        if (pointer.PointerId == Middle) panDepth = Tools.Camera.DepthAt(pointer.Position);
    }

    /// <summary>
    /// Drags a handle with the left button, orbits with the right one, and pans with the middle one. Does nothing below the drag threshold.
    /// </summary>
    public void OnDrag(PointerEvent pointer)
    {
        var movement = pointer.Delta;
        if (!dragged.Contains(pointer.PointerId))
        {
            movement = pointer.Position - pointer.PressPosition;
            if (movement.Length < DragThreshold * ScreenView.Unit) return;
            dragged.Add(pointer.PointerId);
        }

        if (pointer.IsPrimary) Tools.DragTo(pointer.Position);
        else if (pointer.PointerId == Secondary) Tools.Camera.Orbit(movement);
        else Tools.Camera.Pan(movement, panDepth);
    }

    /// <summary>Ends the drag of a handle, or handles a click: the left button selects an object, the right one opens a menu.</summary>
    public void OnPointerUp(PointerEvent pointer)
    {
        var wasDragged = dragged.Remove(pointer.PointerId);
        if (pointer.IsPrimary)
        {
            Tools.EndDrag();

            // Only handles can be dragged with the left button. Treat any other drag as a click on the point where it began.
            if (!isPressOnHandle) Tools.Click(pointer.PressPosition);
            else if (!wasDragged) Tools.ClickThroughHandle(pointer.PressPosition);
        }
        else if (!wasDragged && pointer.PointerId == Secondary && !Tools.IsDragging)
        {
            Tools.ClickSecondary(pointer.Position);
        }
    }

    public void OnScroll(PointerEvent pointer) => Tools.Camera.Zoom(pointer.ScrollDelta.y, pointer.Position);

    protected override void OnDisable()
    {
        dragged.Clear();
        pointerInside = false;
    }
}
