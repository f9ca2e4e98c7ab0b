using Rollendra.Engine.Input;

namespace Rollendra.Game.Ui;

/// <summary>A tree view for items of one type. Its values are nodes, but its events pass the nodes' items.</summary>
public sealed class TreeView<T>
{
    private Action<T, T, DragPosition>? dropped;

    internal TreeView(TreeView backing)
    {
        Backing = backing;
        Values = backing.Values.Filter<IEnumerable<ITreeViewNode>, IEnumerable<ITreeViewNode<T>>>(
            nodes => nodes.Cast<ITreeViewNode<T>>().ToList(), nodes => nodes);
        Selected = backing.Selected.Filter<ITreeViewNode?, ITreeViewNode<T>?>(node => (ITreeViewNode<T>?)node, node => node);
        backing.OnNodeDoubleClicked += node => OnItemDoubleClicked?.Invoke((T)node.Item!);
        backing.OnKeyDown += (key, node) => OnKeyDown?.Invoke(key, (T)node.Item!);
        backing.Dragging.Dropped += (dragged, target, position) => dropped?.Invoke((T)dragged.Item!, (T)target.Item!, position);
    }

    public event Action<T>? OnItemDoubleClicked;

    public event Action<KeyCode, T>? OnKeyDown;

    /// <summary>The dragged item and the one that it was dropped on. Rows can be dragged only when somebody listens.</summary>
    public event Action<T, T, DragPosition> OnDropEvent
    {
        add
        {
            dropped += value;
            Backing.Dragging.Enabled = true;
        }
        remove => dropped -= value;
    }

    public TreeView Backing { get; }

    public IUiBinding<IEnumerable<ITreeViewNode<T>>> Values { get; }

    public IUiBinding<ITreeViewNode<T>?> Selected { get; }

    /// <summary>Whether an item can get children. If not, dropping on the middle of its row means before or after it.</summary>
    public Func<T, bool> TakesChildren
    {
        set => Backing.Dragging.TakesChildren = node => value((T)node.Item!);
    }

    public void Refresh() => Backing.Refresh();

    public void RefreshSelected() => Backing.RefreshSelected();
}
