using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Lets the user drag a row of a tree to another one, and shows where it would land.</summary>
internal sealed class TreeDragging : Component, IBeginDragHandler, IDragHandler, IEndDragHandler
{
    private const float EdgeZone = 0.25f;
    private const float RowsPerSecond = 12;

    public Func<ITreeViewNode, bool> TakesChildren = static _ => true;

    private readonly float indent = TreeViewItem.Indent;
    private TreeView tree = null!;
    private Shape line = null!;
    private Shape frame = null!;
    private ITreeViewNode? dragged;
    private Vector2 pointerAt;

    public event Action<ITreeViewNode, ITreeViewNode, DragPosition>? Dropped;

    /// <summary>Sits on the parent of the rows, because rows change their nodes while the tree scrolls. It starts disabled.</summary>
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
        line.Transform.SiblingIndex = Transform.ChildCount - 1;
        frame.Transform.SiblingIndex = Transform.ChildCount - 1;
    }

    public void OnDrag(PointerEvent pointer) => pointerAt = pointer.Position;

    public void OnEndDrag(PointerEvent pointer)
    {
        var (node, (index, position)) = (dragged, Landing());
        OnDisable();
        if (position != DragPosition.None) Dropped?.Invoke(node!, tree.Listed[index], position);
    }

    protected override void Update()
    {
        if (dragged is null) return;
        ScrollAtEdges();
        var (index, position) = Landing();
        var top = index * tree.RowHeight;
        frame.Across(top, tree.RowHeight, TreeView.RowMargin).SceneObject.Active = position == DragPosition.Middle;
        if (position == DragPosition.After) top += tree.RowHeight;
        line.Across(MathF.Max(0, top - Style.Stroke / 2), Style.Stroke, TreeView.RowMargin);

        // Below a container's last row, only the indentation shows if the dragged row will be inside. Part of the line stays visible.
        for (var above = tree.Listed.ElementAtOrDefault(index)?.Parent; above is not null; above = above.Parent)
            if (line.Rect.Rect.Size.x > indent * 2) line.Rect.OffsetMin += new Vector2(indent, 0);
        line.SceneObject.Active = position is DragPosition.Before or DragPosition.After;
    }

    protected override void OnDisable()
    {
        dragged = null;
        line.SceneObject.Active = false;
        frame.SceneObject.Active = false;
    }

    private float RowAt(Vector2 place) => (this.Rect().Rect.YMax - this.Rect().InverseTransformPoint(place).y) / tree.RowHeight;

    private (int Index, DragPosition Position) Landing()
    {
        var row = RowAt(pointerAt);
        var index = (int)MathF.Floor(row);
        if (dragged is null || !Neighbours.AreaOf(tree.Rect()).Contains(pointerAt)) return default;
        if (index < 0 || index >= tree.Listed.Count) return default;
        for (var above = tree.Listed[index]; above is not null; above = above.Parent)
            if (above == dragged) return default;

        var edge = TakesChildren(tree.Listed[index]) ? EdgeZone : 0.5f;
        if (row - index < edge) return (index, DragPosition.Before);
        if (row - index < 1 - edge) return (index, DragPosition.Middle);

        // The place below an open container's row is the one before its first child, not the one after the container.
        var opens = tree.Listed.ElementAtOrDefault(index + 1)?.Parent == tree.Listed[index];
        return opens ? (index + 1, DragPosition.Before) : (index, DragPosition.After);
    }

    /// <summary>Scrolls while the pointer is near the upper or lower edge: the further out it is, the faster.</summary>
    private void ScrollAtEdges()
    {
        var view = tree.Rect().Rect;
        var y = tree.Rect().InverseTransformPoint(pointerAt).y;
        var beyond = MathF.Max(0, view.YMin + tree.RowHeight - y) - MathF.Max(0, y - view.YMax + tree.RowHeight);
        var offset = tree.Scroller.Offset.y + beyond * RowsPerSecond * Clock.RealDelta;
        tree.Scroller.Offset = new Vector2(0, Math.Clamp(offset, 0, tree.Scroller.Hidden.y));
    }
}
