using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>
/// Shows a tree of nodes, one of which can be selected. Only visible nodes have a row, so the number of nodes hardly affects the speed. The
/// tree needs a fixed height. Setting values in code raises no event.
/// </summary>
public sealed class TreeView : Selectable, IView, IMoveHandler, IUpdateSelectedHandler
{
    /// <summary>The space on both sides of the rows. The scroll bar is on the right one.</summary>
    internal const float RowMargin = 12;
    private const float RowGap = 4;

    /// <summary>Creates a row. Must be set before <see cref="Values"/>.</summary>
    public Func<TreeViewItem> CreateRow = TreeViewItem.WithFormatter<TreeNodeFormatter>;

    private readonly UiTheme theme = UiTheme.Current;
    private readonly UiBinding<ITreeViewNode?> selected;
    private readonly List<ITreeViewNode> listed = [];
    private readonly List<TreeViewItem> rows = [];
    private List<ITreeViewNode> topNodes = [];
    private ITreeViewNode? chosen;
    private RectTransform content = null!;
    private bool mustReveal;
    private object? typed;

    public TreeView()
    {
        Values = new UiBinding<IEnumerable<ITreeViewNode>>(() => topNodes, SetTopNodes) { Owner = this };
        selected = new UiBinding<ITreeViewNode?>(() => chosen, SetChosen) { Owner = this };
    }

    public event Action<ITreeViewNode>? OnNodeDoubleClicked;

    /// <summary>Raised when a key is pressed while the tree has the focus and a node is selected.</summary>
    public event Action<KeyCode, ITreeViewNode>? OnKeyDown;

    /// <summary>The nodes of the top level.</summary>
    public IUiBinding<IEnumerable<ITreeViewNode>> Values { get; }

    /// <summary>Setting it expands all ancestors of the node and scrolls to it.</summary>
    public IUiBinding<ITreeViewNode?> Selected => selected;

    /// <summary>All nodes that aren't inside collapsed ones, from top to bottom.</summary>
    public IReadOnlyList<ITreeViewNode> Listed => listed;

    public float RowHeight => theme.IsEditor ? 46 : 64;

    public ScrollView Scroller { get; private set; } = null!;

    internal TreeDragging Dragging { get; private set; } = null!;

    public TreeView<T> As<T>() => TypedView.Of(this, ref typed, () => new TreeView<T>(this));

    /// <summary>Updates the rows after a change of the nodes. Keeps the selection.</summary>
    public void Refresh()
    {
        listed.Clear();
        AddListed(topNodes);
        content.Sized(height: listed.Count * RowHeight);
        ShowRows(redraw: true);
    }

    public void RefreshSelected() => rows.Find(row => row.IsChosen)?.Value = chosen;

    public void OnMove(MoveEvent data) => data.Used = IsInteractable && TryMoveSelection(data.Direction);

    /// <summary>Handles the keys that were pressed in this frame while the tree had the focus.</summary>
    public void OnUpdateSelected(UiEvent data)
    {
        for (var i = 0; i < Keyboard.Events.Count; i++)
        {
            if (Keyboard.Events[i] is not { Down: true, Key: not KeyCode.None } key) continue;

            // In the editors, the arrow keys don't move the focus, so nobody else calls OnMove. It ignores all other keys.
            if (!UiNavManager.HandlesArrows) OnMove(new MoveEvent { Direction = UiNavManager.DirectionOf(key.Key) });
            if (key.Key is KeyCode.Home or KeyCode.End) TrySelect(key.Key == KeyCode.Home ? 0 : listed.Count - 1);
            if (!key.Repeated && chosen is not null) OnKeyDown?.Invoke(key.Key, chosen);
        }
    }

    void IView.Build()
    {
        // The box is invisible, but lets a drag also begin in the gap between two rows.
        content = Box(Color.Clear).Named("Rows").Sized(height: 0).Rect;
        this.Sized(flexibleWidth: 1, flexibleHeight: 1).Holds(Scroller = Scroll(content).Fill());
        Dragging = TreeDragging.Attach(this, content);
        FocusRing.Attach(this, theme.FieldRadius);
        Scroller.Scrolled += () => ShowRows(redraw: false);
    }

    protected override void AfterUpdate()
    {
        if (mustReveal) Reveal();
        if (rows.Count < RowsNeeded) ShowRows(redraw: false);
    }

    /// <summary>Two more rows than fit into the view, because the first and the last one may be partly visible.</summary>
    private int RowsNeeded => Math.Min(listed.Count, (int)(MathF.Max(0, this.Rect().Size.y) / RowHeight) + 2);

    private void SetTopNodes(IEnumerable<ITreeViewNode>? nodes)
    {
        topNodes = [.. nodes ?? []];
        Refresh();
    }

    private void AddListed(IEnumerable<ITreeViewNode> nodes)
    {
        foreach (var node in nodes)
        {
            listed.Add(node);
            if (!node.Collapsed) AddListed(node.Children);
        }
    }

    /// <summary>Selects a node, and expands all its ancestors.</summary>
    private void SetChosen(ITreeViewNode? node)
    {
        chosen = node;
        var hasExpanded = false;
        for (var ancestor = node?.Parent; ancestor is not null; ancestor = ancestor.Parent)
        {
            hasExpanded |= ancestor.Collapsed;
            ancestor.Collapsed = false;
        }

        if (hasExpanded) Refresh();
        else ShowRows(redraw: false);
        mustReveal = node is not null;
    }

    /// <summary>Handles an arrow key or the stick of a gamepad. Returns false if the tree has no use for this direction.</summary>
    private bool TryMoveSelection(MoveDirection direction)
    {
        var index = listed.IndexOf(chosen!);
        if (direction == MoveDirection.Up) return TrySelect(index - 1);
        if (direction == MoveDirection.Down) return TrySelect(index + 1);
        if (index < 0) return false;

        // Left collapses the selected node or selects its parent. Right expands the node or selects its first child.
        if (direction == MoveDirection.Left) return TrySetCollapsed(true) || TrySelect(listed.IndexOf(chosen!.Parent!));
        if (direction == MoveDirection.Right) return TrySetCollapsed(false) || (chosen!.Children.Count > 0 && TrySelect(index + 1));
        return false;
    }

    /// <summary>Selects the node with this index in the list, and raises the event. Returns false if the index is invalid.</summary>
    private bool TrySelect(int index)
    {
        if (index < 0 || index >= listed.Count) return false;
        if (listed[index] == chosen) return true;
        SetChosen(listed[index]);
        selected.ReportChoice(chosen);
        return true;
    }

    /// <summary>Collapses or expands the selected node. Returns false if that changes nothing.</summary>
    private bool TrySetCollapsed(bool collapsed)
    {
        if (chosen!.Children.Count == 0 || chosen.Collapsed == collapsed) return false;
        chosen.Collapsed = collapsed;
        Refresh();
        return true;
    }

    /// <summary>Scrolls to the selected row.</summary>
    private void Reveal()
    {
        mustReveal = false;
        var index = listed.IndexOf(chosen!);
        if (index < 0) return;
        Layout.Rebuild(content);

        // Scroll no further than needed, and not at all if the row is already visible.
        var top = index * RowHeight;
        var smallestOffset = top + RowHeight - this.Rect().Size.y;
        var offset = MathF.Min(top, MathF.Max(Scroller.Offset.y, smallestOffset));
        Scroller.Offset = new Vector2(0, offset);
    }

    /// <summary>
    /// Shows the nodes that are in view. The node with index i always uses the row i % rows.Count, so that scrolling only changes the rows
    /// that have left the view.
    /// </summary>
    private void ShowRows(bool redraw)
    {
        while (rows.Count < RowsNeeded) rows.Add(MakeRow());
        var first = Math.Clamp((int)(Scroller.Offset.y / RowHeight), 0, Math.Max(0, listed.Count - rows.Count));
        for (var index = first; index < first + rows.Count; index++)
        {
            var row = rows[index % rows.Count];
            var node = index < listed.Count ? listed[index] : null;
            row.SceneObject.Active = node is not null;
            row.IsChosen = node is not null && node == chosen;
            if (node is null || (!redraw && row.Value == node)) continue;
            row.Rect().AnchoredPosition = new Vector2(0, -index * RowHeight - RowGap / 2);
            row.Value = node;
        }
    }

    private TreeViewItem MakeRow()
    {
        using var hold = Waking.DeferAwake();
        using var usage = theme.MakeCurrent();
        var row = content.Add(CreateRow()).AcrossTop(0, RowHeight - RowGap, margin: RowMargin);
        row.OnDoubleClick += () => OnNodeDoubleClicked?.Invoke((ITreeViewNode)row.Value!);
        return row.WhenClicked(() => TrySelect(listed.IndexOf((ITreeViewNode)row.Value!)));
    }
}
