using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Shows which part of a view's content is visible, and scrolls it. The handle is a direct child; a graphic on this object itself receives
/// the clicks beside the handle.
/// </summary>
public sealed class ScrollBar : Component, IInitializePotentialDragHandler, IDragHandler, IPointerDownHandler
{
    private const float ShortestHandle = 32;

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
        var at = Rect.InverseTransformPoint(pointer.Position);
        Move((at[Axis] - handle.LocalPosition[Axis] - handle.Rect.Center[Axis]) / Free(handle));
    }

    public void OnDrag(PointerEvent pointer)
    {
        if (Handle is { } handle) Move(pointer.Delta[Axis] / Rect.LossyScale[Axis] / Free(handle));
    }

    protected override void AfterUpdate()
    {
        if (View is not { Content: { } content } view || Handle is not { } handle) return;
        var seen = view.Rect.Size[Axis];
        var whole = content.Size[Axis];
        var length = Rect.Size[Axis];
        var scrolls = whole > seen + 0.5f;
        handle.SceneObject.Active = scrolls;

        // A bar with nothing to scroll must not catch the clicks on what lies below it.
        GetComponent<Graphic>()?.RaycastTarget = scrolls;
        if (!scrolls) return;

        var size = Math.Clamp(length * seen / whole, MathF.Min(ShortestHandle, length), length);
        var start = (length - size) * (Vertical ? 1 - Value : Value);
        handle.PlaceFromTopLeft(Axis, start, size);
    }

    private float Free(RectTransform handle) => MathF.Max(1, Rect.Size[Axis] - handle.Size[Axis]);

    private void Move(float part)
    {
        if (View is not { } view) return;
        var position = view.NormalizedPosition;
        position[Axis] += part;
        view.NormalizedPosition = position;
    }
}
