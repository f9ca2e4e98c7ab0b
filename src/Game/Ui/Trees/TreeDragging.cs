using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Lets the user drag a row of a tree to another one, and shows where it would land.</summary>
internal sealed class TreeDragging : Component, IBeginDragHandler, IDragHandler, IEndDragHandler
{
    /// <summary>Dropping on this fraction of a row, at its top or bottom, means before or after it.</summary>
    private const float EdgeZone = 0.25f;
    private const float RowsPerSecond = 12;

    private static readonly (int Index, DragPosition Position) noLanding = (0, DragPosition.None);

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

        // The last children are drawn above the rows.
        line.Transform.SiblingIndex = Transform.ChildCount - 1;
        frame.Transform.SiblingIndex = Transform.ChildCount - 1;
    }

    public void OnDrag(PointerEvent pointer) => pointerAt = pointer.Position;

    public void OnEndDrag(PointerEvent pointer)
    {
        var node = dragged;
        var (index, position) = FindLanding();
        OnDisable();
        if (position != DragPosition.None) Dropped?.Invoke(node!, tree.Listed[index], position);
    }

    /// <summary>Shows where the dragged row would land: a line between two rows, or a frame around the row that would contain it.</summary>
    protected override void Update()
    {
        if (dragged is null) return;
        ScrollAtEdges();
        var (index, position) = FindLanding();
        var top = index * tree.RowHeight;
        frame.AcrossTop(top, tree.RowHeight, TreeView.RowMargin).SceneObject.Active = position == DragPosition.Middle;
        if (position == DragPosition.After) top += tree.RowHeight;
        line.AcrossTop(MathF.Max(0, top - Style.Stroke / 2), Style.Stroke, TreeView.RowMargin);

        // Below a container's last row, only the indentation shows if the dragged row will be inside. Part of the line stays visible.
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

    /// <summary>Returns the index of the row at a point. The digits after the point say how far down in that row it is.</summary>
    private float RowAt(Vector2 position) => (this.Rect().Rect.YMax - this.Rect().InverseTransformPoint(position).y) / tree.RowHeight;

    /// <summary>Finds the row that the dragged one would be dropped on, and where on it.</summary>
    private (int Index, DragPosition Position) FindLanding()
    {
        var row = RowAt(pointerAt);
        var index = (int)MathF.Floor(row);
        if (dragged is null || !Neighbours.PixelAreaOf(tree.Rect()).Contains(pointerAt)) return noLanding;
        if (index < 0 || index >= tree.Listed.Count) return noLanding;

        // A node can't be dropped on itself or into its own children.
        for (var ancestor = tree.Listed[index]; ancestor is not null; ancestor = ancestor.Parent)
            if (ancestor == dragged) return noLanding;

        var edge = TakesChildren(tree.Listed[index]) ? EdgeZone : 0.5f;
        var fromTop = row - index;
        if (fromTop < edge) return (index, DragPosition.Before);
        if (fromTop < 1 - edge) return (index, DragPosition.Middle);

        // The place below an open container's row is the one before its first child, not the one after the container.
        var isOpenContainer = tree.Listed.ElementAtOrDefault(index + 1)?.Parent == tree.Listed[index];
        return isOpenContainer ? (index + 1, DragPosition.Before) : (index, DragPosition.After);
    }

    /// <summary>Scrolls while the pointer is near the upper or lower edge: the further out it is, the faster.</summary>
    private void ScrollAtEdges()
    {
        var view = tree.Rect().Rect;
        var y = tree.Rect().InverseTransformPoint(pointerAt).y;

        // The zones at both edges are one row high. The distance is negative in the upper one, because there the tree scrolls up.
        var distanceIntoZone = MathF.Max(0, view.YMin + tree.RowHeight - y) - MathF.Max(0, y - view.YMax + tree.RowHeight);
        var offset = tree.Scroller.Offset.y + distanceIntoZone * RowsPerSecond * Clock.RealDelta;
        tree.Scroller.Offset = new Vector2(0, Math.Clamp(offset, 0, tree.Scroller.Hidden.y));
    }
}
