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

    /// <summary>In handle units. A press that moves less than this is still a click, because hands tremble.</summary>
    private const float Tremble = 4;

    /// <summary>The ids of the pointers that have moved so far since their press that it isn't a click any more.</summary>
    private readonly HashSet<int> moved = [];
    private bool pointerInside;

    /// <summary>Whether the last press was on a handle.</summary>
    private bool tookHandle;
    private float panDepth;

    public EditorTools Tools { get; set; } = null!;

    /// <summary>The mouse position in the view; null while the mouse is outside or dragging.</summary>
    public Vector2? Hover => pointerInside && moved.Count == 0 ? Mouse.Position : null;

    public void OnPointerEnter(PointerEvent pointer) => pointerInside = true;

    public void OnPointerExit(PointerEvent pointer) => pointerInside = false;

    public void OnInitializePotentialDrag(PointerEvent pointer) => pointer.UseDragThreshold = false;

    public void OnPointerDown(PointerEvent pointer)
    {
        // Otherwise Tab would go back to the text field that was used last, and keys meant for blocks would end up in its text.
        TextField.Last = null;
        moved.Remove(pointer.PointerId);
        if (pointer.IsPrimary) tookHandle = Tools.BeginDrag(pointer.Position);
        if (pointer.PointerId == Middle) panDepth = Tools.Camera.DepthAt(pointer.Position);
    }

    /// <summary>
    /// Moves a handle with the first button, turns the view with the second, and shifts it with the middle one. Trembling doesn't count.
    /// </summary>
    public void OnDrag(PointerEvent pointer)
    {
        var movement = pointer.Delta;
        if (!moved.Contains(pointer.PointerId))
        {
            movement = pointer.Position - pointer.PressPosition;
            if (movement.Length < Tremble * ScreenView.Unit) return;
            moved.Add(pointer.PointerId);
        }

        if (pointer.IsPrimary) Tools.DragTo(pointer.Position);
        else if (pointer.PointerId == Secondary) Tools.Camera.Orbit(movement);
        else Tools.Camera.Pan(movement, panDepth);
    }

    /// <summary>
    /// Ends the drag of a handle. If none was dragged, this was a click, which selects something or, with the second button, opens a menu.
    /// </summary>
    public void OnPointerUp(PointerEvent pointer)
    {
        var clicked = !moved.Remove(pointer.PointerId);
        if (pointer.IsPrimary)
        {
            Tools.EndDrag();

            // A drag that didn't begin on a handle does nothing else, so it counts as a click that slipped, at the point where it began.
            if (!tookHandle) Tools.Click(pointer.PressPosition);
            else if (clicked) Tools.ClickThroughHandle(pointer.PressPosition);
        }
        else if (clicked && pointer.PointerId == Secondary && !Tools.IsDragging)
        {
            Tools.ClickSecondary(pointer.Position);
        }
    }

    public void OnScroll(PointerEvent pointer) => Tools.Camera.Zoom(pointer.ScrollDelta.y, pointer.Position);

    protected override void OnDisable()
    {
        moved.Clear();
        pointerInside = false;
    }
}
