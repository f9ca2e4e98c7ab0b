using Rollendra.Engine.Input;

namespace Rollendra.Game.Ui;

/// <summary>A tree view for items of one type. Its values are nodes, but its event handlers receive the items of the nodes.</summary>
public sealed class TreeView<T>
{
    private Action<T, T, DragPosition>? dropped;

    internal TreeView(TreeView backing)
    {
        Backing = backing;

        // Filter() converts the values of a binding.
        Values = backing.Values.Filter<IEnumerable<ITreeViewNode>, IEnumerable<ITreeViewNode<T>>>(
            getter: nodes => nodes.Cast<ITreeViewNode<T>>().ToList(), setter: nodes => nodes);
        Selected = backing.Selected.Filter<ITreeViewNode?, ITreeViewNode<T>?>(
            getter: node => (ITreeViewNode<T>?)node, setter: node => node);
        backing.OnNodeDoubleClicked += node => OnItemDoubleClicked?.Invoke((T)node.Item!);
        backing.OnKeyDown += (key, node) => OnKeyDown?.Invoke(key, (T)node.Item!);
        backing.Dragging.Dropped += (dragged, target, position) => dropped?.Invoke((T)dragged.Item!, (T)target.Item!, position);
    }

    public event Action<T>? OnItemDoubleClicked;

    public event Action<KeyCode, T>? OnKeyDown;

    /// <summary>Raised with the dragged item and the item it was dropped on. Dragging is disabled until a handler is added.</summary>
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

    /// <summary>Whether other items can be dropped into an item. If not, they are always inserted before or after it.</summary>
    public Func<T, bool> TakesChildren
    {
        set => Backing.Dragging.TakesChildren = node => value((T)node.Item!);
    }

    public void Refresh() => Backing.Refresh();

    public void RefreshSelected() => Backing.RefreshSelected();
}
