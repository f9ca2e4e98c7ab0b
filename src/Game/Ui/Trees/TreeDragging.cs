using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Lets the user move the rows of a tree by drag and drop, and shows where the dragged row will be inserted.</summary>
internal sealed class TreeDragging : Component, IBeginDragHandler, IDragHandler, IEndDragHandler
{
    /// <summary>The fraction of a row's height, at its top and bottom, where dropping means before or after the row.</summary>
    private const float EdgeZone = 0.25f;
    private const float RowsPerSecond = 12;

    private static readonly (int Index, DragPosition Position) noTarget = (0, DragPosition.None);

    /// <summary>Whether other nodes can be dropped into this one.</summary>
    public Func<ITreeViewNode, bool> TakesChildren = static _ => true;

    private readonly float indent = TreeViewItem.Indent;
    private TreeView tree = null!;
    private Shape line = null!;
    private Shape frame = null!;
    private ITreeViewNode? dragged;
    private Vector2 pointerPosition;

    public event Action<ITreeViewNode, ITreeViewNode, DragPosition>? Dropped;

    /// <summary>Adds the component to the parent of the rows, because rows are reused for other nodes. It's disabled by default.</summary>
    public static TreeDragging Attach(TreeView tree, RectTransform content)
    {
        var dragging = content.SceneObject.AddComponent<TreeDragging>();
        dragging.Enabled = false;
        dragging.tree = tree;
        var dot = Box(Style.Focus, Shape.Pill).At(Corner.Left, -4, 0, 12, 12);
        dragging.line = content.Add(Box(Style.Focus, Shape.Pill).Holds(dot)).Hidden();
        dragging.frame = content.Add(Box(Color.Clear, UiTheme.Current.FieldRadius).Stroked(Style.Focus, Style.Stroke)).Hidden();
        return dragging;
    }

    public void OnBeginDrag(PointerEvent pointer)
    {
        dragged = pointer.IsPrimary ? tree.Listed.ElementAtOrDefault((int)RowAt(pointer.PressPosition)) : null;

        // The last children are drawn on top of the rows.
        line.Transform.SiblingIndex = Transform.ChildCount - 1;
        frame.Transform.SiblingIndex = Transform.ChildCount - 1;
    }

    public void OnDrag(PointerEvent pointer) => pointerPosition = pointer.Position;

    public void OnEndDrag(PointerEvent pointer)
    {
        var node = dragged;
        var (index, position) = FindDropTarget();
        OnDisable();
        if (position != DragPosition.None) Dropped?.Invoke(node!, tree.Listed[index], position);
    }

    /// <summary>Shows where the dragged row will be inserted: with a line between two rows, or a frame around its new parent.</summary>
    protected override void Update()
    {
        if (dragged is null) return;
        ScrollAtEdges();
        var (index, position) = FindDropTarget();
        var top = index * tree.RowHeight;
        frame.AcrossTop(top, tree.RowHeight, TreeView.RowMargin);
        frame.SceneObject.Active = position == DragPosition.Middle;
        if (position == DragPosition.After) top += tree.RowHeight;
        line.AcrossTop(MathF.Max(0, top - Style.Stroke / 2), Style.Stroke, TreeView.RowMargin);

        // Indent the line once for each ancestor of the row, to show in which container the dragged row will be. Keep the line visible.
        for (var ancestor = tree.Listed.ElementAtOrDefault(index)?.Parent; ancestor is not null; ancestor = ancestor.Parent)
            if (line.Rect.Rect.Size.x > indent * 2) line.Rect.OffsetMin += new Vector2(indent, 0);
        line.SceneObject.Active = position is DragPosition.Before or DragPosition.After;
    }

    protected override void OnDisable()
    {
        dragged = null;
        line.SceneObject.Active = false;
        frame.SceneObject.Active = false;
    }

    /// <summary>Returns the index of the row at a position. The fraction is the position in the row, from 0 (top) to 1 (bottom).</summary>
    private float RowAt(Vector2 position) => (this.Rect().Rect.YMax - this.Rect().InverseTransformPoint(position).y) / tree.RowHeight;

    /// <summary>Returns the row under the pointer, and whether the dragged row will be inserted before, into or after it.</summary>
    private (int Index, DragPosition Position) FindDropTarget()
    {
        var fractionalIndex = RowAt(pointerPosition);
        var index = (int)MathF.Floor(fractionalIndex);
        if (dragged is null || !Neighbours.PixelAreaOf(tree.Rect()).Contains(pointerPosition)) return noTarget;
        if (index < 0 || index >= tree.Listed.Count) return noTarget;

        // A node can't be dropped on itself or its descendants.
        for (var ancestor = tree.Listed[index]; ancestor is not null; ancestor = ancestor.Parent)
            if (ancestor == dragged) return noTarget;

        // In a row that can't have children, the zones for "before" and "after" meet in the middle.
        var edge = TakesChildren(tree.Listed[index]) ? EdgeZone : 0.5f;
        var fromTop = fractionalIndex - index;
        if (fromTop < edge) return (index, DragPosition.Before);
        if (fromTop < 1 - edge) return (index, DragPosition.Middle);

        // Below the row of an expanded container comes its first child, so the dragged row is inserted before this child.
        var isExpanded = tree.Listed.ElementAtOrDefault(index + 1)?.Parent == tree.Listed[index];
        return isExpanded ? (index + 1, DragPosition.Before) : (index, DragPosition.After);
    }

    /// <summary>Scrolls while the pointer is near the upper or lower edge of the view, and faster the further out it is.</summary>
    private void ScrollAtEdges()
    {
        var view = tree.Rect().Rect;
        var y = tree.Rect().InverseTransformPoint(pointerPosition).y;

        // The scroll zones at both edges are one row high. At the edge of the view, the speed is RowsPerSecond.
        var distanceIntoLowerZone = MathF.Max(0, view.YMin + tree.RowHeight - y);
        var distanceIntoUpperZone = MathF.Max(0, y - view.YMax + tree.RowHeight);
        var speed = (distanceIntoLowerZone - distanceIntoUpperZone) * RowsPerSecond;
        var offset = tree.Scroller.Offset.y + speed * Clock.RealDelta;
        tree.Scroller.Offset = new Vector2(0, Math.Clamp(offset, 0, tree.Scroller.MaxOffset.y));
    }
}
