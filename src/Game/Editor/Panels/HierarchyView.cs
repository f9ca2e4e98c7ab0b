using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;
using Node = Rollendra.Game.Ui.ITreeViewNode<Rollendra.Engine.Scene.SceneObject>;

namespace Rollendra.Game.Editor;

/// <summary>The hierarchy panel: shows the blocks of the open section as a tree. Its value is the selected object.</summary>
public sealed class HierarchyView : Component, IView, IUiBinding<SceneObject?>
{
    private SearchBox search = null!;
    private TreeView<SceneObject> tree = null!;
    private SceneObject? root;
    private SceneObject? selected;
    private Dictionary<SceneObject, Node> nodes = [];

    public event Action? OnCreateContainer;

    public event Action<SceneObject?>? OnValueChanged;

    public SceneObject? Value
    {
        get => Selected;
        set => Selected = value;
    }

    public SceneObject? Selected
    {
        get => selected is { IsAlive: true } ? selected : null;
        set
        {
            selected = value;
            ShowSelection();
        }
    }

    /// <summary>The object whose children are the top-level rows.</summary>
    public SceneObject? Root
    {
        set
        {
            root = value;
            RefreshRoot(forceOpen: false);
        }
    }

    /// <summary>The selected block; null if something else is selected, such as a point of a curve.</summary>
    private Transform? Movable => Selected is { } item && IsListed(item) ? item.Transform : null;

    public static bool IsContainer(SceneObject go) => Block.IsContainer(go);

    /// <summary>Updates the tree. Shows only blocks that match the search text, and their containers.</summary>
    /// <param name="forceOpen">Expands all rows. Otherwise, existing rows keep their state and new ones are collapsed.</param>
    public void RefreshRoot(bool forceOpen)
    {
        var oldNodes = nodes;
        var searchText = search.Value;
        nodes = new Dictionary<SceneObject, Node>(oldNodes.Count);
        tree.Values.Value = root is null ? [] : NodesBelow(root);
        ShowSelection();

        List<Node> NodesBelow(SceneObject parent) =>
            [.. parent.Transform.Children().Select(child => child.SceneObject).Where(IsListed).Select(MakeNode).OfType<Node>()];

        // Returns null if neither the block nor any block in it matches the search text.
        Node? MakeNode(SceneObject item)
        {
            var children = IsContainer(item) ? NodesBelow(item) : [];
            if (children.Count == 0 && !item.Name.Contains(searchText, StringComparison.InvariantCultureIgnoreCase)) return null;

            var wasExpanded = oldNodes.GetValueOrDefault(item) is { Collapsed: false };
            return nodes[item] = new TreeViewNode<SceneObject>(item, children) { Collapsed = !forceOpen && !wasExpanded };
        }
    }

    /// <summary>Call this after the selected block was renamed.</summary>
    public void UpdateSelected() => tree.RefreshSelected();

    public void Focus() => BuilderManager.Instance.tools.FocusSelection();

    public void MoveNodeUp() => MoveAmongSiblings(-1);

    public void MoveNodeDown() => MoveAmongSiblings(1);

    public void MoveNodeOut()
    {
        if (Movable is not { Parent: { } parent } item || parent.SceneObject == root) return;
        Reparent(item, parent.Parent!);
        RefreshRoot(forceOpen: false);
    }

    /// <summary>Moves a dragged block before, after or into another one.</summary>
    public void DropGameobject(SceneObject fromGo, SceneObject toGo, DragPosition position)
    {
        var (dragged, target) = (fromGo.Transform, toGo.Transform);
        var into = position == DragPosition.Middle;
        if (position == DragPosition.None || (into && !IsContainer(toGo))) return;
        if (target == dragged || target.IsChildOf(dragged)) return;

        // Make the dragged block the last child first. If it was placed before the target, this changes the target's index, which is used
        // below.
        Reparent(dragged, into ? target : target.Parent!);
        if (!into) dragged.SiblingIndex = target.SiblingIndex + (position == DragPosition.After ? 1 : 0);
        selected = fromGo;
        RefreshRoot(forceOpen: false);
        OnValueChanged?.Invoke(fromGo);
    }

    void IView.Build()
    {
        this.Fill().AsColumn(Space.Tiny,
            Column(gap: Space.Tiny,
                search = View<SearchBox>(),
                Row(gap: Space.Tiny,
                    MakeButton(GoogleIcons.add, "Add a container").WhenClickedOnce(() => OnCreateContainer?.Invoke()),
                    MakeButton(GoogleIcons.keyboard_arrow_left, "Move out of its container").WhenClicked(MoveNodeOut),
                    MakeButton(GoogleIcons.expand_less, "Move up").WhenClicked(MoveNodeUp),
                    MakeButton(GoogleIcons.expand_more, "Move down").WhenClicked(MoveNodeDown))).Padded(new Padding(12, 12, 12, 8)),
            (tree = View<TreeView>().As<SceneObject>()).Backing);

        search.OnValueChanged += _ => RefreshRoot(forceOpen: true);
        tree.Backing.CreateRow = TreeViewItem.WithFormatter<HierarchyFormatter>;
        tree.TakesChildren = IsContainer;
        tree.Selected.OnValueChanged += node =>
        {
            selected = node?.Item;
            OnValueChanged?.Invoke(selected);
        };
        tree.OnDropEvent += DropGameobject;
        tree.OnItemDoubleClicked += _ => Focus();
        tree.OnKeyDown += (key, _) =>
        {
            if (key is KeyCode.Enter or KeyCode.NumpadEnter) Focus();
        };
    }

    private static OldButton MakeButton(string icon, string tooltip) =>
        EditorButton(icon).WithTooltip(tooltip).Sized(height: 40).Stretching();

    private static bool IsListed(SceneObject item) => !LevelSerializer.IsHelper(item);

    /// <summary>Makes the item the last child of the parent. Keeps its world position.</summary>
    private static void Reparent(Transform item, Transform parent)
    {
        if (item.Parent != parent)
        {
            item.SetParent(parent, keepWorld: true);
            item.GetComponent<TransformFragment>()?.NotifyResized();
            Inspection.Refresh(item.SceneObject);
        }

        item.SiblingIndex = parent.ChildCount - 1;
    }

    /// <summary>Moves the selected block up or down among its siblings.</summary>
    /// <param name="offset">-1 to move it up, 1 to move it down.</param>
    private void MoveAmongSiblings(int offset)
    {
        if (Movable is not { Parent: { } parent } item) return;

        // Skip helper objects, which have no rows in the tree.
        var siblings = parent.Children().FindAll(sibling => IsListed(sibling.SceneObject));
        var neighbour = siblings.ElementAtOrDefault(siblings.IndexOf(item) + offset);
        if (neighbour is null) return;

        item.SiblingIndex = neighbour.SiblingIndex;
        RefreshRoot(forceOpen: false);
    }

    /// <summary>Highlights the row of the selected block. If a point of a curve is selected, highlights the curve's block.</summary>
    private void ShowSelection()
    {
        var owner = Selected?.Transform.GetParents(includeItself: true).FirstOrDefault(parent => IsListed(parent.SceneObject));
        tree.Selected.Value = owner is null ? null : nodes.GetValueOrDefault(owner.SceneObject);
    }
}
