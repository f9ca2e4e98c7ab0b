using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Shows which part of a view's content is visible, and scrolls it. The handle is a direct child; a graphic on this object itself receives
/// the clicks beside the handle.
/// </summary>
public sealed class ScrollBar : Component, IInitializePotentialDragHandler, IDragHandler, IPointerDownHandler
{
    private const float MinHandleLength = 32;

    /// <summary>In canvas units. Content that is larger than its view by less than this still fits.</summary>
    private const float RoundingError = 0.5f;

    public ScrollView? View;
    public RectTransform? Handle;
    public bool Vertical = true;

    private RectTransform Rect => (RectTransform)Transform;

    private int Axis => Vertical ? 1 : 0;

    /// <summary>0 at the left or lower end, 1 at the other one.</summary>
    public float Value => View?.NormalizedPosition[Axis] ?? 0;

    public void OnInitializePotentialDrag(PointerEvent pointer) => pointer.UseDragThreshold = false;

    public void OnPointerDown(PointerEvent pointer)
    {
        if (!pointer.IsPrimary || Handle is not { } handle || PaintList.Contains(handle, pointer.Position)) return;

        // Brings the handle's centre to the pointer.
        var clicked = Rect.InverseTransformPoint(pointer.Position);
        ScrollBy((clicked[Axis] - handle.LocalPosition[Axis] - handle.Rect.Center[Axis]) / RoomToMove(handle));
    }

    public void OnDrag(PointerEvent pointer)
    {
        if (Handle is { } handle) ScrollBy(pointer.Delta[Axis] / Rect.LossyScale[Axis] / RoomToMove(handle));
    }

    /// <summary>Updates the handle: its length shows how much of the content is visible, its position which part.</summary>
    protected override void AfterUpdate()
    {
        if (View is not { Content: { } content } view || Handle is not { } handle) return;
        var viewLength = view.Rect.Size[Axis];
        var contentLength = content.Size[Axis];
        var barLength = Rect.Size[Axis];
        var canScroll = contentLength > viewLength + RoundingError;
        handle.SceneObject.Active = canScroll;

        // If there is nothing to scroll, clicks must reach what is behind the bar.
        GetComponent<Graphic>()?.RaycastTarget = canScroll;
        if (!canScroll) return;

        var handleLength = Math.Clamp(barLength * viewLength / contentLength, MathF.Min(MinHandleLength, barLength), barLength);
        var start = (barLength - handleLength) * (Vertical ? 1 - Value : Value);
        handle.PlaceFromTopLeft(Axis, start, handleLength);
    }

    /// <summary>How far the handle can move. At least 1, because callers divide by it.</summary>
    private float RoomToMove(RectTransform handle) => MathF.Max(1, Rect.Size[Axis] - handle.Size[Axis]);

    /// <param name="fraction">How far to scroll, as a fraction of the way from one end to the other.</param>
    private void ScrollBy(float fraction)
    {
        if (View is not { } view) return;
        var position = view.NormalizedPosition;
        position[Axis] += fraction;
        view.NormalizedPosition = position;
    }
}
