using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Position and size of an interface element. The rectangle is anchored to a part of its parent's rectangle, the anchor area, and follows
/// it. y points up. The local position is that of the pivot, relative to the parent's pivot.
/// </summary>
public sealed class RectTransform : Transform
{
    [Stored] private Vector2 anchorMin = new(0.5f, 0.5f);
    [Stored] private Vector2 anchorMax = new(0.5f, 0.5f);
    [Stored] private Vector2 pivot = new(0.5f, 0.5f);
    [Stored] private Vector2 anchoredPosition;
    [Stored] private Vector2 sizeDelta = new(100, 100);
    private Rect rect = new(-50, -50, 100, 100);
    private bool isRecalculating;

    /// <summary>Lower left corner of the anchor area, as a fraction of the parent's size.</summary>
    public Vector2 AnchorMin
    {
        get => anchorMin;
        set => Change(ref anchorMin, value);
    }

    public Vector2 AnchorMax
    {
        get => anchorMax;
        set => Change(ref anchorMax, value);
    }

    /// <summary>The point of the rectangle that its position refers to, and the centre of its rotation and scaling. From 0 to 1.</summary>
    public Vector2 Pivot
    {
        get => pivot;
        set => Change(ref pivot, value);
    }

    /// <summary>
    /// Position of the pivot, relative to the same point of the anchor area. If the pivot is the rectangle's centre, for example, the
    /// position is relative to the anchor area's centre.
    /// </summary>
    public Vector2 AnchoredPosition
    {
        get => anchoredPosition;
        set => Change(ref anchoredPosition, value);
    }

    /// <summary>Size of the rectangle minus the size of the anchor area.</summary>
    public Vector2 SizeDelta
    {
        get => sizeDelta;
        set => Change(ref sizeDelta, value);
    }

    /// <summary>
    /// The rectangle's lower left corner, relative to that of the anchor area. The upper right corner stays in place when this is set.
    /// </summary>
    public Vector2 OffsetMin
    {
        get => anchoredPosition - sizeDelta * pivot;
        set => SetOffsets(value, OffsetMax);
    }

    /// <summary>
    /// The rectangle's upper right corner, relative to that of the anchor area. The lower left corner stays in place when this is set.
    /// </summary>
    public Vector2 OffsetMax
    {
        get => anchoredPosition + sizeDelta * (Vector2.One - pivot);
        set => SetOffsets(OffsetMin, value);
    }

    /// <summary>The rectangle in its own space, where the pivot is at (0, 0).</summary>
    public Rect Rect => rect;

    public Vector2 Size => rect.Size;

    /// <summary>Bottom left, top left, top right, bottom right.</summary>
    public Vector3[] WorldCorners
    {
        get
        {
            var corners = new Vector3[4];
            GetWorldCorners(corners);
            return corners;
        }
    }

    /// <summary>Writes the <see cref="WorldCorners"/> into a span. Unlike the property, this allocates no array.</summary>
    public void GetWorldCorners(Span<Vector3> corners)
    {
        corners[0] = TransformPoint(new Vector3(rect.XMin, rect.YMin));
        corners[1] = TransformPoint(new Vector3(rect.XMin, rect.YMax));
        corners[2] = TransformPoint(new Vector3(rect.XMax, rect.YMax));
        corners[3] = TransformPoint(new Vector3(rect.XMax, rect.YMin));
    }

    /// <summary>Fills the parent, except for a margin on each side.</summary>
    public void Stretch(float left = 0, float bottom = 0, float right = 0, float top = 0)
    {
        anchorMin = Vector2.Zero;
        anchorMax = Vector2.One;
        SetOffsets(new Vector2(left, bottom), new Vector2(-right, -top));
        Recalculate();
    }

    /// <summary>Anchors a point of the rectangle, such as a corner, to the same point of its parent.</summary>
    /// <param name="point">From (0, 0), the lower left corner, to (1, 1), the upper right one.</param>
    /// <param name="position">Where the rectangle's point lies, relative to the parent's.</param>
    public void Pin(Vector2 point, Vector2 position, Vector2 newSize)
    {
        anchorMin = point;
        anchorMax = point;
        pivot = point;
        anchoredPosition = position;
        sizeDelta = newSize;
        Recalculate();
    }

    /// <summary>For layouts: sets the place and size along one axis, measured from the parent's left or top edge.</summary>
    internal void PlaceFromTopLeft(int axis, float start, float length)
    {
        const float leftEdge = 0;
        const float topEdge = 1;
        var anchor = axis == 0 ? leftEdge : topEdge;
        var position = axis == 0 ? start + length * pivot.x : -start - length * (1 - pivot.y);
        if ((anchorMin[axis], anchorMax[axis], sizeDelta[axis], anchoredPosition[axis]) == (anchor, anchor, length, position)) return;
        anchorMin[axis] = anchor;
        anchorMax[axis] = anchor;
        sizeDelta[axis] = length;
        anchoredPosition[axis] = position;
        Recalculate();
    }

    /// <summary>Sets the rectangle's length along one axis, however it is anchored. The pivot stays in place.</summary>
    internal void SetLength(int axis, float length)
    {
        var anchoredLength = Parent is RectTransform parent ? (anchorMax[axis] - anchorMin[axis]) * parent.rect.Size[axis] : 0;
        var delta = length - anchoredLength;
        if (sizeDelta[axis] == delta) return;
        sizeDelta[axis] = delta;
        Recalculate();
    }

    /// <summary>The canvas component on the same object, or null.</summary>
    internal Canvas? Canvas { get; set; }

    /// <summary>Updates position and size from the parent's rectangle, and then those of the children.</summary>
    internal void Recalculate()
    {
        var parentRect = (Parent as RectTransform)?.rect ?? default;
        var anchoredSize = (anchorMax - anchorMin) * parentRect.Size;
        var newSize = anchoredSize + sizeDelta;
        var position = parentRect.Min + anchorMin * parentRect.Size + anchoredSize * pivot + anchoredPosition;

        // Without this flag, setting the local position would change the anchored position in turn.
        isRecalculating = true;
        LocalPosition = new Vector3(position.x, position.y, LocalPosition.z);
        isRecalculating = false;

        var newRect = new Rect(-newSize * pivot, newSize);
        if (newRect == rect) return;
        var resized = !newSize.Equals(rect.Size);
        rect = newRect;
        RecalculateChildren();
        Canvases.MarkChanged(this);
        if (resized) NotifyResized();
    }

    private void Change(ref Vector2 field, Vector2 value)
    {
        if (field.Equals(value)) return;
        if (!float.IsFinite(value.x) || !float.IsFinite(value.y))
        {
            App.EngineLog.Error("A rectangle was given a place or size that is not finite.", this);
            return;
        }

        field = value;
        Recalculate();
    }

    private void SetOffsets(Vector2 min, Vector2 max)
    {
        var newSize = max - min;
        var position = min + newSize * pivot;
        if (newSize.Equals(sizeDelta) && position.Equals(anchoredPosition)) return;
        sizeDelta = newSize;
        anchoredPosition = position;
        Recalculate();
    }

    private void RecalculateChildren()
    {
        for (var i = 0; i < ChildCount; i++)
            if (GetChild(i) is RectTransform child) child.Recalculate();
    }

    private void NotifyResized()
    {
        Layout.MarkResized(this);
        var components = SceneObject.Components;
        for (var i = 0; i < components.Count; i++)
        {
            var component = components[i];
            if (component.Running && CallbackTable.Of(component).HasFlag(Callbacks.RectChanged)) component.CallRectChanged();
        }
    }

    /// <summary>Updates the anchored position after other code has set the local one.</summary>
    private protected override void LocalPositionChanged()
    {
        if (isRecalculating) return;
        var parentRect = (Parent as RectTransform)?.rect ?? default;
        var reference = parentRect.Min + (anchorMin + (anchorMax - anchorMin) * pivot) * parentRect.Size;
        anchoredPosition = new Vector2(LocalPosition.x, LocalPosition.y) - reference;
    }

    private protected override void ParentChanged()
    {
        Recalculate();
        Layout.Mark(this);
    }

    private protected override void WorldPoseChanged() => Canvases.MarkChanged(this);

    private protected override void ChildOrderChanged()
    {
        Canvases.MarkReordered(this);
        Layout.Mark(this);
    }

    internal override void ActiveChanged() => Layout.MarkParent(this);
}
